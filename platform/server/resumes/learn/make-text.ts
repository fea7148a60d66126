import { linesInWay } from '@/platform/server/resumes/pages/lines-in-way'
import { piecesOfPage } from '@/platform/server/resumes/pages/page-pieces'
import { createDice, type Random } from './dice'
import type { MadeLine } from './made-line'
import { type MadePage, makePage } from './make-page'
import { makeResume } from './make-resume'

/** Marks count only where there is nothing else. */
const bare = (text: string) => text.replace(/[^\p{L}\p{N}]/gu, '') || text.trim()

/** What is still to be found of a made line: its cells, which a column may part. */
interface Sought {
  one: MadeLine
  left: string[]
}

const soughtIn = (one: MadeLine): Sought => ({
  one,
  left: one.line.text.split('\t').map(bare).filter(Boolean),
})

const isAboutPerson = ({ one }: Sought) => /person|wish/.test(one.section)

/** A name and what stands beside it at the right edge may share a line. */
function besideEachOther(sought: Sought[], cells: string[]): Sought | undefined {
  const owners = cells.map((cell) => sought.find(({ left }) => left.includes(cell)))
  const [first] = owners
  if (!first || !owners.every((owner) => owner && isAboutPerson(owner))) return undefined
  for (const [at, owner] of owners.entries()) {
    owner!.left = owner!.left.filter((cell) => cell !== cells[at])
  }
  return { ...first, one: { ...first.one, cells: owners.flatMap((owner) => owner!.one.cells) } }
}

/** The lines of a page as the reader finds them, each still with what is known of it. */
export function linesRead(page: MadePage): MadeLine[] | undefined {
  const sought = page.made.map(soughtIn)
  const read = linesInWay([piecesOfPage(page)], page.way, page.width)
  const known = read.flatMap((line): MadeLine[] => {
    const cells = line.text.split('\t').map(bare).filter(Boolean)
    if (cells.length === 0) return []
    const found =
      sought.find(({ left }) => cells.every((cell) => left.includes(cell))) ??
      besideEachOther(sought, cells)
    if (!found) return []
    // What goes on in the next line is named where it begins.
    const isWhole = found.left.length === cells.length
    found.left = found.left.filter((cell) => !cells.includes(cell))
    const own = found.one.cells.filter(
      ({ text }) => isWhole || bare(line.text).includes(bare(text)),
    )
    return [{ ...found.one, line, cells: own }]
  })
  const isFound = sought.every(({ left }) => left.length === 0)
  return isFound && known.length === read.length ? known : undefined
}

const PAGES = 0.65

/** A résumé as the reader meets them: on pages, in Word files or as plain text. */
export function makeText(random: Random): MadeLine[] {
  if (!createDice(random).chance(PAGES)) return makeResume(random)
  const page = makePage(random)
  return linesRead(page) ?? page.made
}
