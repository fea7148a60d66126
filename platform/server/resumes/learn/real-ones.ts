import { readFileSync } from 'node:fs'
import { join } from 'node:path'

interface Told {
  org?: string
  post?: string
  school?: string
  major?: string
  points?: string[]
}

const { people } = JSON.parse(
  readFileSync(join(import.meta.dirname, '../corpus/readings.json'), 'utf8'),
) as { people: Record<string, Record<string, Told[]>> }

const all = (parts: string[], read: (one: Told) => string | string[] | undefined): string[] =>
  Object.values(people).flatMap((one) =>
    parts.flatMap((part) => (one[part] ?? []).flatMap((told) => read(told) || [])),
  )

/** Names from résumés that people wrote, beside those that are put together. */
export const realOnes = {
  org: all(['work'], ({ org }) => org),
  post: all(['work'], ({ post }) => post),
  club: all(['campus'], ({ org }) => org),
  clubPost: all(['campus'], ({ post }) => post),
  project: all(['projects', 'research'], ({ org }) => org),
  role: all(['projects', 'research'], ({ post }) => post),
  school: all(['education'], ({ school }) => school),
  major: all(['education'], ({ major }) => major),
}

const told = all(['work', 'projects', 'research', 'campus'], ({ points }) => points)
export const toldInChinese = told.filter((text) => /\p{Script=Han}{4}/u.test(text))
export const toldInEnglish = told.filter((text) => !/\p{Script=Han}/u.test(text))
