import { createDice, type Random } from './dice'
import { createHeadings } from './made-headings'
import { putGreeting, putLetter } from './made-letter'
import type { Column, MadeLine } from './made-line'
import { putPageMarks } from './made-page-marks'
import { createPerson } from './made-person'
import { createSections, EXPERIENCE, type Section } from './made-sections'
import { createMaker, type Maker } from './maker'
import type { Columns } from './sheet'

/** How many résumés have each section. */
const SHARES: Record<Section, number> = {
  edu: 0.98,
  work: 0.88,
  project: 0.6,
  campus: 0.5,
  honor: 0.65,
  skill: 0.75,
  cert: 0.45,
  eval: 0.65,
  hobby: 0.15,
  paper: 0.15,
  family: 0.06,
  other: 0.08,
}

function orderOf({ dice: { chance, shuffle } }: Maker): Section[] {
  const present = (Object.keys(SHARES) as Section[]).filter((one) => chance(SHARES[one]))
  return chance(0.75) ? present : shuffle(present)
}

/** The narrow column tells of the person and of skills, the wide one of experience. */
function partColumns({ dice: { chance } }: Maker, order: Section[], { left, right }: Columns) {
  const narrow: Column = left < right ? 'left' : 'right'
  const wide: Column = narrow === 'left' ? 'right' : 'left'
  const sides = new Map(
    order.map((section) => {
      const isUsual = chance(EXPERIENCE.includes(section) ? 0.88 : 0.75)
      return [section, isUsual === EXPERIENCE.includes(section) ? wide : narrow]
    }),
  )
  const of = (side: Column) => order.filter((section) => sides.get(section) === side)
  return { order: [...of('left'), ...of('right')], sides, narrow }
}

/** A résumé of which every line and every word is known: what the reader learns from. */
export function makeResume(random: Random, columns?: Columns): MadeLine[] {
  const maker = createMaker(createDice(random), columns)
  const { dice, sheet } = maker
  const { chance, int } = dice
  const headings = createHeadings(maker)
  const person = createPerson(maker, headings)
  const isParted = columns !== undefined && columns.left > 0 && columns.right > 0
  const parted = isParted ? partColumns(maker, orderOf(maker), columns) : null
  const order = parted?.order ?? orderOf(maker)
  const sections = createSections(maker, headings, !isParted)

  const firstRight = order.findIndex((section) => parted?.sides.get(section) === 'right')
  const isAtRight = parted?.narrow === 'right' && firstRight > 0 && chance(0.5)
  const isLate = !isParted && chance(0.1)
  /** Before which section the person stands. */
  const place = isAtRight ? firstRight : isLate ? int(1, order.length) : 0
  const isNameFirst = place > 0 && chance(0.5)
  const letter = isParted || chance(0.9) ? '' : dice.pick(['before', 'behind', 'behind'])
  const isChat = maker.medium === 'text' && !maker.isEnglish && !letter && chance(0.2)
  if (letter === 'before') putLetter(maker)
  if (isChat && chance(0.8)) putGreeting(maker, false)
  if (parted?.narrow === 'left' && chance(0.5)) sheet.moveTo('left')
  if (isNameFirst) person.putName()
  else if (place === 0 && chance(0.2)) {
    person.putName()
    headings.put('person')
  }
  const putPerson = () => {
    if (isNameFirst) headings.put('person')
    person.putAll(letter === 'before')
  }
  const isTimeline = !isParted && chance(columns?.isTimeline ? 0.8 : 0.06)
  for (const [at, section] of order.entries()) {
    if (parted && at > 0) sheet.moveTo(parted.sides.get(section)!)
    if (at === place) putPerson()
    if (parted) sheet.moveTo(parted.sides.get(section)!)
    if (isTimeline && at === place) sections.putInTime(order)
    sections.put(section)
  }
  if (place >= order.length) putPerson()
  person.putLast()
  if (letter === 'behind') putLetter(maker)
  if (isChat && chance(0.6)) putGreeting(maker, true)
  putPageMarks(maker)
  return sheet.lines
}
