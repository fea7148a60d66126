import { DEFAULT_DAYS } from '@/web/features/job-hall/hall-state'
import type { HallFilters } from '@/web/features/job-hall/job-hall-query'
import { type PostedWithin, postedWithinLabels } from '@/web/model/jobs/job-vocabulary'

const quickRanges = Object.entries(postedWithinLabels) as [PostedWithin, string][]

export const postingChoices = [
  { value: 'usual', label: `近 ${DEFAULT_DAYS} 天` },
  ...quickRanges.map(([value, label]) => ({ value, label })),
  { value: 'custom', label: '自定义' },
]
export const updateChoices = quickRanges.map(([value, label]) => ({
  value,
  label: value === 'today' ? '今日更新' : label,
}))

type Days = Pick<HallFilters, 'postedWithin' | 'postedFrom' | 'postedTo'>
const anyDay: Days = { postedWithin: '', postedFrom: '', postedTo: '' }

/** The choice that stands for the days; the empty text for any day. */
export function postingChoice(
  { postedWithin, postedFrom, postedTo }: Days,
  defaultFrom: string,
): string {
  if (postedWithin) return postedWithin
  if (!postedFrom && !postedTo) return ''
  return postedFrom === defaultFrom && !postedTo ? 'usual' : 'custom'
}

export function daysOfChoice(choice: string, defaultFrom: string): Days {
  if (choice === 'usual') return { ...anyDay, postedFrom: defaultFrom }
  return { ...anyDay, postedWithin: choice }
}

/** What is wrong with two days that were entered; either may be left out. */
export function rangeError(from: string, to: string): string {
  if (!from && !to) return '请选择开始或结束日期'
  return from && to && from > to ? '开始日期不能晚于结束日期' : ''
}

export function postingText(days: Days, defaultFrom: string): string {
  const { postedFrom, postedTo } = days
  const choice = postingChoice(days, defaultFrom)
  if (choice === 'custom') return `${postedFrom || '不限'} 至 ${postedTo || '不限'}`
  const label = postingChoices.find(({ value }) => value === choice)?.label
  return label ? `${label}发布` : ''
}
