import { candidateOf } from '@/platform/server/jobs/candidate'
import { jobFunctions } from '@/platform/server/jobs/job-functions'
import type { PersonFacts } from '@/platform/server/jobs/person-facts'
import type { Weights } from '@/platform/server/jobs/weights'
import { completeWishes } from '@/platform/server/profiles/wishes'
import { JobPreferences } from '@/web/model/jobs/job-preferences'
import type { RecruitType } from '@/web/model/jobs/job-vocabulary'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'

const DIRECTIONS = 2
/** Less speaks for too many directions. */
const CLEAR = 0.6

/** The directions that schools and posts speak for most. */
function directionsOf(positions: Weights): string[] {
  const weightOf = (names: readonly string[]) =>
    names.reduce((sum, name) => sum + (positions.get(name) ?? 0), 0) / names.length
  return jobFunctions
    .map(({ subcategory, positions: names }) => ({ subcategory, weight: weightOf(names) }))
    .filter(({ weight }) => weight >= CLEAR)
    .toSorted((a, b) => b.weight - a.weight)
    .slice(0, DIRECTIONS)
    .map(({ subcategory }) => subcategory)
}

/** Employers look for graduates from a year before until the summer after. */
function kindsOf({ isStudent, graduationYear }: PersonFacts, now: number): RecruitType[] {
  if (graduationYear === null) return []
  const months = (Date.UTC(graduationYear, 6) - now) / (30 * 86_400_000)
  if (!isStudent) return months > -12 ? ['campus', 'social'] : ['social']
  return months <= 13 ? ['campus'] : ['intern']
}

/** What somebody seems to look for, from what their résumé says of them. */
export function likelyWishes(record: ProfileRecord, now: number): JobPreferences {
  const wishes = completeWishes(null, record) ?? JobPreferences.parse({})
  const candidate = candidateOf({ id: 0, record, preferences: null }, now)
  if (!candidate) return wishes
  const { positions, facts } = candidate
  return {
    ...wishes,
    positions: wishes.positions.length > 0 ? wishes.positions : directionsOf(positions),
    recruitTypes: kindsOf(facts, now),
  }
}
