import { nameLines, surenessOf } from '@/platform/server/resumes/naming/name-lines'
import { linesInWay } from '@/platform/server/resumes/pages/lines-in-way'
import { piecesOfPage } from '@/platform/server/resumes/pages/page-pieces'
import { signsOfWay } from '@/platform/server/resumes/pages/way-signs'
import { waysToRead } from '@/platform/server/resumes/pages/ways'
import type { TextLine } from '@/platform/server/resumes/text-line'
import type { Candidate } from './boosted-trees'
import { seeded } from './dice'
import { makePage } from './make-page'

const PAGES = 1300

const pairsIn = (lines: TextLine[]) =>
  new Set(lines.map(({ text }, at) => `${text}\n${lines[at + 1]?.text ?? ''}`))

/** How much of what follows on what is the same in both readings. */
function likeness(lines: TextLine[], others: TextLine[]): number {
  const [own, known] = [pairsIn(lines), pairsIn(others)]
  const shared = [...known].filter((pair) => own.has(pair)).length
  return shared / Math.max(own.size, known.size, 1)
}

/** Every way of reading a made page, and whether it comes as close to the truth as any. */
function candidatesFor(seed: number): Candidate[] {
  const page = makePage(seeded(seed))
  const pieces = [piecesOfPage(page)]
  const truth = linesInWay(pieces, page.way, page.width)
  const ways = waysToRead(pieces).map((way) => {
    const lines = linesInWay(pieces, way, page.width)
    return { way, lines, likeness: likeness(lines, truth) }
  })
  const best = Math.max(...ways.map((one) => one.likeness))
  return ways.map(({ way, lines, likeness: own }) => ({
    right: best > 0.8 && own > best - 0.04,
    signs: signsOfWay(pieces, way, nameLines(lines), surenessOf(lines)),
  }))
}

const isTelling = (ways: Candidate[]) =>
  ways.some(({ right }) => right) && ways.some(({ right }) => !right)

/** Needs the weights of lines: a way is good when its lines make sense. */
export const readInAllWays = (lesson: number): Candidate[][] =>
  Array.from({ length: PAGES }, (_, at) => candidatesFor(lesson * 1_000_000 + at)).filter(isTelling)
