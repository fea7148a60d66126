import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import {
  listSections,
  profileSectionSchema,
  profileSectionTable,
  type ProfileSectionKey,
} from './sections'
import {
  cleanSectionValues,
  hasContent,
  isRecord,
  type LooseRecord,
  normalizeJobDescription,
} from './values'

export interface ProfileNormalizeResult {
  form: ProfileRecord
  /** Texts for the user, in the order found. */
  problems: string[]
}

/** The record without the fields that its section does not know or that hold the wrong kind. */
function checkSection(section: string, record: LooseRecord, problems: string[]): LooseRecord {
  const schema = profileSectionSchema(section)?.partial()
  if (!schema) return record
  const checked = schema.safeParse(record)
  if (checked.success) return checked.data
  const paths = checked.error.issues.map(({ path }) => path.join('.'))
  problems.push(`${section} 的字段格式不正确：${paths.join('、')}`)
  const wrong = new Set(checked.error.issues.map(({ path }) => String(path[0])))
  const rest = Object.entries(record).filter(([key]) => !wrong.has(key))
  return schema.safeParse(Object.fromEntries(rest)).data ?? {}
}

function readEntries(section: ProfileSectionKey, list: unknown, problems: string[]): LooseRecord[] {
  const { label, keyField, calledInProblems = label }: SectionWords = profileSectionTable[section]
  const entries = Array.isArray(list) ? (list as unknown[]) : []
  return entries.flatMap((item, at) => {
    if (!isRecord(item)) return []
    const copy = { ...item }
    if (section === 'work_experience' && 'job_description' in copy) {
      copy['job_description'] = normalizeJobDescription(copy['job_description'])
    }
    const entry = checkSection(section, cleanSectionValues(copy), problems)
    if (Object.keys(entry).length === 0) return []
    if (keyField && entry[keyField[0]] === undefined) {
      problems.push(`${calledInProblems}第 ${at + 1} 条缺少「${keyField[1]}」`)
      return []
    }
    return [entry]
  })
}

interface SectionWords {
  label: string
  keyField?: readonly [key: string, label: string]
  calledInProblems?: string
}

/** What a well-formed profile is, made of whatever was typed, stored or read out of a résumé. */
export function normalizeProfileForm(data: unknown): ProfileNormalizeResult {
  const input = isRecord(data) ? data : {}
  const problems: string[] = []
  const record = (section: string) => {
    const value = input[section]
    return isRecord(value) ? cleanSectionValues(value) : {}
  }
  const checked = (section: string) => checkSection(section, record(section), problems)

  const form = {
    profile_schema_version: 2,
    basic_info: { name: '', phone_number: '', ...checked('basic_info') },
    ...Object.fromEntries(
      listSections.map(([section]) => [section, readEntries(section, input[section], problems)]),
    ),
    skills: record('skills'),
    self_evaluation: checked('self_evaluation'),
    supplementary: checked('supplementary'),
    application_preferences: checked('application_preferences'),
    education_awards_summary: checked('education_awards_summary'),
  }
  return { form: form as unknown as ProfileRecord, problems }
}

/** Whether anything is known beside how the user likes to apply. */
export const hasProfileContent = (form: object | null | undefined): boolean =>
  Object.entries(form ?? {}).some(
    ([section, value]) =>
      section !== 'profile_schema_version' &&
      section !== 'application_preferences' &&
      hasContent(value),
  )
