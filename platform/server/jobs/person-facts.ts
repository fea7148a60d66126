import { EducationLevel } from '@/web/model/jobs/job-vocabulary'
import { inDigits } from '@/web/model/numerals'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'

/** What decides whether somebody may apply at all. */
export interface PersonFacts {
  education: EducationLevel | null
  graduationYear: number | null
  /** Still at school, as far as known. */
  isStudent: boolean
  yearsOfWork: number
}

// The highest comes first: "本科毕业，研二在读".
const levels: [EducationLevel, RegExp][] = [
  ['phd', /(?<!考)博士|直博|博[一二三四]|ph\.?d|doctor/i],
  ['master', /(?<!考|读|升)硕士|(?<!考|考上)研究生|(?<!考)研[一二三]|专硕|学硕|mba|master/i],
  ['bachelor', /本科|学士|专升本|大[四五]|职业技术大学|双非|一本|二本|211|985|bachelor/i],
  ['college', /大专|专科|高职|职业技术学院|职业学院|职业技术学校|高等专科/],
  ['high_school', /中专|高中|中职|技校/],
]
const levelIn = (text: string) => levels.find(([, said]) => said.test(text))?.[0] ?? null

const numberOf = (word: string) => Number(inDigits(word))

/** Years are counted from the summer on. */
function schoolYear(now: number) {
  const today = new Date(now)
  return today.getFullYear() + (today.getMonth() >= 6 ? 1 : 0)
}

const WORKED =
  /(?:工作|毕业|从业)了?(?:已经)?([\d一二两三四五六七八九十]{1,4})年|([\d一二两三四五六七八九十]{1,4})年(?:工作|从业)?经验|毕业[^届]{0,100}[做干当开跑][了过]([\d一二两三四五六七八九十]{1,4})年/

const COHORT = /(?<!\d)(?:20)?([23]\d)届/
const GRADUATES =
  /(?<!\d)(?:20)?([23]\d)(?:年|[./-]\d)[^，,。；;]{0,5}(?:毕业|应届)|毕业[^，,。；;\d]{0,5}20([23]\d)/
const soon = { 今年: 0, 明年: 1, 后年: 2 }

function yearIn(text: string, education: EducationLevel | null, now: number): number | null {
  const said = COHORT.exec(text) ?? GRADUATES.exec(text)
  if (said) return 2000 + Number(said[1] ?? said[2])
  const near = /(今年|明年|后年)[^，,。；;]{0,4}毕业/.exec(text)?.[1] as
    | keyof typeof soon
    | undefined
  if (near) return new Date(now).getFullYear() + soon[near]
  const grade = /(大|研|博)([一二三四五])/.exec(text)
  if (grade) {
    const length = grade[1] === '大' ? (education === 'college' ? 3 : 4) : 3
    return schoolYear(now) + Math.max(0, length - numberOf(grade[2]!))
  }
  const worked = WORKED.exec(text)
  if (worked) return schoolYear(now) - 1 - numberOf(worked.slice(1).find(Boolean)!)
  return /应届/.test(text) ? schoolYear(now) : null
}

const rankOf = (level: EducationLevel) => EducationLevel.options.indexOf(level)

/** From the fields where they are filled in, else from what somebody has written about themselves. */
export function factsOf(record: ProfileRecord | null, told: string, now: number): PersonFacts {
  const text = told.replace(/\s+/g, '')
  const schools = record?.education_background ?? []
  const named = [
    record?.basic_info.highest_education,
    record?.basic_info.highest_degree,
    ...schools.flatMap((one) => [one.education_level, one.degree]),
  ].flatMap((one) => levelIn(one ?? '') ?? [])
  const guessed = levelIn(text) ?? levelIn(schools.map(({ school }) => school).join())
  const education = named.toSorted((a, b) => rankOf(b) - rankOf(a))[0] ?? guessed
  const years = schools
    .map(({ end_time }) => Number(/20\d\d/.exec(end_time ?? '')?.[0]))
    .filter(Boolean)
  const graduationYear = years.length ? Math.max(...years) : yearIn(text, education, now)
  const employed = (record?.work_experience ?? []).some(
    (one) => one.experience_type === 'employment',
  )
  const isStudent = graduationYear === null ? !employed : graduationYear >= schoolYear(now)
  const since = isStudent ? 0 : schoolYear(now) - 1 - (graduationYear ?? schoolYear(now) - 2)
  const yearsOfWork = employed || WORKED.test(text) ? Math.max(since, 0) : 0
  return { education, graduationYear, isStudent, yearsOfWork }
}
