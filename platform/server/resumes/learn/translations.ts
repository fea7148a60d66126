import type { Dice } from './dice'
import type { Cell } from './made-line'
import type { Names } from './names'
import { englishParts } from './words/english'

/** Some write everything twice: "商务英语 Business English". */
export function createTranslator({ chance, pick }: Dice, { english }: Names, isEnglish: boolean) {
  const isTwice = !isEnglish && chance(0.1)
  const isBelow = isTwice && chance(0.5)
  const gap = pick([' ', ' ', ' / ', '（', ' | ', ' · '])
  const inEnglish: Record<string, () => string> = {
    school: english.school,
    org: english.employer,
    post: english.post,
    wish: english.post,
    major: () => pick(englishParts.majors),
    level: () => pick(['Bachelor', 'Master', 'BA', 'MSc', 'B.Eng.', 'Diploma']),
    name: english.project,
    role: () => pick(englishParts.projectRoles),
  }
  return {
    isTwice,
    /** The same titles in English, for a line below. */
    below(cells: Cell[]): Cell[] {
      const told = cells.flatMap(({ name }) => inEnglish[name]?.() ?? [])
      return isBelow ? told.map((text) => ({ name: 'twin', text })) : []
    },
    twice(cell: Cell): Cell {
      const other = inEnglish[cell.name]
      const isPlain = !cell.remark && /\p{Script=Han}/u.test(cell.text)
      if (!isTwice || isBelow || !other || !isPlain || chance(0.25)) return cell
      return { ...cell, remark: gap + other() + (gap === '（' ? '）' : '') }
    },
  }
}

export type Translator = ReturnType<typeof createTranslator>
