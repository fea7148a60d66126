import { cleanScalar, isRecord, listFieldModes, type LooseRecord, textOf } from './values'

const yesOrNo = (value: boolean) => (value ? '是' : '否')

/** The first of the fields that says something, as text. */
export function pickField(record: LooseRecord | undefined, ...keys: string[]): string | undefined {
  for (const key of keys) {
    const value = record?.[key]
    if (typeof value === 'boolean') return yesOrNo(value)
    const cleaned = cleanScalar(value)
    if (cleaned !== undefined && typeof cleaned !== 'object') return textOf(cleaned)
  }
  return undefined
}

/** Everything plain that a record holds, as texts. */
export function flattenScalarFields(record: unknown): LooseRecord {
  if (!isRecord(record)) return {}
  const flat = Object.entries(record).map(([key, value]): [string, unknown] => {
    if (typeof value === 'boolean') return [key, yesOrNo(value)]
    if (typeof value === 'number') return [key, String(value)]
    if (!Array.isArray(value)) return [key, typeof value === 'string' ? value : undefined]
    const items = (value as unknown[])
      .filter((item) => item !== null && typeof item !== 'object')
      .map((item) => (typeof item === 'boolean' ? yesOrNo(item) : textOf(item).trim()))
      .filter(Boolean)
    if (items.length === 0) return [key, undefined]
    return [key, Object.hasOwn(listFieldModes, key) ? items : items.join('；')]
  })
  return Object.fromEntries(flat.filter(([, value]) => value !== undefined))
}

const wordOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim().toLowerCase() : ''

/** Finds the value under one of its spellings. */
const spelled =
  <Meaning extends string>(meanings: Record<Meaning, readonly string[]>) =>
  (value: unknown): Meaning | undefined => {
    const word = wordOf(value)
    const found = Object.entries<readonly string[]>(meanings).find(([, words]) =>
      words.includes(word),
    )
    return found?.[0] as Meaning | undefined
  }

const readYesNo = spelled({
  是: ['是', 'true', 'yes', 'y', '1'],
  否: ['否', '无', 'false', 'no', 'n', '0'],
})
export const normalizeYesNo = (value: unknown) =>
  typeof value === 'boolean' ? yesOrNo(value) : readYesNo(value)

const readExperienceType = spelled({
  internship: ['internship', 'intern', '实习', '实习生', '实习经历'],
  employment: [
    'employment',
    'fulltime',
    'full-time',
    '全职',
    '正式',
    '正式工作',
    '工作',
    '工作经历',
  ],
  other: ['other', '其他', '兼职'],
})
export const normalizeExperienceType = (value: unknown, fallback?: string) =>
  readExperienceType(value) ?? fallback

const readActivityType = spelled({
  campus_leadership: ['campus_leadership', '在校职务', '学生干部', '干部经历', '学生工作'],
  campus_activity: ['campus_activity', '校园活动', '社团活动', '社会实践', '志愿服务', '课外活动'],
  other: ['other', '其他'],
})
export const normalizeActivityType = (value: unknown, fallback?: string) =>
  readActivityType(value) ?? fallback

const addressTypes = ['家庭地址', '现居地址', '学校地址', '户籍地址', '籍贯地址', '未分类地址']
export function normalizeAddressType(value: unknown): string | undefined {
  const text = wordOf(value)
  if (text === '') return undefined
  if (addressTypes.includes(text)) return text
  return ['通讯地址', '居住地址', '现居住地'].includes(text) ? '现居地址' : '未分类地址'
}

const MOBILE = /^(?:\(?(?:\+86|0086|86)\)?[\s-]*)?(1[3-9]\d(?:[\s-]?\d){8})$/

/** A mobile number as its 11 digits; anything else as it stands. */
export function normalizeMobileNumber(text: string | undefined): string | undefined {
  if (!text) return undefined
  const trimmed = text.trim()
  return MOBILE.exec(trimmed)?.[1]?.replace(/[\s-]/g, '') ?? trimmed
}
