import { toRaw } from 'vue'
import {
  formatListValue,
  isRecord,
  listFieldModes,
  type LooseRecord,
  normalizeProfileForm,
  type ProfileSectionKey,
  profileFieldLabel,
  profileSectionTable,
  sameValue,
} from '@/web/model/profile-form'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { mergeSection } from './merge-profiles'

/** What stands in the fields: texts only, lists too. */
export type EditedEntry = Record<string, string>
/** Each section's entries; one that is a single record has exactly one. */
export type EditedProfile = Record<ProfileSectionKey, EditedEntry[]>

const sectionKeys = Object.keys(profileSectionTable) as ProfileSectionKey[]
const isListSection = (section: ProfileSectionKey): boolean =>
  'matchKeys' in profileSectionTable[section]

function editedEntry(entry: LooseRecord): EditedEntry {
  const texts = Object.entries(entry).map(([field, value]) => [
    field,
    formatListValue(value, listFieldModes[field] ?? 'inline'),
  ])
  return Object.fromEntries(texts) as EditedEntry
}

/** Each section's entries, whatever the section's kind. */
function entriesOf(profile: ProfileRecord | null, section: ProfileSectionKey): LooseRecord[] {
  const value: unknown = profile?.[section]
  if (isListSection(section)) return Array.isArray(value) ? value.filter(isRecord) : []
  return [isRecord(value) ? value : {}]
}

export function editProfileRecord(profile: ProfileRecord | null): EditedProfile {
  const sections = sectionKeys.map((section) => [
    section,
    entriesOf(profile, section).map(editedEntry),
  ])
  return Object.fromEntries(sections) as EditedProfile
}

/** Whoever fills in the form knows its sections and fields by their labels. */
function inWords(problem: string): string {
  const [, section, fields = ''] = /^(\w+) 的字段格式不正确：(.+)$/.exec(problem) ?? []
  if (!section) return problem
  const names = fields.split('、').map((field) => profileFieldLabel(field).replace(/[，：].*/, ''))
  const { label } = profileSectionTable[section as ProfileSectionKey]
  return `${label}里的「${names.join('」「')}」保存不了，请改选或清空`
}

/** What is saved, and what stands in the way of saving it. */
export function readEditedProfile(edited: EditedProfile) {
  const sections = Object.entries(toRaw(edited)) as [ProfileSectionKey, EditedEntry[]][]
  const { form, problems } = normalizeProfileForm(
    Object.fromEntries(
      sections.map(([section, entries]) => [
        section,
        isListSection(section) ? entries : entries[0],
      ]),
    ),
  )
  return { form, problems: problems.map(inWords) }
}

/** An entry without its key field stands in the form alone. */
const isSaved = (section: ProfileSectionKey, entry: EditedEntry): boolean =>
  !isListSection(section) ||
  entriesOf(normalizeProfileForm({ [section]: [toRaw(entry)] }).form, section).length > 0

/**
 * Brings into the form what has changed elsewhere since `base`, and leaves alone what the user has
 * typed. Answers the fields where both have changed the same thing.
 */
export function takeOver(edited: EditedProfile, base: ProfileRecord, theirs: ProfileRecord) {
  const mine = readEditedProfile(edited).form
  return sectionKeys.flatMap((section) => {
    const before = entriesOf(base, section)
    const there = entriesOf(theirs, section)
    if (sameValue(before, there)) return []
    const own = entriesOf(mine, section)
    const merged = mergeSection(section, { base: before, mine: own, theirs: there })
    const shown = edited[section].filter((entry) => isSaved(section, entry))
    const unsaved = edited[section].filter((entry) => !isSaved(section, entry))
    const entries = merged.entries.map(({ entry, from }) => {
      const known = from === undefined ? undefined : shown[from]
      return known ? updated(known, own[from!]!, entry) : editedEntry(entry)
    })
    edited[section] = [...entries, ...unsaved]
    return merged.conflicts
  })
}

/** The same object, so that its fields stay on the screen and the focus in them. */
function updated(shown: EditedEntry, own: LooseRecord, merged: LooseRecord): EditedEntry {
  for (const field of new Set([...Object.keys(own), ...Object.keys(merged)])) {
    if (sameValue(own[field], merged[field])) continue
    shown[field] = formatListValue(merged[field], listFieldModes[field] ?? 'inline')
  }
  return shown
}
