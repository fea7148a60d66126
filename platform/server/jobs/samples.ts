import { firstPage } from '@/platform/server/task-browsers/first-page'
import type { HallJob, HallJobDetail } from '@/web/model/jobs/hall-job'
import { dedicatedJobSourceId } from '@/web/model/jobs/job-query'
import type { RecruitType } from '@/web/model/jobs/job-vocabulary'
import { type Employer, employers } from './employers'
import { type JobFunction, jobFunctions } from './job-functions'
import { describeJob } from './job-texts'

const DAY = 86_400_000
export const FIRST_JOB = 3001
export const SAMPLE_JOBS = 3400

/** The same row of numbers between 0 and 1 for the same seed. */
function createDice(seed: number) {
  let state = Math.imul(seed, 0x9e3779b1)
  const roll = () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  return {
    roll,
    pick: <Item>(items: readonly Item[]) => items[Math.floor(roll() * items.length)]!,
    /** True for so many in a hundred. */
    chance: (percent: number) => roll() * 100 < percent,
  }
}
type Dice = ReturnType<typeof createDice>

interface Opening {
  employer: Employer
  direction: JobFunction
  position: string
  recruitType: RecruitType
  /** One of those with which the sample account has dealings. */
  isKnown: boolean
}

const knownRoles: [position: string, recruitType: RecruitType][] = [
  ['前端开发工程师', 'campus'],
  ['产品经理', 'campus'],
  ['数据分析师', 'intern'],
  ['管理培训生', 'campus'],
  ['Java开发工程师', 'social'],
]
const KNOWN_EMPLOYERS = 8

const directionOf = (position: string) =>
  jobFunctions.find(({ positions }) => positions.includes(position))!

function openingAt(place: number, dice: Dice): Opening {
  const known = knownRoles[Math.floor(place / KNOWN_EMPLOYERS)]
  if (known) {
    const [position, recruitType] = known
    const employer = employers[place % KNOWN_EMPLOYERS]!
    return { employer, direction: directionOf(position), position, recruitType, isKnown: true }
  }
  const employer = dice.pick(employers)
  const wanted = dice.chance(75) && dice.pick(employer.needs)
  const direction = dice.pick(
    wanted ? jobFunctions.filter(({ category }) => category === wanted) : jobFunctions,
  )
  return {
    employer,
    direction,
    position: dice.pick(direction.positions),
    recruitType: dice.pick(['campus', 'campus', 'campus', 'intern', 'social', 'social'] as const),
    isKnown: false,
  }
}

/** Who finishes next summer is looked for from this summer on. */
function cohortAt(now: number): number {
  const today = new Date(now)
  return today.getFullYear() + (today.getMonth() >= 6 ? 1 : 0)
}

function cohortsOf({ recruitType, isKnown }: Opening, cohort: number, dice: Dice): number[] {
  if (recruitType === 'social') return []
  if (isKnown || dice.chance(60)) return [cohort]
  // Interns have time; some employers still look among last summer's graduates.
  return recruitType === 'intern' ? [cohort, cohort + 1] : [cohort - 1, cohort]
}

function titleOf({ position, recruitType }: Opening, cohort: number, dice: Dice): string {
  if (recruitType === 'campus') return `${position}（${cohort} 届校招）`
  const plain = position.replace(/(工程师|研究员|经理|专员|师)$/, '')
  if (recruitType === 'intern') return `${plain}实习生`
  return dice.chance(30) ? `高级${position}` : position
}

const educations =
  'bachelor bachelor bachelor bachelor bachelor master master master college none phd'.split(' ')

const experiences = {
  fresh: [null, null],
  lt1: [0, 1],
  '1_3': [1, 3],
  '3_5': [3, 5],
  '5_plus': [5, null],
  unlimited: [null, null],
  unknown: [null, null],
} as const

function experienceOf({ recruitType, isKnown }: Opening, dice: Dice) {
  const levels =
    recruitType === 'social'
      ? (['1_3', '1_3', '3_5', '3_5', '5_plus', 'lt1', 'unlimited'] as const)
      : (['fresh', 'fresh', 'fresh', 'unlimited', 'unknown'] as const)
  const experienceLevel = isKnown ? (recruitType === 'social' ? '3_5' : 'fresh') : dice.pick(levels)
  const [yearsMin, yearsMax] = experiences[experienceLevel]
  return { experienceLevel, yearsMin, yearsMax }
}

function salaryOf({ direction: { pay }, recruitType, isKnown }: Opening, dice: Dice) {
  const scale = { campus: 1, intern: 0.3, social: 1.6 }[recruitType] * (0.85 + dice.roll() * 0.4)
  const [salaryMin, salaryMax] = pay.map((k) => Math.max(2, Math.round(k * scale)) * 1000)
  const isNamed = isKnown || dice.chance(85)
  return { salaryMin: isNamed ? salaryMin! : null, salaryMax: isNamed ? salaryMax! : null }
}

function majorsOf({ direction: { majors } }: Opening, dice: Dice) {
  if (majors.length === 0 || dice.chance(15)) {
    return { major: [], majorStatus: 'unrestricted', majorRequirement: null }
  }
  if (dice.chance(15)) return { major: [], majorStatus: 'unknown', majorRequirement: null }
  return {
    major: majors,
    majorStatus: 'required',
    majorRequirement: `${majors.join('、')}相关专业`,
  }
}

function applyingOf({ employer, isKnown }: Opening, dice: Dice) {
  const share = dice.roll()
  const ways = share < 0.8 ? ['website'] : share < 0.87 ? ['website', 'email'] : ['email']
  const applyTypes = isKnown ? ['website'] : share > 0.97 ? ['qr'] : ways
  const byMail = applyTypes.includes('email')
  return { applyTypes, applyEmails: byMail ? [`zhaopin@${employer.host}.example`] : [] }
}

function timesOf({ isKnown }: Opening, place: number, now: number, dice: Dice) {
  const ago = (days: number) => new Date(now - days * DAY).toISOString()
  // Most are new; the oldest have been there for five months.
  const age = isKnown ? Math.floor(place / 8) * 3 + (place % 4) : dice.roll() ** 1.7 * 150
  const day = (days: number) => ago(-days).slice(0, 10)
  const policy = dice.pick(['dated', 'until_filled', 'long_term', 'rolling', 'relative'] as const)
  return {
    postedAt: isKnown || dice.chance(92) ? ago(age) : null,
    firstSeenAt: ago(age * (0.6 + dice.roll() * 0.4)),
    lastSeenAt: ago(dice.roll() * 0.5),
    deadline: policy === 'dated' ? { policy, deadline: day(3 + dice.roll() * 60) } : { policy },
  }
}

/** Taken down on the employer's site since it was last looked at. */
export const hasJustClosed = (id: number) => id >= FIRST_JOB + 100 && id % 40 === 7

/** A job that a person could find, the same at every start but for its dates. */
export function sampleJob(id: number, now: number, site?: string): HallJobDetail {
  const place = id - FIRST_JOB
  const dice = createDice(id)
  const opening = openingAt(place, dice)
  const { employer, direction, recruitType, isKnown, position } = opening
  const cohort = cohortAt(now)
  const isForGraduates = recruitType !== 'social'
  const cities = isKnown || dice.chance(30) ? [...employer.cities] : [dice.pick(employer.cities)]
  const isDedicated = employer === employers[9] && recruitType === 'campus'
  const job: HallJob = {
    id,
    title: titleOf(opening, cohort, dice),
    company: employer.company,
    brand: employer.brand === employer.company ? null : employer.brand,
    companyLogoUrl: null,
    companyTags: [...employer.tags],
    cities,
    recruitType,
    educationMin: isKnown ? 'bachelor' : dice.pick(educations),
    experienceRequirement: null,
    ...experienceOf(opening, dice),
    category: direction.category,
    subcategory: direction.subcategory,
    categoryL3: position,
    graduationYears: cohortsOf(opening, cohort, dice),
    graduationRequirement: isForGraduates ? `${cohort} 届毕业生` : null,
    ...majorsOf(opening, dice),
    overseasStudents: isForGraduates ? dice.pick([true, true, null, null, false]) : null,
    acceptsFreshGrad: isForGraduates,
    industries: [employer.industry],
    ...salaryOf(opening, dice),
    ...applyingOf(opening, dice),
    status: !isKnown && dice.chance(1.5) ? 'closed' : 'open',
    ...timesOf(opening, place, now, dice),
    sourceId: isDedicated ? dedicatedJobSourceId : 'official',
    url: firstPage(`https://campus.${employer.host}.example/jobs/${id}`, site),
    snippet: `${employer.brand}招聘${position}，参与${direction.subcategory}方向的核心工作。`,
    skills: direction.skills,
  }
  const byMail = job.applyEmails.length > 0
  return {
    ...job,
    rawFields: isDedicated
      ? { company_name: employer.company, degree: '本科及以上', city: cities[0] }
      : {},
    description: describeJob(job),
    emailSubjectRule: byMail ? '姓名-学校-应聘岗位' : null,
    applyNote: byMail ? '请附上 PDF 简历，附件名与邮件主题一致。' : null,
  }
}
