import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import { createDice, type Random } from './dice'
import { type Bullet, putAbilities } from './made-abilities'
import { putActivities, putJobs, putProjects } from './made-experience'
import { createHeadings, type Headings } from './made-headings'
import { putHonors } from './made-honors'
import { putLetter } from './made-letter'
import type { Column, MadeLine } from './made-line'
import { putEvaluation, putFamily, putHobbies, putOthers } from './made-lists'
import { putPapers } from './made-papers'
import { createPerson } from './made-person'
import { putSchools } from './made-schools'
import { createMaker, type Maker } from './maker'
import type { Columns } from './sheet'
import { mixedHeadings } from './words/headings'
import { words } from './words/lists'

type Section = Exclude<Topic, 'person' | 'wish' | 'letter'>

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
const EXPERIENCE: Topic[] = ['edu', 'work', 'project', 'campus']
/** Their headings may stand on the line of their first words. */
const BRIEF: Topic[] = ['honor', 'skill', 'cert', 'hobby', 'eval', 'edu']

function createContents(maker: Maker): Record<Section, () => void> {
  const mark = maker.dice.pick(['', '', '• ', '- ', '1'])
  const bullet: Bullet = (at) => (mark === '1' ? `${at + 1}. ` : mark)
  return {
    edu: () => putSchools(maker),
    work: () => putJobs(maker),
    project: () => putProjects(maker),
    campus: () => putActivities(maker),
    honor: () => putHonors(maker, bullet),
    skill: () => putAbilities(maker, 'skill', bullet),
    cert: () => putAbilities(maker, 'cert', bullet),
    eval: () => putEvaluation(maker, bullet),
    hobby: () => putHobbies(maker),
    paper: () => putPapers(maker, mark !== ''),
    family: () => putFamily(maker),
    other: () => putOthers(maker),
  }
}

/** Writes sections one after another, under headings or beside them. */
function createSections(maker: Maker, headings: Headings, canMix: boolean) {
  const { dice, isEnglish, sheet } = maker
  const { chance, pick } = dice
  const contents = createContents(maker)
  const areBeside = chance(0.08)
  const done = new Set<Section>()

  /** Puts a heading before the first words of what has been written. */
  function label(from: number, text: string, marks: [string, string]) {
    const first = sheet.lines[from]
    if (!first) return
    first.line = {
      ...first.line,
      text: marks[0] + text + marks[1] + first.line.text,
      isItem: false,
    }
    first.role = 'x'
  }

  function putBeside(section: Section) {
    const from = sheet.lines.length
    contents[section]()
    const marks: [string, string][] = [
      ['', '\t'],
      ['', '：'],
      ['', ' '],
      ['【', '】'],
    ]
    if (!headings.areMissing) {
      label(from, headings.nameOf(section), section === 'edu' ? ['', '\t'] : pick(marks))
    }
  }

  /** "荣誉证书" heads both, and each may begin with a label of its own. */
  function putMixed(heading: string, parts: Section[]) {
    const areLabelled = chance(0.5) && !parts.includes('project')
    headings.put(parts[0]!, heading)
    for (const part of parts) {
      done.add(part)
      const from = sheet.lines.length
      contents[part]()
      if (areLabelled) label(from, pick(PART_LABELS[part] ?? ['其他']), ['', '：'])
    }
  }

  return (section: Section) => {
    if (done.has(section)) return
    const isMixed = canMix && !isEnglish && headings.arePlain && chance(0.15)
    const mixed = mixedHeadings.find(([, parts]) => parts.includes(section) && chance(0.5))
    if (isMixed && mixed) {
      putMixed(mixed[0], mixed[1] as Section[])
      return
    }
    done.add(section)
    if (areBeside && BRIEF.includes(section) && chance(0.6)) {
      putBeside(section)
      return
    }
    headings.put(section)
    contents[section]()
  }
}

const PART_LABELS: Partial<Record<Section, string[]>> = {
  honor: words('奖励 荣誉 获奖 奖项'),
  cert: words('证书 资格 考试'),
  skill: words('技能 语言 软件 计算机'),
  hobby: words('兴趣 爱好'),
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
  const putSection = createSections(maker, headings, !isParted)

  const firstRight = order.findIndex((section) => parted?.sides.get(section) === 'right')
  const isAtRight = parted?.narrow === 'right' && firstRight > 0 && chance(0.5)
  const isLate = !isParted && chance(0.1)
  /** Before which section the person stands. */
  const place = isAtRight ? firstRight : isLate ? int(1, order.length) : 0
  const isNameFirst = place > 0 && chance(0.5)
  const letter = isParted || chance(0.9) ? '' : dice.pick(['before', 'behind', 'behind'])
  if (letter === 'before') putLetter(maker)
  if (parted?.narrow === 'left' && chance(0.5)) sheet.moveTo('left')
  if (isNameFirst) person.putName()
  else if (place === 0 && chance(0.2)) {
    person.putName()
    headings.put('person')
  }
  const putPerson = () => {
    if (isNameFirst) headings.put('person')
    person.putAll()
  }
  for (const [at, section] of order.entries()) {
    if (parted && at > 0) sheet.moveTo(parted.sides.get(section)!)
    if (at === place) putPerson()
    if (parted) sheet.moveTo(parted.sides.get(section)!)
    putSection(section)
  }
  if (place >= order.length) putPerson()
  if (letter === 'behind') putLetter(maker)
  return sheet.lines
}
