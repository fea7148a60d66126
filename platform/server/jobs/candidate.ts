import { placesFor } from '@/platform/server/profiles/form-places'
import type { JobPreferences } from '@/web/model/jobs/job-preferences'
import { type CompanyTag, educationLabels } from '@/web/model/jobs/job-vocabulary'
import { hasProfileContent } from '@/web/model/profile-form'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { VAGUE } from './career-guide'
import { readMajor, readSkills, withNeighbours } from './guide-reader'
import { factsOf, type PersonFacts } from './person-facts'
import { heaviest, type Weights } from './weights'
import { readPost, readWish } from './wish-reader'
import { employersIn } from './wished-employers'
import { placesIn, type WishedPlaces } from './wished-places'
import { plain } from './word-finder'

/** What jobs are held against. */
export interface Candidate {
  profileId: number
  wishes: JobPreferences | null
  facts: PersonFacts
  places: WishedPlaces
  employers: readonly CompanyTag[]
  /** From 0 to 1, how much each position suits them; those not named don't. */
  positions: Weights
  /** The wish was understood: it decides, and the rest speaks among equals. */
  isWished: boolean
  /** The wishes as they were written. */
  wished: string
  /** Classes of the majors. */
  majors: ReadonlySet<string>
  /** Everything that the profile says. */
  text: string
}

interface KnownProfile {
  id: number
  record: ProfileRecord | null
  preferences: JobPreferences | null
}

/** What a profile says beside its fields, but for who somebody is and where they live. */
const besideFields = (record: ProfileRecord | null): string =>
  (record?.supplementary?.content ?? '')
    .split('\n')
    .filter((line) => !placesFor(line.split('：')[0]!)[0]?.startsWith('basic_info.'))
    .join('\n')

/** What somebody has written about themselves in their own words. */
function toldBy(record: ProfileRecord | null, preferences: JobPreferences | null): string {
  const majors = record?.education_background.map(({ major }) => major) ?? []
  return [
    ...majors,
    besideFields(record),
    record?.self_evaluation?.content,
    preferences?.note,
    ...(preferences?.positions ?? []),
  ]
    .filter(Boolean)
    .join('；')
}

const either = (a: number, b: number) => 1 - (1 - a) * (1 - b)

/** What schools, posts and skills speak for. */
function positionsByPast(record: ProfileRecord | null, text: string) {
  const sums = new Map<string, number>()
  const add = (weights: Weights, share: number) => {
    for (const [position, weight] of weights) {
      sums.set(position, either(sums.get(position) ?? 0, weight * share))
    }
  }
  // The latest school says most.
  const schools = (record?.education_background ?? []).toSorted((a, b) =>
    (b.end_time ?? '').localeCompare(a.end_time ?? ''),
  )
  const majors = schools.map(({ major }) => readMajor(major))
  majors.forEach(({ positions }, place) => add(positions, place === 0 ? 0.75 : 0.4))
  for (const { position } of record?.work_experience ?? []) add(readPost(position), 0.5)
  add(readSkills(text), 0.6)
  return { past: sums, majors: new Set(majors.flatMap(({ classes }) => [...classes])) }
}

const WISH = 0.75
const byWish = (wanted: Weights, past: Weights) =>
  new Map(
    [...wanted].map(([one, weight]) => [one, weight * WISH + (past.get(one) ?? 0) * (1 - WISH)]),
  )

/** From here on school and experience speak for a position. */
const SUPPORT = 0.3

/**
 * Among the positions that a vague wish leaves, or all of them. "做设计" of somebody who has learnt to
 * build ships doesn't mean posters: where the past speaks for some, the others are left.
 */
function byPast(past: Weights, vaguely: Weights) {
  if (vaguely.size === 0) return new Map(past)
  const isSupported = (one: string) => (past.get(one) ?? 0) >= SUPPORT
  const supported = [...vaguely.keys()].filter(isSupported)
  // What the wish leaves out suits only who would find nothing else.
  const rest = supported.length > 0 ? 0.5 : 0.7
  const suiting = new Map([...past].map(([one, weight]) => [one, weight * rest]))
  for (const one of supported.length > 0 ? supported : vaguely.keys()) {
    const least = past.size > 0 ? vaguely.get(one)! : VAGUE
    suiting.set(one, least + (past.get(one) ?? 0) * (1 - least))
  }
  return suiting
}

/** Nothing for a profile that says nothing: no job suits it better than another. */
export function candidateOf(
  { id, record, preferences }: KnownProfile,
  now: number,
): Candidate | undefined {
  const { positions = [], cities = [] } = preferences ?? {}
  if (!hasProfileContent(record) && positions.length + cities.length === 0) return undefined
  const { basic_info: person, job_intentions: intentions = [] } = record ?? {}
  const told = toldBy(record, preferences)
  const text = plain(
    JSON.stringify({ ...record, basic_info: undefined, supplementary: besideFields(record) }),
  )
  const wishes = [
    ...(positions.length
      ? positions
      : [person?.position, ...intentions.map((one) => one.intended_position)]),
    preferences?.note,
  ].filter((one): one is string => Boolean(one))

  const { past, majors } = positionsByPast(record, text)
  const read = wishes.map((one) => readWish(one, wishes))
  const wanted = new Map<string, number>()
  read.forEach(({ wanted: one }, place) => {
    for (const [position, weight] of one) {
      wanted.set(position, Math.max(wanted.get(position) ?? 0, weight * (1 - place * 0.03)))
    }
  })
  const facts = factsOf(record, told, now)
  const isWished = Math.max(0, ...wanted.values()) > VAGUE
  const suiting = isWished ? byWish(withNeighbours(wanted), past) : byPast(past, wanted)
  // Where nothing else speaks clearly, some posts are open to who has left school early.
  if (Math.max(0, ...suiting.values()) < VAGUE && facts.education) {
    heaviest(suiting, readPost(educationLabels[facts.education]))
  }
  for (const { unwanted } of read) for (const one of unwanted) suiting.delete(one)
  return {
    profileId: id,
    wishes: preferences,
    facts,
    places: placesIn(
      cities,
      wishes.join('；'),
      person?.hometown ?? person?.household_registration_location,
    ),
    employers: [...(preferences?.companyTags ?? []), ...employersIn(wishes.join('；'))],
    positions: suiting,
    isWished,
    wished: plain(wishes.join('，')),
    majors,
    text,
  }
}
