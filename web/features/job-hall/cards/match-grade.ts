import { FITTING_SCORE } from '@/web/model/jobs/hall-job'

const grades = [
  { minimum: 80, text: '高度匹配', tone: 'text-success' },
  { minimum: 70, text: '较好匹配', tone: 'text-accent' },
  { minimum: FITTING_SCORE, text: '一般匹配', tone: 'text-mark-sky' },
  { minimum: 0, text: '匹配较低', tone: 'text-ink-faint' },
] as const

/** The score as it is shown, and what it means. */
export function matchGrade(score: unknown) {
  const known = typeof score === 'number' && Number.isFinite(score) ? score : 0
  const value = Math.round(Math.min(100, Math.max(0, known)))
  return { value, ...(grades.find(({ minimum }) => value >= minimum) ?? grades[3]) }
}
