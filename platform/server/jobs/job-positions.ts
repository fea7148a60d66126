import type { HallJob } from '@/web/model/jobs/hall-job'
import { jobKinds } from './job-functions'
import type { Weights } from './weights'
import { readPost, readWish } from './wish-reader'

/** Reads each text once. */
function remember<Meaning>(read: (text: string) => Meaning) {
  const known = new Map<string, Meaning>()
  return (text: string): Meaning => {
    const meaning = known.get(text) ?? read(text)
    if (known.size < 5_000) known.set(text, meaning)
    return meaning
  }
}

const namedBy = remember((name): Weights =>
  jobKinds.has(name) ? new Map([[name, 1]]) : readPost(name),
)

/** A job of the vocabulary is its position; any other is what its title says. */
export const positionsOf = ({ categoryL3, title }: HallJob): Weights =>
  namedBy(categoryL3 && jobKinds.has(categoryL3) ? categoryL3 : title)

/** What a phrase means before all. */
const meantBy = remember((phrase): ReadonlySet<string> => {
  const { wanted } = readWish(phrase)
  const most = Math.max(0, ...wanted.values())
  return new Set([...wanted.keys()].filter((one) => wanted.get(one) === most))
})

/** Whether a phrase names any position. */
export const namesPosition = (phrase: string) => meantBy(phrase).size > 0

/** Whether a job is of a kind: one of the catalogue's, or one in people's own words ("写代码"). */
export function isOfPosition(job: HallJob, position: string): boolean {
  const { category, subcategory, categoryL3, title } = job
  if (jobKinds.has(position)) return [category, subcategory, categoryL3].includes(position)
  const text = [title, category, subcategory, categoryL3].join(' ').toLowerCase()
  const words = position.toLowerCase().split(/\s+/)
  const meant = meantBy(position)
  return (
    words.every((word) => text.includes(word)) ||
    [...positionsOf(job).keys()].some((one) => meant.has(one))
  )
}
