import { headingOf } from '@/platform/server/resumes/headings'
import { isAward } from '@/platform/server/resumes/lists'
import { hasSurname, isName } from '@/platform/server/resumes/names'
import { findDate, findPeriod } from '@/platform/server/resumes/period'
import { findLabel } from '@/platform/server/resumes/person'
import { isPlace } from '@/platform/server/resumes/places'
import { isCertificate, isTest } from '@/platform/server/resumes/tests-taken'
import { PICTURE, type TextLine } from '@/platform/server/resumes/text-line'
import {
  isDepartment,
  isLevel,
  isOrganisation,
  isPost,
  isSchool,
} from '@/platform/server/resumes/titles'

/** How many of the limits a value reaches. */
export const step = (value: number, ...limits: number[]) =>
  limits.filter((limit) => value >= limit).length

const cellsOf = (text: string) =>
  text
    .split(/[\t|｜]|\s[-–—·/]\s/)
    .map((cell) => cell.trim())
    .filter(Boolean)

const latinWords = (text: string) =>
  Array.from(text.toLowerCase().matchAll(/[a-z][a-z+#.]*/g), ([word]) => word).slice(0, 12)

/** Characters that follow each other: the words of a language that parts none. */
function pairsIn(text: string): string[] {
  const pairs = new Set<string>()
  for (const [run] of text.matchAll(/\p{Script=Han}+/gu)) {
    for (let at = 0; at + 1 < run.length && pairs.size < 50; at++) pairs.add(run.slice(at, at + 2))
  }
  return [...pairs]
}

/** What a short text says, in pairs of characters and in words. */
export const wordsIn = (text: string) => [...pairsIn(text), ...latinWords(text)]

/** "技能：Python" begins with a label. */
const labelOf = (text: string) => /^([^:：\t]{1,12})[:：]/.exec(text)?.[1]
const countLetters = (text: string) => text.replace(/\s/g, '').length
const isShort = (text: string) => countLetters(text) <= 14

/** Names of the tests that a line passes. */
const passed = (tests: Record<string, boolean>): string[] =>
  Object.keys(tests).filter((name) => tests[name])

/** A page is read in many ways, most of which share most of their lines. */
const MOST_REMEMBERED = 5_000
export function remembered<T>(tell: (line: TextLine) => T): (line: TextLine) => T {
  const told = new Map<string, T>()
  return (line) => {
    const key = `${line.isItem} ${line.text}`
    if (told.size > MOST_REMEMBERED) told.clear()
    if (!told.has(key)) told.set(key, tell(line))
    return told.get(key)!
  }
}

/** What a line's neighbours learn of it. */
export const briefSigns = remembered(({ text, isItem }): string[] => {
  const period = findPeriod(text)
  const date = period ? null : findDate(text)
  return [
    ...(period ? [period.rest === '' ? 'period-alone' : 'period'] : []),
    ...(date ? [date.rest === '' ? 'date-alone' : 'date'] : []),
    ...(isItem ? ['item'] : []),
    `length${step(countLetters(text), 6, 14, 25, 45)}`,
  ]
})

/** What the cells of a line could be, as lists of words know it. */
function knownCells(cells: string[]): string[] {
  const isAny = (is: (cell: string) => boolean) =>
    cells.some((cell) => cell.length < 40 && is(cell))
  return passed({
    school: isAny(isSchool),
    level: isAny(isLevel),
    organisation: isAny(isOrganisation),
    post: isAny(isPost),
    department: isAny(isDepartment),
    place: isAny(isPlace),
    award: isAny(isAward),
    certificate: isAny(isCertificate),
  })
}

/** What the letters of a line look like. */
function formSigns(text: string, cells: string[]): string[] {
  const isDated = findDate(text) !== null
  const isPeriod = findPeriod(text) !== null
  const first = text.split('\t')[0]!
  const label = labelOf(text)
  return [
    ...passed({
      'period-first': isPeriod && /^\D{0,2}(19|20|[0-3]\d[./])/.test(text),
      'date-first': !isPeriod && isDated && /^\D{0,2}(19|20)/.test(text),
      test: isTest(text),
      phone: /1[3-9]\d[ -]?\d{4}[ -]?\d{4}/.test(text),
      mail: /@[\w-]+\./.test(text),
      name: isShort(text) && isName(first) && hasSurname(first),
      label: Boolean(label),
      ends: /[。；;.]$/.test(text),
      sentence: /[，。；]/.test(text),
      list: (text.match(/、/g)?.length ?? 0) > 1,
      latin: !/\p{Script=Han}/u.test(text),
      digits: /\d/.test(text),
      marked: /^[^\p{L}\d《“「（(]/u.test(text),
      numbered: /^[（(]?[一二三四五六七八九十]+[)）、.．]/.test(text),
      quoted: /^[《“「]/.test(text),
      picture: text === PICTURE,
      'could-head':
        isShort(text) && !isPeriod && !isDated && !/[，。；:：\d@]./.test(text) && cells.length < 2,
    }),
    ...(label ? [`label-${label.length}`] : []),
  ]
}

/** Whether lists of headings and labels know how a line begins. */
function headingSigns(text: string): string[] {
  const label = labelOf(text)
  const first = text.split('\t')[0]!
  const heading = headingOf(text)
  const asked = findLabel(label ?? first)
  const inline = headingOf(label ?? (text.includes('\t') ? first : ''))
  return [
    ...(heading ? [`kh-${heading}`, 'kheading'] : []),
    ...(asked ? [`kl-${asked}`, 'klabel'] : []),
    ...(inline ? [`ki-${inline}`, 'kinline'] : []),
  ]
}

/** The words themselves, whatever blanks part their letters. */
function wordSigns(text: string, cells: string[]): string[] {
  const label = labelOf(text)
  const han = text.replace(/[^\p{Script=Han}]/gu, '')
  const pairs = pairsIn(text.replace(/(?<=\p{Script=Han}) (?=\p{Script=Han})/gu, ''))
  const ends = cells.slice(0, 5).filter((cell) => cell.length < 30)
  return [
    ...pairs.map((pair) => `n${pair}`),
    ...(isShort(text) ? pairs.map((pair) => `n${pair}!`) : []),
    ...latinWords(text).map((word) => `n${word}${isShort(text) ? '!' : ''}`),
    ...ends.flatMap((cell) => [`n${cell.slice(-1)}$`, `n${cell.slice(-2)}$`]),
    ...(label ? [`n${label.slice(-2)}:`, `n${label}:`] : []),
    ...(han ? [`n^${han.slice(0, 2)}`] : []),
    ...(isShort(text) && han ? [`n=${han}`] : []),
  ]
}

/** Whatever in the words of a line may tell what it is. */
export const signsOfWords = remembered((line): string[] => {
  const cells = cellsOf(line.text)
  const form = [
    ...briefSigns(line),
    `cells${step(cells.length, 2, 3, 4, 6)}`,
    ...knownCells(cells),
    ...formSigns(line.text, cells),
  ]
  return [
    ...form.map((sign) => `s${sign}`),
    ...headingSigns(line.text),
    ...wordSigns(line.text, cells),
  ]
})
