/** Lists on one line are parted by commas, others by line breaks. */
export type ListMode = 'inline' | 'multiline'

/** Fields that hold lists of texts, in whatever section they stand. */
export const listFieldModes: Readonly<Record<string, ListMode>> = {
  languages: 'inline',
  computer_skills: 'inline',
  other_skills: 'inline',
  hobbies: 'inline',
  authors: 'inline',
  skills_involved: 'inline',
  major_courses: 'multiline',
  achievements: 'multiline',
  expected_city: 'inline',
  expected_work_cities: 'inline',
  tools_and_models: 'inline',
  project_links: 'multiline',
  contributions: 'multiline',
  contribution: 'multiline',
  tech_stack: 'inline',
  scholarship: 'multiline',
  competitions: 'multiline',
  honors: 'multiline',
}

export type LooseRecord = Record<string, unknown>

export const isRecord = (value: unknown): value is LooseRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** "Python（pandas、scikit-learn）" is one skill. */
const separators = { inline: /[、，,;；\r\n]+(?![^（(]{0,80}[)）])/, multiline: /[;；\r\n]+/ }

/** As a person reads it. */
export function textOf(value: unknown): string {
  if (value === null || value === undefined) return ''
  if (Array.isArray(value)) return value.map(textOf).join(',')
  return typeof value === 'string' ? value : JSON.stringify(value)
}

/** Nothing for what says nothing; lists, records and booleans stay as they are. */
export function cleanScalar(value: unknown): unknown {
  if (value === null) return undefined
  if (typeof value === 'number') return String(value)
  return typeof value === 'string' ? value.trim() || undefined : value
}

export function splitListValue(value: unknown, mode: ListMode): string[] {
  const pieces = Array.isArray(value) ? value.map(textOf) : textOf(value).split(separators[mode])
  return [...new Set(pieces.map((piece) => piece.trim()).filter(Boolean))]
}

export function formatListValue(value: unknown, mode: ListMode): string {
  if (!Array.isArray(value)) return textOf(value)
  const items = value.map((item) => textOf(item).trim()).filter(Boolean)
  return items.join(mode === 'inline' ? '、' : '\n')
}

export function cleanSectionValues(record: LooseRecord): LooseRecord {
  const cleaned = Object.entries(record).map(([key, value]): [string, unknown] => {
    const mode = Object.hasOwn(listFieldModes, key) ? listFieldModes[key] : undefined
    if (!mode) return [key, cleanScalar(value)]
    const list = splitListValue(value, mode)
    return [key, list.length > 0 ? list : undefined]
  })
  return Object.fromEntries(cleaned.filter(([, value]) => value !== undefined))
}

/** A list of duties written on one line gets a line for each. */
export function normalizeJobDescription(value: unknown): string | undefined {
  const text = textOf(value).replace(/\r\n?/g, '\n').trim()
  if (text === '') return undefined
  return text.includes('\n') ? text : text.replace(/([;；])[ \t]*/g, '$1\n').trim()
}

/** `false` and 0 say something. */
export function hasContent(value: unknown): boolean {
  if (Array.isArray(value)) return value.some(hasContent)
  if (isRecord(value)) return Object.values(value).some(hasContent)
  return value !== null && value !== undefined && textOf(value).trim() !== ''
}

export const sameValue = (a: unknown, b: unknown): boolean =>
  JSON.stringify(a ?? null) === JSON.stringify(b ?? null)
