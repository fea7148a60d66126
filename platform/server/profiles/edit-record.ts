import { Refusal } from '@/platform/server/http/envelope'
import { ProfileRecord } from '@/web/model/profiles/profile-record'
import { withPatch } from '@/web/model/profiles/with-patch'

type Fields = Record<string, unknown>

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function checked(changed: unknown): ProfileRecord {
  const record = ProfileRecord.safeParse(changed)
  if (!record.success) throw new Refusal(422, '档案内容不正确')
  return record.data
}

export const patchRecord = (known: ProfileRecord | null, patch: object): ProfileRecord =>
  checked(withPatch(known, patch))

/** The value in its place. One more than a list has is added to it, and null takes an entry out. */
function withValue(known: unknown, [key, ...rest]: string[], value: unknown): unknown {
  if (key === undefined) return withPatch(known, value)
  const isPlace = /^\d+$/.test(key)
  const held = known ?? (isPlace ? [] : {})
  if (Array.isArray(held)) {
    const place = Number(key)
    if (!isPlace || place > held.length) throw new Refusal(422, `列表里没有第 ${key} 项`)
    const isGone = value === null && rest.length === 0
    return held.toSpliced(place, 1, ...(isGone ? [] : [withValue(held[place], rest, value)]))
  }
  return { ...(isRecord(held) && held), [key]: withValue((held as Fields)[key], rest, value) }
}

const valueAt = (record: unknown, path: string[]): unknown =>
  path.reduce<unknown>((value, key) => (value as Fields | undefined)?.[key], record)

/** Whether all that was asked for has a place in the record. */
function isKept(kept: unknown, asked: unknown): boolean {
  if (kept === undefined) return false
  if (!isRecord(asked)) return true
  return Object.entries(asked).every(([key, value]) => isKept((kept as Fields)[key], value))
}

const entryCounts = (record: object) =>
  Object.values(record).map((section) => (Array.isArray(section) ? section.length : 0))

/**
 * A profile with single values changed: `{ 'basic_info.email': '…', 'work_experience.0.position': '…' }`.
 * Whole entries come and go only when the user has said so.
 */
export function editRecord(
  known: ProfileRecord,
  changes: Record<string, unknown>,
  isConfirmed: boolean,
): ProfileRecord {
  let changed: unknown = known
  for (const [path, value] of Object.entries(changes)) {
    changed = withValue(changed, path.split('.'), value)
  }
  const record = checked(changed)
  const lost = Object.entries(changes).find(
    ([path, value]) => value !== null && !isKept(valueAt(record, path.split('.')), value),
  )
  if (lost) throw new Refusal(422, `档案里没有「${lost[0]}」这样的字段，请先用 read_profile 查看`)
  const isSameCount = entryCounts({ ...known }).join() === entryCounts(record).join()
  if (!isSameCount && !isConfirmed) {
    throw new Refusal(422, '新增或删除整条经历需要用户明确要求，并传 confirmed=true')
  }
  return record
}
