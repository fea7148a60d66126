import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { readFileLines } from '@/platform/server/resumes/file-lines'
import type { TextLine } from '@/platform/server/resumes/text-line'

interface Entry {
  org: string
  post?: string
  points: string[]
}

/** What a careful person reads in a résumé; what it doesn't show is missing. */
export interface Reading {
  name: string
  position?: string
  education?: { school: string; major: string }[]
  work?: Entry[]
  projects?: Entry[]
  research?: Entry[]
  campus?: Entry[]
  honors?: [name: string, date: string][]
  tests?: [name: string, score: string][]
  skills?: string[]
  evaluation?: string
}

const folder = join(import.meta.dirname, '../corpus')
const { people, resumes } = JSON.parse(readFileSync(join(folder, 'readings.json'), 'utf8')) as {
  people: Record<string, Reading>
  resumes: Record<string, { of: string; shows: string }>
}

export interface KnownResume {
  lines: TextLine[]
  reading: Reading
}

/** Résumés that were once misread, with what they say. */
export const knownResumes = (): Promise<KnownResume[]> =>
  Promise.all(
    Object.entries(resumes).map(async ([file, { of, shows }]) => {
      const { name, ...more } = people[of]!
      const shown = Object.entries(more).filter(([part]) => shows.split(' ').includes(part))
      const lines = await readFileLines(readFileSync(join(folder, file)))
      return { lines, reading: { name, ...Object.fromEntries(shown) } }
    }),
  )

/** Only letters and figures count. */
export const bare = (text: string) => text.replace(/[^\p{L}\p{N}+#]/gu, '').toLowerCase()

export const entriesIn = ({ work = [], projects = [], research = [], campus = [] }: Reading) => ({
  work,
  project: [...projects, ...research],
  campus,
})
