import type { HallJob, JobMatch } from '@/web/model/hall-job'
import { fnv1a } from '@/web/model/hash'
import type { JobPreferences } from '@/web/model/job-preferences'
import { EducationLevel, educationLabels } from '@/web/model/job-vocabulary'
import { hasProfileContent } from '@/web/model/profile-form'
import type { ProfileRecord } from '@/web/model/profile-record'
import { jobKinds } from './job-functions'

/** What jobs are held against. */
export interface Candidate {
  profileId: number
  wishes: JobPreferences | null
  /** Everything that the profile says, in lower case. */
  text: string
  education: EducationLevel | null
  graduationYear: number | null
}

interface KnownProfile {
  id: number
  record: ProfileRecord | null
  preferences: JobPreferences | null
}

const rankOf = (level: EducationLevel) => EducationLevel.options.indexOf(level)

/** Nothing for a profile that says nothing: no job suits it better than another. */
export function candidateOf({ id, record, preferences }: KnownProfile): Candidate | undefined {
  const { positions = [], cities = [] } = preferences ?? {}
  if (!hasProfileContent(record) && positions.length + cities.length === 0) return undefined
  const schools = record?.education_background ?? []
  const named = [record?.basic_info.highest_education, ...schools.map((one) => one.education_level)]
  const levels = EducationLevel.options.filter((level) => named.includes(educationLabels[level]))
  const years = schools.map(({ end_time }) => Number(end_time?.slice(0, 4))).filter(Boolean)
  return {
    profileId: id,
    wishes: preferences,
    text: JSON.stringify(record ?? '').toLowerCase(),
    education: levels.at(-1) ?? null,
    graduationYear: years.length ? Math.max(...years) : null,
  }
}

/** Whether a job is of a kind: one of the catalogue's, or one in people's own words ("Java 后端"). */
export function isOfPosition(job: HallJob, position: string): boolean {
  const { category, subcategory, categoryL3 } = job
  if (jobKinds.has(position)) return [category, subcategory, categoryL3].includes(position)
  const text = [job.title, category, subcategory, categoryL3].join(' ').toLowerCase()
  return position
    .toLowerCase()
    .split(/\s+/)
    .every((word) => text.includes(word))
}

/** One thing that speaks for a job or against it, and how much. */
type Finding = [points: number, reason?: string, gap?: string]

const neutral: Finding = [0]

function direction(job: HallJob, { positions = [] }: Partial<JobPreferences>): Finding {
  if (!positions.length) return [12]
  const wished = positions.find((position) => isOfPosition(job, position))
  if (wished) return [32, `方向与意向职位「${wished}」一致`]
  return [0, undefined, `方向是${job.subcategory}，不在你的意向职位中`]
}

function skills({ skills: asked }: HallJob, { text }: Candidate): Finding {
  const known = asked.filter((skill) => text.includes(skill.toLowerCase()))
  const missing = asked.filter((skill) => !known.includes(skill)).slice(0, 2)
  const gap = missing.length ? `岗位看重「${missing.join('、')}」，简历里还没有提到` : undefined
  if (!known.length) return [0, undefined, gap]
  return [(16 * known.length) / asked.length, `简历里有「${known.join('、')}」`, gap]
}

function place({ cities: offered }: HallJob, { cities = [] }: Partial<JobPreferences>): Finding {
  if (!cities.length) return [4]
  const wished = offered.find((city) => cities.includes(city))
  if (wished) return [9, `工作地点有${wished}`]
  return [-7, undefined, `工作地点在${offered.join('、')}，不在期望城市中`]
}

function kind({ recruitType }: HallJob, { recruitTypes = [] }: Partial<JobPreferences>): Finding {
  if (!recruitTypes.length) return [3]
  return recruitTypes.some((type) => type === recruitType)
    ? [7]
    : [-16, undefined, '招聘类型与期望不同']
}

function education({ educationMin }: HallJob, candidate: Candidate): Finding {
  const asked = EducationLevel.safeParse(educationMin).data
  if (!asked || !candidate.education || rankOf(asked) <= rankOf(candidate.education)) return neutral
  return [-22, undefined, `要求${educationLabels[asked]}学历`]
}

function cohort({ graduationYears }: HallJob, { graduationYear }: Candidate): Finding {
  if (!graduationYear || !graduationYears.length) return neutral
  if (graduationYears.includes(graduationYear)) return [5, `面向 ${graduationYear} 届`]
  return [-14, undefined, `只面向 ${graduationYears.join('、')} 届`]
}

function pay({ salaryMax }: HallJob, { salaryMinK }: Partial<JobPreferences>): Finding {
  if (!salaryMinK || !salaryMax || salaryMax >= salaryMinK * 1000) return neutral
  return [-6, undefined, '薪资低于期望']
}

/** How well a job fits, and the strongest reason for and against it. */
export function fitOf(job: HallJob, candidate: Candidate): JobMatch {
  const wishes = candidate.wishes ?? {}
  const findings = [
    direction(job, wishes),
    education(job, candidate),
    cohort(job, candidate),
    kind(job, wishes),
    skills(job, candidate),
    place(job, wishes),
    pay(job, wishes),
  ]
  const points = findings.reduce((sum, [one]) => sum + one, 30 + (fnv1a(String(job.id)) % 5))
  const score = Math.round(Math.min(98, Math.max(5, points - (job.status === 'open' ? 0 : 25))))
  const reasons = findings.flatMap(([, reason]) => reason ?? [])
  const gaps = findings.flatMap(([, , gap]) => gap ?? [])
  return {
    score,
    reason: reasons.length ? `${reasons.slice(0, 3).join('，')}。` : '和你的经历关联不多。',
    gap: gaps.length ? `${gaps.slice(0, 2).join('；')}。` : '',
  }
}
