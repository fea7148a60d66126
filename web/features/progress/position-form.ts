import { localDateKey, timeOrZero } from '@/web/features/positions'
import type { TrackedPosition } from '@/web/model/applications/position'
import { changedFields } from '@/web/model/changed-fields'
import { safeHttpUrl } from '@/web/model/safe-http-url'

/** What the user types into the position form. */
export interface PositionFields {
  companyName: string
  title: string
  url: string
  city: string
  salary: string
  /** YYYY-MM-DD, or nothing. */
  deadline: string
  note: string
  requirement: string
}

const deadlineDay = (position?: TrackedPosition): string => {
  const time = timeOrZero(position?.deadlineAt)
  return time ? localDateKey(time) : ''
}

export const fieldsOf = (position?: TrackedPosition): PositionFields => ({
  companyName: position?.companyName ?? '',
  title: position?.title ?? '',
  url: position?.url ?? '',
  city: position?.city ?? '',
  salary: position?.salary ?? '',
  deadline: deadlineDay(position),
  note: position?.note ?? '',
  requirement: position?.requirement ?? '',
})

export interface PositionFault {
  fields: readonly (keyof PositionFields)[]
  text: string
}

export function positionFault(fields: PositionFields): PositionFault | null {
  const missing = (['companyName', 'title'] as const).filter((name) => !fields[name].trim())
  if (missing.length) return { fields: missing, text: '请填写公司名称和职位名称。' }
  const url = fields.url.trim()
  if (!url || safeHttpUrl(url)) return null
  return { fields: ['url'], text: '请填写以 https:// 或 http:// 开头的有效网申链接。' }
}

/** A day stands for its last minute; one that was not touched keeps its time. */
function deadlineOf(day: string, position?: TrackedPosition): Date | null {
  if (!day) return null
  return day === deadlineDay(position) ? position!.deadlineAt! : new Date(`${day}T23:59:00`)
}

export const positionRequest = (fields: PositionFields, position?: TrackedPosition) => ({
  companyName: fields.companyName.trim(),
  title: fields.title.trim(),
  url: fields.url.trim(),
  city: fields.city.trim() || null,
  salary: fields.salary.trim() || null,
  deadlineAt: deadlineOf(fields.deadline, position),
  requirement: fields.requirement.trim(),
  note: fields.note.trim() || null,
})

/** What was not changed in the form may have a newer value by now. */
export const positionChanges = (fields: PositionFields, position: TrackedPosition) =>
  changedFields(positionRequest(fieldsOf(position), position), positionRequest(fields, position))
