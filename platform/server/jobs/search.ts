import { beijingDay } from '@/web/model/beijing-day'
import { fnv1a } from '@/web/model/hash'
import type { HallJob, HallJobDetail } from '@/web/model/jobs/hall-job'
import type { CompanyListQuery, JobListQuery } from '@/web/model/jobs/job-query'
import { EducationLevel, type PostedWithin } from '@/web/model/jobs/job-vocabulary'
import type { Candidate } from './candidate'
import { provinceOfCity } from './employers'
import { fitOf } from './fit'
import { isOfPosition, namesPosition } from './job-positions'
import { noticeOf } from './loosened'
import { canApply } from './obstacles'
import { joinFilters, readSearch, type SoughtWord } from './search-words'

const DAY = 86_400_000

const daysBack: Record<PostedWithin, number> = { today: 0, '3d': 2, '7d': 6, '30d': 29 }
const firstDay = (range: PostedWithin, now: number) => beijingDay(now - daysBack[range] * DAY)

type Test = (job: HallJobDetail) => boolean

/** A choice of several, as a query carries it. */
function oneOf(chosen: string | undefined, valuesOf: (job: HallJob) => unknown[]): Test[] {
  if (!chosen) return []
  const wanted = new Set(chosen.split(',').map((one) => one.trim()))
  return [(job) => valuesOf(job).some((value) => wanted.has(String(value)))]
}

type PostedRange = Pick<CompanyListQuery, 'postedWithin' | 'postedFrom' | 'postedTo'>

function postedTests(range: PostedRange, now: number): Test[] {
  const from = range.postedWithin ? firstDay(range.postedWithin, now) : range.postedFrom
  const { postedTo: to } = range
  if (!from && !to) return []
  return [
    (job) => {
      const day = beijingDay(Date.parse(postedAt(job)))
      return (!from || day >= from) && (!to || day <= to)
    },
  ]
}

const companyNames = ({ brand, company }: HallJob) => [brand ?? company, company]

function companyTests({ company, companies, companyKeyword }: JobListQuery): Test[] {
  const names = [company, ...(companies ?? [])].filter((name) => name !== undefined)
  const keyword = companyKeyword?.toLowerCase()
  return [
    ...(names.length
      ? [(job: HallJob) => companyNames(job).some((one) => names.includes(one))]
      : []),
    ...(keyword
      ? [(job: HallJob) => companyNames(job).some((one) => one.toLowerCase().includes(keyword))]
      : []),
  ]
}

const pathOf = (job: HallJob) => [job.category, job.subcategory, job.categoryL3].join('>')

function educationTests({ education }: Pick<JobListQuery, 'education'>): Test[] {
  if (!education) return []
  const rankOf = (level: string | null) => EducationLevel.options.findIndex((one) => one === level)
  const highest = Math.max(...education.split(',').map(rankOf))
  return [(job) => rankOf(job.educationMin) <= highest]
}

/** Jobs that welcome any major suit everybody; those that say nothing suit nobody for certain. */
function majorTests({ majors }: JobListQuery): Test[] {
  const [isAsked] = oneOf(majors, ({ major }) => major)
  return isAsked ? [(job) => job.majorStatus === 'unrestricted' || isAsked(job)] : []
}

const allText = ({ title, company, brand, skills, description }: HallJobDetail) =>
  [title, company, brand, ...skills, description].join(' ').toLowerCase()

/** A word of which only a part names a filter may as well be a name: "上海银行". */
function wordTests(words: readonly SoughtWord[]): Test[] {
  const filters = joinFilters(words.filter(({ rest }) => !rest).map((word) => word.filters))
  return [
    ...filterTests(filters),
    ...words
      .filter(({ rest }) => rest)
      .map((word): Test => {
        const tests = filterTests(word.filters)
        return (job) => {
          const text = allText(job)
          return (
            text.includes(word.text) ||
            (text.includes(word.rest) && tests.every((test) => test(job)))
          )
        }
      }),
  ]
}

function softTests({ profile }: JobListQuery, candidate?: Candidate): Test[] {
  if (profile !== 'soft' || !candidate?.wishes) return []
  const { recruitTypes, cities } = candidate.wishes
  return [
    ...oneOf(recruitTypes.join(), ({ recruitType }) => [recruitType]),
    ...oneOf(cities.join(), (job) => job.cities),
  ]
}

const filterTests = (query: Pick<JobListQuery, 'city' | 'recruitType' | 'education'>) => [
  ...oneOf(query.recruitType, ({ recruitType }) => [recruitType]),
  ...oneOf(query.city, ({ cities }) => cities),
  ...educationTests(query),
]

type Filter = (query: JobListQuery, now: number, candidate?: Candidate) => Test[]
/** No filter: what is typed is read apart, and the rest orders the jobs. */
type Order = 'q' | 'profileId' | 'sort' | 'matchOrder' | 'matchSession' | 'page' | 'size'

/** Belongs to another filter, which reads it, too. */
const besides: Filter = () => []

/** For each filter of the hall: which jobs it leaves. */
const hallFilters: Record<Exclude<keyof JobListQuery, Order>, Filter> = {
  sourceId: (query) => oneOf(query.sourceId, ({ sourceId }) => [sourceId]),
  recruitType: filterTests,
  city: besides,
  education: besides,
  province: ({ province }) =>
    province === undefined
      ? []
      : [(job) => job.cities.some((city) => provinceOfCity[city] === province)],
  category: (query) => oneOf(query.category ?? query.family, ({ category }) => [category]),
  family: besides,
  subcategory: (query) => oneOf(query.subcategory, ({ subcategory }) => [subcategory]),
  categoryL3: (query) => oneOf(query.categoryL3, ({ categoryL3 }) => [categoryL3]),
  categoryPaths: ({ categoryPaths: paths = [] }) =>
    paths.length === 0
      ? []
      : [(job) => paths.some((path) => `${pathOf(job)}>`.startsWith(`${path}>`))],
  positions: ({ positions = [] }) =>
    positions.length === 0
      ? []
      : [(job) => positions.some((position) => isOfPosition(job, position))],
  companyTags: (query) => oneOf(query.companyTags, ({ companyTags }) => companyTags),
  applyType: (query) => oneOf(query.applyType, ({ applyTypes }) => applyTypes),
  experience: (query) => oneOf(query.experience, ({ experienceLevel }) => [experienceLevel]),
  graduationYears: (query) =>
    oneOf(query.graduationYears, ({ graduationYears }) => graduationYears),
  industries: (query) => oneOf(query.industries, ({ industries }) => industries),
  overseasStudents: (query) =>
    oneOf(query.overseasStudents, ({ overseasStudents }) => [overseasStudents]),
  maxYears: ({ maxYears }) =>
    maxYears === undefined ? [] : [(job) => (job.yearsMin ?? 0) <= maxYears],
  majors: majorTests,
  companies: companyTests,
  company: besides,
  companyKeyword: besides,
  postedWithin: postedTests,
  postedFrom: besides,
  postedTo: besides,
  updatedWithin({ updatedWithin }, now) {
    if (!updatedWithin) return []
    const from = firstDay(updatedWithin, now)
    return [(job) => beijingDay(Date.parse(job.firstSeenAt ?? '')) >= from]
  },
  profile: (query, _now, candidate) => softTests(query, candidate),
}

const testsOf: Filter = (...asked) =>
  Object.values(hallFilters).flatMap((filter) => filter(...asked))

/** An ISO time; empty when nobody knows. */
export const postedAt = (job: HallJob) => job.postedAt ?? job.firstSeenAt ?? ''
/** Times in one form stand in the order of their texts. */
export const newest = (a: HallJob, b: HallJob) => (postedAt(a) < postedAt(b) ? 1 : -1)

/** A word in the title says more than one in the text below it. */
function relevanceOf(job: HallJob, words: string[]): number {
  const title = job.title.toLowerCase()
  const company = companyNames(job).join(' ').toLowerCase()
  const weigh = (word: string) => (title.includes(word) ? 2 : company.includes(word) ? 1 : 0)
  return words.reduce((sum, word) => sum + weigh(word), 0)
}

/** Only so many jobs take part in one round of the ranking. */
const MOST_RANKED = 500

export interface FoundJobs {
  jobs: HallJob[]
  total: number
  rankedTotal?: number
  /** What had to be loosened to fill the list. */
  notice?: string
}

/** Whoever names an employer or words wants to see all that there is. */
const isSearch = ({ q, company, companies, companyKeyword }: JobListQuery) =>
  [q, company, companies, companyKeyword].some((one) => one?.length)

/** Only so many of the best take part. Whatever rules its reader out stands behind all others, if at all. */
function rank(jobs: readonly HallJob[], query: JobListQuery, candidate: Candidate): HallJob[] {
  const within = new Set(jobs.filter((job) => canApply(job, candidate)))
  const isWhole = isSearch(query) || within.size === 0
  const scoreOf = ({ match }: HallJob) => match?.score ?? 0
  // Each round deals jobs of equal score anew; the pages of one round agree.
  const turnOf = ({ id }: HallJob) => fnv1a(`${query.matchSession}${id}`)
  const order = (a: HallJob, b: HallJob) => scoreOf(b) - scoreOf(a) || turnOf(a) - turnOf(b)
  const others = isWhole ? jobs.filter((job) => !within.has(job)) : []
  return [...within].toSorted(order).concat(others.toSorted(order)).slice(0, MOST_RANKED)
}

/** The jobs that a query leaves, in its order, with their match when they are held against a profile. */
export function searchJobs(
  all: readonly HallJobDetail[],
  query: JobListQuery,
  now: number,
  candidate?: Candidate,
): FoundJobs {
  const { q = '', ...others } = query
  const words = readSearch(q, all)
  const tests = [...testsOf(query, now, candidate), ...wordTests(words)]
  const written = all.filter((job) => tests.every((test) => test(job)))
  const rest = words.flatMap((word) => word.rest || []).join(' ')
  if (written.length === 0 && rest && namesPosition(rest)) {
    const named = filterTests(joinFilters(words.map(({ filters }) => filters)))
    const meant = all.filter((job) => isOfPosition(job, rest) && named.every((test) => test(job)))
    const found = searchJobs(meant, others, now, candidate)
    return { ...found, notice: `没有岗位写着「${rest}」，先列出意思相近的` }
  }
  const total = written.length
  const matched = candidate
    ? written.map((job): HallJob => ({ ...job, match: fitOf(job, candidate) }))
    : written
  if (candidate && (query.sort === 'match' || query.matchOrder === 'score')) {
    const jobs = rank(matched, query, candidate)
    const notice = isSearch(query) ? undefined : noticeOf(jobs, candidate)
    return { jobs, total, rankedTotal: jobs.length, ...(notice && { notice }) }
  }
  if (query.sort === 'relevance') {
    const left = words.flatMap((word) => word.rest || [])
    const weighed = matched.map((job) => ({ job, weight: relevanceOf(job, left) }))
    const jobs = weighed.toSorted((a, b) => b.weight - a.weight || newest(a.job, b.job))
    return { jobs: jobs.map(({ job }) => job), total }
  }
  return { jobs: matched.toSorted(newest), total }
}

/** Employers with the number of their jobs, the busiest first. */
export function searchCompanies(
  all: readonly HallJobDetail[],
  query: CompanyListQuery,
  now: number,
) {
  const tests = postedTests(query, now)
  const wanted = query.q?.toLowerCase() ?? ''
  const counts = new Map<string, number>()
  for (const job of all) {
    const [name, registered] = companyNames(job) as [string, string]
    if (!`${name} ${registered}`.toLowerCase().includes(wanted)) continue
    if (tests.every((test) => test(job))) counts.set(name, (counts.get(name) ?? 0) + 1)
  }
  return [...counts].toSorted(([, a], [, b]) => b - a)
}
