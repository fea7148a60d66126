import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { judge, type Reading } from './corpus/judge'
import { readResumeFile } from './read-resume-file'

const folder = join(import.meta.dirname, 'corpus')
const { people, resumes } = JSON.parse(readFileSync(join(folder, 'readings.json'), 'utf8')) as {
  people: Record<string, Reading>
  /** Whose each file is, and which parts of the person's story it tells. */
  resumes: Record<string, { of: string; shows: string }>
}

function readingOf({ of, shows }: { of: string; shows: string }): Reading {
  const { name, phone, email, ...more } = people[of]!
  const shown = Object.entries(more).filter(([part]) => shows.split(' ').includes(part))
  return { name, phone, email, ...Object.fromEntries(shown) }
}

it.each(Object.entries(resumes))('reads %s as a careful person does', async (file, known) => {
  const { record } = await readResumeFile(readFileSync(join(folder, file)))
  const verdicts = judge(readingOf(known), record!)
  expect(verdicts.filter(({ expected, found }) => found !== expected)).toEqual([])
})
