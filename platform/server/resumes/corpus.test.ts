import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { judge, type Reading } from './corpus/judge'
import { readResumeFile } from './read-resume-file'

const folder = join(import.meta.dirname, 'corpus')

/** "*" stands for whatever is found: a careful person could write this or that. */
interface Known {
  /** Whose résumé it is. */
  of: string
  /** The parts of the person's story that it tells. */
  shows: string
  yearsOnly?: boolean
  /** It runs its points together. */
  asOneText?: boolean
  /** Fields that nothing on the page decides. */
  misread?: number
}

const { people, resumes } = JSON.parse(readFileSync(join(folder, 'readings.json'), 'utf8')) as {
  people: Record<string, Reading>
  resumes: Record<string, Known>
}

function readingOf({ of, shows, yearsOnly }: Known): Reading {
  const { name, phone, email, ...more } = people[of]!
  const shown = Object.entries(more).filter(([part]) => shows.split(' ').includes(part))
  const reading: Reading = { name, phone, email, ...Object.fromEntries(shown) }
  if (!yearsOnly) return reading
  const year = (month: string) => month.slice(0, 4)
  const education = reading.education?.map((one) => ({
    ...one,
    from: year(one.from),
    to: year(one.to),
  }))
  return { ...reading, ...(education && { education }) }
}

it.each(Object.entries(resumes))('reads %s as a careful person does', async (file, known) => {
  const { record } = await readResumeFile(readFileSync(join(folder, file)))
  const textOf = (text: string) => (known.asOneText ? text.replaceAll('\n', '') : text)
  const wrong = judge(readingOf(known), record!).filter(
    ({ expected, found }) => expected !== '*' && textOf(found) !== textOf(expected),
  )
  expect(wrong.slice(known.misread ?? 0)).toEqual([])
})
