import { findPeriod } from '@/platform/server/resumes/period'
import type { TextLine } from '@/platform/server/resumes/text-line'
import { step } from './line-words'

export const lookOf = ({ look = '', size }: TextLine) => `${look} ${Math.round(size * 2)}`
const isBold = (look = '') => /bold|black|heavy|medium|heading|title/i.test(look)

const couldHead = ({ text }: TextLine) =>
  text.length <= 24 && !findPeriod(text) && !/[，。；]/.test(text)

const mostOf = (counts: Map<string, number>) =>
  Array.from(counts).toSorted(([, a], [, b]) => b - a)[0]

/** What sets each line apart from the text of its page, and whether other short lines are, too. */
export function signsOfLooks(lines: TextLine[]): string[][] {
  const letters = new Map<string, number>()
  const groups = new Map<string, TextLine[]>()
  for (const line of lines) {
    const look = lookOf(line)
    letters.set(look, (letters.get(look) ?? 0) + line.text.length)
    groups.set(look, [...(groups.get(look) ?? []), line])
  }
  const [body] = mostOf(letters) ?? ['']
  const usual = groups.get(body)?.[0]
  const apart = (alike: TextLine[]) => {
    const kept = `kept${step(alike.filter(couldHead).length / alike.length, 0.5, 0.8, 1)}`
    const many = `alike${step(alike.length, 2, 4, 9)}`
    return ['lapart', `l${many}`, `l${kept}`, `l${many}${kept}`]
  }
  const signs = new Map(
    Array.from(groups, ([look, alike]) => [look, look === body ? ['lusual'] : apart(alike)]),
  )
  return lines.map((line) => {
    const size = usual?.size && line.size ? line.size / usual.size : 1
    return [
      ...signs.get(lookOf(line))!,
      `lsize${step(size, 0.95, 1.04, 1.25, 1.5)}`,
      ...(isBold(line.look) && !isBold(usual?.look) ? ['lbold'] : []),
    ]
  })
}

/**
 * Entries of a section all begin alike: how much each line is like the first one below its heading.
 * `forms` tell what lines are made of.
 */
function signsOfOpenings(lines: TextLine[], roles: string[], forms: string[]): string[][] {
  let first = -1
  return lines.map((line, at) => {
    if (roles[at] === 'H') first = -1
    else if (first < 0) first = at
    if (first < 0) return []
    if (first === at) return ['hfirst']
    const isAlike = lookOf(line) === lookOf(lines[first]!)
    const alike = `${isAlike ? 'look' : ''}${forms[at] === forms[first] ? 'form' : ''}`
    return [`hfirst-${alike}`, `hfirst-${alike}-${forms[first]}${forms[at]}`]
  })
}

/** The look that most lines of one role share. */
function usualLook(lines: TextLine[], roles: string[], role: string): string | undefined {
  const counts = new Map<string, number>()
  for (const [at, line] of lines.entries()) {
    if (roles[at] === role) counts.set(lookOf(line), (counts.get(lookOf(line)) ?? 0) + 1)
  }
  const [look, count] = mostOf(counts) ?? ['', 0]
  return count > 1 ? look : undefined
}

/** Where titles hold their periods, a line without one is seldom a title. */
function datedTitles(lines: TextLine[], roles: string[]): 'all' | 'most' | 'few' | 'none' | null {
  const titles = lines.filter((_, at) => roles[at] === 'b')
  const dated = titles.filter(({ text }) => findPeriod(text)).length
  if (titles.length < 2) return null
  if (dated === titles.length) return 'all'
  if (dated === 0) return 'none'
  return dated > titles.length / 2 ? 'most' : 'few'
}

/**
 * What a first look at the page has found tells more at the second: headings look like other headings,
 * titles like other titles.
 */
export function signsOfLikeness(lines: TextLine[], roles: string[], forms: string[]): string[][] {
  const openings = signsOfOpenings(lines, roles, forms)
  const dated = datedTitles(lines, roles)
  const looks = ['H', 'b', 't'].flatMap((role) => {
    const look = usualLook(lines, roles, role)
    return look === undefined ? [] : [{ role, look }]
  })
  return lines.map((line, at) => [
    `hown-${roles[at]}`,
    `habove-${roles[at - 1] ?? ''}-${roles[at]}`,
    `hbelow-${roles[at]}-${roles[at + 1] ?? ''}`,
    ...openings[at]!,
    ...(dated ? [`hdated-${dated}-${findPeriod(line.text) ? 'yes' : 'no'}`] : []),
    ...looks.map(({ role, look }) => {
      const isOwn = looks.every((other) => other.role === role || other.look !== look)
      return `h${role}${lookOf(line) === look ? '=' : '≠'}${isOwn ? '!' : ''}`
    }),
  ])
}

/** Headings that look like lines of `others`, and not as the other headings do, are none. */
export function oddHeadings(lines: TextLine[], roles: string[], others: string): Set<number> {
  const usual = usualLook(lines, roles, 'H')
  const titles = new Set(lines.filter((_, at) => others.includes(roles[at]!)).map(lookOf))
  if (usual === undefined || titles.has(usual)) return new Set()
  const isOdd = (line: TextLine, at: number) =>
    roles[at] === 'H' && lookOf(line) !== usual && titles.has(lookOf(line))
  return new Set(lines.flatMap((line, at) => (isOdd(line, at) ? at : [])))
}
