import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { normalizeProfileForm } from './normalize'
import { profileFieldLabel, profileSections } from './sections'
import { hasContent, isRecord, type LooseRecord, sameValue, textOf } from './values'

/** One difference that a newer résumé makes. The server applies those whose ids it is given. */
export interface ProfileFormChange {
  /** `skills.hobbies` for a field, `education_background#0` for an entry of the incoming list. */
  id: string
  section: string
  text: string
}

interface Step extends ProfileFormChange {
  apply: (form: LooseRecord) => void
}

const matchText = (value: unknown) => textOf(value).toLowerCase().replace(/\s/g, '')

const isFlatList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.every((item) => typeof item !== 'object' || item === null)

/** What both say. Lists grow; of two different texts the incoming one counts. */
export function mergeValues(existing: LooseRecord, incoming: LooseRecord): LooseRecord {
  const merged = { ...existing }
  for (const [key, value] of Object.entries(incoming)) {
    if (hasContent(value)) merged[key] = mergeValue(existing[key], value)
  }
  return merged
}

const withoutSpace = (text: string) => text.replace(/\s/g, '')

function mergeValue(existing: unknown, incoming: unknown): unknown {
  const isText = typeof existing === 'string' && typeof incoming === 'string'
  // A PDF breaks its lines where the page ends.
  if (isText && withoutSpace(existing) === withoutSpace(incoming)) return existing
  // A résumé says "2004-11" where the day is known.
  if (isText && /^\d{4}(-\d\d)?$/.test(incoming) && existing.startsWith(`${incoming}-`))
    return existing
  if (isFlatList(existing) && isFlatList(incoming)) {
    const known = new Set(existing.map(matchText))
    return [...existing, ...incoming.filter((item) => !known.has(matchText(item)))]
  }
  if (isRecord(existing) && isRecord(incoming)) return mergeValues(existing, incoming)
  return structuredClone(incoming)
}

function findMatchingRow(
  entries: LooseRecord[],
  entry: LooseRecord,
  [first, ...others]: readonly string[],
  used: Set<number>,
): number {
  const agrees = (key: string, row: LooseRecord) => {
    const [ours, theirs] = [matchText(row[key]), matchText(entry[key])]
    return ours === '' || theirs === '' || ours === theirs
  }
  const isMatch =
    first === undefined || matchText(entry[first]) === ''
      ? (row: LooseRecord) => sameValue(row, entry)
      : (row: LooseRecord) =>
          matchText(row[first]) === matchText(entry[first]) &&
          others.every((key) => agrees(key, row))
  return entries.findIndex((row, at) => !used.has(at) && isMatch(row))
}

const lineOf = (value: unknown): string => textOf(value).replace(/\s+/g, ' ').trim()

function entryLabel(entry: LooseRecord, matchKeys: readonly string[]): string {
  const said = matchKeys.map((key) => entry[key]).filter(hasContent)
  return lineOf(said.length > 0 ? said.map(textOf).join(' ') : '未命名')
}

/** Without what the field's description adds for those who fill in profiles. */
const labelOf = (field: string) => profileFieldLabel(field).replace(/\s*[(，：].*/, '')

function describeFieldChange(label: string, before: unknown, after: unknown): string {
  if (isFlatList(after)) {
    return hasContent(before) && isFlatList(before)
      ? `${label}新增：${lineOf(after.slice(before.length).join('、'))}`
      : `新增 ${label}：${lineOf(after.join('、'))}`
  }
  const isTold = typeof after === 'string' || typeof after === 'number'
  if (!isTold || lineOf(before) === lineOf(after)) {
    return `${hasContent(before) ? '更新' : '新增'} ${label}`
  }
  return hasContent(before)
    ? `${label}：${lineOf(before)} → ${lineOf(after)}`
    : `新增 ${label}：${lineOf(after)}`
}

function compareRecord(key: string, section: string, form: LooseRecord, incoming: LooseRecord) {
  const existing = form[key]
  const known = isRecord(existing) ? existing : {}
  return Object.entries(incoming).flatMap(([field, value]): Step[] => {
    // Nobody can judge what has no name here.
    if (!hasContent(value) || profileFieldLabel(field) === field) return []
    const merged = mergeValue(known[field], value)
    if (sameValue(merged, known[field])) return []
    const text = describeFieldChange(labelOf(field), known[field], merged)
    const apply = (target: LooseRecord) => {
      target[key] = { ...(isRecord(target[key]) ? target[key] : {}), [field]: merged }
    }
    return [{ id: `${key}.${field}`, section, text, apply }]
  })
}

function compareList(
  key: string,
  section: string,
  form: LooseRecord,
  incoming: unknown[],
  matchKeys: readonly string[],
) {
  const rows = [...((form[key] ?? []) as LooseRecord[])]
  const used = new Set<number>()
  return incoming.flatMap((entry, at): Step[] => {
    if (!isRecord(entry) || !hasContent(entry)) return []
    const id = `${key}#${at}`
    const place = findMatchingRow(rows, entry, matchKeys, used)
    if (place < 0) {
      used.add(rows.push(structuredClone(entry)) - 1)
      const text = `新增「${entryLabel(entry, matchKeys)}」`
      const apply = (target: LooseRecord) => {
        target[key] = [...((target[key] ?? []) as unknown[]), structuredClone(entry)]
      }
      return [{ id, section, text, apply }]
    }
    used.add(place)
    const row = rows[place]!
    const merged = mergeValues(row, entry)
    if (sameValue(merged, row)) return []
    const fields = Object.keys(merged).filter((field) => !sameValue(merged[field], row[field]))
    rows[place] = merged
    const text = `更新「${entryLabel(row, matchKeys)}」：${fields.map(labelOf).join('、')}`
    // New entries only ever come behind those that were there, so the place holds.
    const apply = (target: LooseRecord) => void ((target[key] as unknown[])[place] = merged)
    return [{ id, section, text, apply }]
  })
}

function compareForms(current: unknown, incoming: ProfileRecord) {
  const form = structuredClone(normalizeProfileForm(current).form) as unknown as LooseRecord
  const theirs = incoming as unknown as LooseRecord
  const steps = profileSections.flatMap(([key, { label, matchKeys }]) => {
    const value = theirs[key]
    if (!hasContent(value)) return []
    return matchKeys
      ? compareList(key, label, form, value as unknown[], matchKeys)
      : compareRecord(key, label, form, value as LooseRecord)
  })
  return { form, steps }
}

/** What merging the incoming form into the profile would change. */
export const profileFormChanges = (current: unknown, incoming: ProfileRecord) =>
  compareForms(current, incoming).steps.map(({ id, section, text }): ProfileFormChange => ({
    id,
    section,
    text,
  }))

/** The profile with the chosen changes; everything else stays. */
export function applyProfileFormChanges(
  current: unknown,
  incoming: ProfileRecord,
  chosen: readonly string[],
): ProfileRecord {
  const { form, steps } = compareForms(current, incoming)
  const wanted = new Set(chosen)
  for (const { id, apply } of steps) if (wanted.has(id)) apply(form)
  return normalizeProfileForm(form).form
}
