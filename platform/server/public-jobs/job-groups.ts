import type { JobCatalogue } from '@/platform/server/jobs/catalogue'
import { fnv1a } from '@/web/model/hash'
import type { HallJob } from '@/web/model/jobs/hall-job'

export const kinds = { campus: '校招', intern: '实习', social: '社招' } as const
export type Kind = keyof typeof kinds
export const kindNames = Object.keys(kinds) as Kind[]
export const isKind = (text: string): text is Kind => Object.hasOwn(kinds, text)

export const nameOf = ({ brand, company }: HallJob) => brand ?? company

/** Values with how many jobs have them, the most frequent first. */
export function countBy(jobs: readonly HallJob[], valuesOf: (job: HallJob) => string[]) {
  const counts = new Map<string, number>()
  for (const value of jobs.flatMap(valuesOf)) counts.set(value, (counts.get(value) ?? 0) + 1)
  return [...counts].toSorted((a, b) => b[1] - a[1])
}
export const directionsOf = ({ subcategory }: HallJob) => (subcategory ? [subcategory] : [])
/** Stands in addresses, so it comes from the name alone. */
export const directionPath = (kind: Kind, name: string) =>
  `/jobs/directions/${kind}/${fnv1a(name).toString(36)}`

export const openJobs = (jobs: JobCatalogue) =>
  jobs.values().filter(({ status }) => status === 'open')
