import { z } from 'zod'

// Choices are offered in the order of these lists.

/** A word that no list here has is shown as it came. */
export const labelOf = (labels: Readonly<Record<string, string>>, word: string | null): string =>
  Object.hasOwn(labels, word ?? 'unknown') ? (labels[word ?? 'unknown'] ?? '') : (word ?? '')

export const ExperienceLevel = z.enum([
  'fresh',
  'lt1',
  '1_3',
  '3_5',
  '5_plus',
  'unlimited',
  'unknown',
])
export type ExperienceLevel = z.infer<typeof ExperienceLevel>

export const experienceLabels: Readonly<Record<ExperienceLevel, string>> = {
  fresh: '应届 / 无经验',
  lt1: '1 年以内',
  '1_3': '1–3 年',
  '3_5': '3–5 年',
  '5_plus': '5 年及以上',
  unlimited: '经验不限',
  unknown: '未注明经验',
}

export const RecruitType = z.enum(['campus', 'social', 'intern'])
export type RecruitType = z.infer<typeof RecruitType>

export const recruitTypeLabels: Readonly<Record<RecruitType | 'unknown', string>> = {
  campus: '校招',
  social: '社招',
  intern: '实习',
  unknown: '未标注',
}

export const EducationLevel = z.enum([
  'none',
  'high_school',
  'college',
  'bachelor',
  'master',
  'phd',
])
export type EducationLevel = z.infer<typeof EducationLevel>

export const educationLabels: Readonly<Record<EducationLevel | 'unknown', string>> = {
  none: '不限',
  high_school: '高中 / 中专',
  college: '大专',
  bachelor: '本科',
  master: '硕士',
  phd: '博士',
  unknown: '未标注',
}

export const CompanyTag = z.enum(['soe', 'internet', 'unicorn', 'foreign', 'listed', 'ai_startup'])
export type CompanyTag = z.infer<typeof CompanyTag>

export const companyTagLabels: Readonly<Record<CompanyTag, string>> = {
  soe: '国企 / 央企',
  internet: '互联网',
  unicorn: '独角兽',
  foreign: '外企',
  listed: '上市公司',
  ai_startup: 'AI 创业公司',
}

export const ApplyType = z.enum(['website', 'email', 'qr'])
export type ApplyType = z.infer<typeof ApplyType>

export const applyTypeLabels: Readonly<Record<ApplyType, string>> = {
  website: '官网网申',
  email: '邮箱投递',
  qr: '扫码投递',
}

export const PostedWithin = z.enum(['today', '3d', '7d', '30d'])
export type PostedWithin = z.infer<typeof PostedWithin>

export const postedWithinLabels: Readonly<Record<PostedWithin, string>> = {
  today: '今天',
  '3d': '近 3 天',
  '7d': '近 7 天',
  '30d': '近 30 天',
}

/** The job names majors it requires, states that any is welcome, or says nothing. */
export const MajorStatus = z.enum(['required', 'unrestricted', 'unknown'])
export type MajorStatus = z.infer<typeof MajorStatus>

interface ApplicableJob {
  applyTypes: readonly string[]
}

/** The employer's site takes the application, so an application task can fill it in. */
export function isWebsiteApplyJob(job: ApplicableJob): boolean {
  return job.applyTypes.includes('website')
}

export function isEmailOnlyJob(job: ApplicableJob): boolean {
  return job.applyTypes.includes('email') && !isWebsiteApplyJob(job)
}

const hongKongNames = new Set([
  '香港',
  'hong kong',
  'hong kong sar',
  '中国香港特别行政区',
  '香港特别行政区',
])

export function normalizeHongKongCity(city: string): string {
  return hongKongNames.has(city.trim().toLowerCase()) ? '中国香港' : city
}
