import { createDates, type Dates } from './dates'
import type { Dice } from './dice'
import { createEntries, type Entries } from './entries'
import { createNames, type Names } from './names'
import { createPoints } from './points'
import { type Columns, createSheet, type Medium, type Sheet } from './sheet'
import { createTranslator, type Translator } from './translations'

/** One person with their habits, and the sheet they write on. */
export interface Maker {
  dice: Dice
  isEnglish: boolean
  medium: Medium
  sheet: Sheet
  dates: Dates
  names: Names
  translator: Translator
  entries: Entries
  /** What somebody did, in a sentence. */
  point: () => string
  /** Whose résumé it is. */
  name: string
}

export function createMaker(dice: Dice, columns?: Columns): Maker {
  const isEnglish = dice.chance(0.22)
  const medium = columns ? 'pdf' : dice.pick(['docx', 'docx', 'text'] as const)
  const sheet = createSheet(dice, medium, columns)
  const dates = createDates(dice, isEnglish)
  const names = createNames(dice, isEnglish)
  const translator = createTranslator(dice, names, isEnglish)
  const parts = { dice, isEnglish, sheet, dates, names, translator }
  return {
    ...parts,
    medium,
    entries: createEntries(parts),
    point: createPoints(dice, isEnglish),
    name: names.person(),
  }
}
