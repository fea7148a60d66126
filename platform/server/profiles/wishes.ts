import { JobPreferences } from '@/web/model/jobs/job-preferences'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { ANY } from './open-answers'

const MOST = 5

const namesIn = (texts: (string | undefined)[], longest: number) =>
  [...new Set(texts.flatMap((text) => (text ?? '').split(/[、,，;；/|]/)))]
    .map((name) => name.trim())
    .filter((name) => name !== '' && name.length <= longest && !ANY.test(name))
    .slice(0, MOST)

/** What somebody looks for, completed with the wishes that their profile names. */
export function completeWishes(
  known: JobPreferences | null,
  { job_intentions: intentions = [], basic_info: person }: ProfileRecord,
): JobPreferences | null {
  const positions = namesIn(
    [...intentions.map((one) => one.intended_position), person.position],
    30,
  )
  const cities = namesIn([person.expected_work_cities].flat(), 20)
  if (positions.length === 0 && cities.length === 0) return known
  const wishes = known ?? JobPreferences.parse({})
  return {
    ...wishes,
    positions: wishes.positions.length > 0 ? wishes.positions : positions,
    cities: wishes.cities.length > 0 ? wishes.cities : cities,
  }
}
