import { fnv1a } from '@/web/model/hash'
import { FITTING_SCORE, type HallJob, type JobMatch } from '@/web/model/jobs/hall-job'
import { companyTagLabels } from '@/web/model/jobs/job-vocabulary'
import type { Candidate } from './candidate'
import { positionsOf } from './job-positions'
import { obstacleOf } from './obstacles'
import { plain } from './word-finder'

/** One thing that speaks for a job or against it, and how much. */
type Finding = [points: number, reason?: string, gap?: string]

const neutral: Finding = [0]

/** From here on a position is the one that somebody looks for, or one close to it. */
export const CLOSE = 0.5
const EXACT = 0.75

/** From 0 to 1, how close a job is to what somebody looks for. */
export const closenessOf = (job: HallJob, { positions }: Candidate) =>
  Math.max(0, ...[...positionsOf(job)].map(([one, weight]) => weight * (positions.get(one) ?? 0)))

/** What most names of positions have in common says nothing of one. */
const COMMON = /开发|设计|工程|管理|技术|研发|助理|专员|经理|顾问|实习|师|员/g

/** "护士" leads to jobs beside it where there are none of its own: only its own name is that very wish. */
function isNamed(name: string, wished: string): boolean {
  const parts = plain(name).split(COMMON)
  return parts.some((part) =>
    Array.from(part, (_, at) => part.slice(at, at + 2)).some(
      (pair) => pair.length === 2 && wished.includes(pair),
    ),
  )
}

function direction(job: HallJob, candidate: Candidate): Finding {
  const { isWished, wished } = candidate
  const share = closenessOf(job, candidate)
  const name = job.categoryL3 ?? job.title
  const points = share * 62
  if (share >= EXACT && !isWished) return [points, `${name}和你的专业、经历对口`]
  if (share >= EXACT && isNamed(name, wished)) return [points, `${name}正是你想找的方向`]
  if (share >= CLOSE) return [points, isWished ? `${name}和你的意向相近` : `你的专业可以做${name}`]
  return [points, undefined, `${name}和你的${isWished ? '意向' : '专业、经历'}关联不多`]
}

function skills({ skills: asked }: HallJob, { text }: Candidate): Finding {
  const known = asked.filter((skill) => text.includes(skill.toLowerCase()))
  const missing = asked.filter((skill) => !known.includes(skill)).slice(0, 2)
  const gap = missing.length ? `岗位看重「${missing.join('、')}」，档案里还没有提到` : undefined
  if (!known.length) return [0, undefined, gap]
  return [(6 * known.length) / asked.length, `档案里有「${known.join('、')}」`, gap]
}

function major({ major: asked, majorStatus }: HallJob, { majors, isWished }: Candidate): Finding {
  if (majorStatus !== 'required' || majors.size === 0) return neutral
  if (asked.some((one) => majors.has(one))) return [4, isWished ? '专业对口' : undefined]
  return [-9, undefined, `要求${asked.join('、')}专业`]
}

function place({ cities: offered }: HallJob, { places: { cities, around } }: Candidate): Finding {
  if (!cities.size) return [4]
  const wished = offered.find((city) => cities.has(city))
  if (wished) return [10, `工作地点有${wished}`]
  const gap = `工作地点在${offered.join('、')}，不在期望城市中`
  return [offered.some((city) => around.has(city)) ? -10 : -20, undefined, gap]
}

function employer({ companyTags }: HallJob, { employers }: Candidate): Finding {
  const wished = employers.find((tag) => companyTags.includes(tag))
  return wished ? [8, `${companyTagLabels[wished]}，是你偏好的企业`] : neutral
}

function pay({ salaryMax }: HallJob, { wishes }: Candidate): Finding {
  const least = wishes?.salaryMinK
  if (!least || !salaryMax || salaryMax >= least * 1000) return neutral
  return [-6, undefined, '薪资低于期望']
}

/** Whether a job is what somebody looks for, where they look for it. */
export const isSought = (job: HallJob, candidate: Candidate) => ({
  direction: closenessOf(job, candidate) >= CLOSE,
  place: place(job, candidate)[0] > 0,
})

/** No city and no employer makes up for another direction, or for a job that is out of reach. */
function rangeOf(job: HallJob, candidate: Candidate): [least: number, most: number] {
  const share = closenessOf(job, candidate)
  if (obstacleOf(job, candidate)) return [5, 5 + share * 10]
  return share >= CLOSE ? [FITTING_SCORE, 98] : [5, 20 + share * 48]
}

/** How well a job fits, and the strongest reason for and against it. */
export function fitOf(job: HallJob, candidate: Candidate): JobMatch {
  const obstacle = obstacleOf(job, candidate)
  const findings = [direction, place, major, employer, skills, pay].map((find) =>
    find(job, candidate),
  )
  const points = findings.reduce((sum, [one]) => sum + one, 16 + (fnv1a(String(job.id)) % 3))
  const [least, most] = rangeOf(job, candidate)
  const score = Math.min(most, Math.max(least, points)) - (job.status === 'open' ? 0 : 25)
  const reasons = findings.flatMap(([, reason]) => reason ?? [])
  const gaps = [obstacle, ...findings.map(([, , gap]) => gap)].flatMap((gap) => gap ?? [])
  return {
    score: Math.round(Math.max(5, score)),
    reason: reasons.length ? `${reasons.slice(0, 3).join('，')}。` : '和你的经历关联不多。',
    gap: gaps.length ? `${gaps.slice(0, 2).join('；')}。` : '',
  }
}
