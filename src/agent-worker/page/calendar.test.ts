import { expect, test } from 'vitest'
import { nextMove, panelsFor, readPanels, type Move, type Panel } from './calendar'
import { findDials, findHalf } from './dials'
import { readMoment, tellsRange, tellsSame, typedAs, type Moment } from './moments'
import type { Place } from './places'

/** A picker as it looks; in brackets stand fields, with what they offer behind a colon. */
function draw(picture: string): Place[] {
  return picture.split('\n').flatMap((line, row) =>
    [...line.matchAll(/\[[^\]]*\]|\S+/g)].map(({ 0: word, index }) => {
      const [, own, offered = ''] = /^\[([^:\]]*):?([^\]]*)\]$/.exec(word) ?? []
      const text = own ?? word
      const place = { x: index * 10, y: row * 30, width: word.length * 10, height: 20 }
      const choices = offered.split(' ').filter(Boolean)
      const role = own === undefined ? 'clickable' : 'spinbutton'
      const rest = {
        isOff: false,
        isCovered: false,
        isAside: false,
        line: text,
        isField: own !== undefined,
      }
      return { ref: `${row} ${index}`, role, text, choices, ...place, ...rest }
    }),
  )
}

const DAYS = `
 1  2  3  4  5  6  7
 8  9 10 11 12 13 14
15 16 17 18 19 20 21
22 23 24 25 26 27 28
29 30 31  1  2  3  4`
const MONTHS = '一月 二月 三月 四月 五月 六月 七月 八月 九月 十月 十一月 十二月'

function say(move: Move) {
  if (!move) return move
  if ('set' in move) return `${move.set.text} → ${move.number}`
  return 'turn' in move ? `${move.turn.text} at ${move.turn.ref}` : `choose ${move.choose.text}`
}

test.each<[string, string, Moment, string]>([
  [
    'the year and the month have arrows each',
    `< 1月 >  < 2027年 >${DAYS}`,
    { year: 2025, month: 3 },
    '< at 0 8',
  ],
  ['the year is right', `< 1月 >  < 2027年 >${DAYS}`, { year: 2027, month: 3 }, '> at 0 5'],
  ['arrows stand around both', `« ‹ 2027年 1月 › »${DAYS}`, { year: 2027, month: 3 }, '› at 0 13'],
  [
    'native lists',
    `‹ [一月:${MONTHS}] [2027] ›${DAYS}`,
    { year: 2004, month: 9, day: 18 },
    '2027 → 2004',
  ],
  [
    'native lists, the year chosen',
    `‹ [一月:${MONTHS}] [2004] ›${DAYS}`,
    { year: 2004, month: 9, day: 18 },
    '一月 → 9',
  ],
  ['the day is there', `‹ 2004年9月 ›${DAYS}`, { year: 2004, month: 9, day: 18 }, 'choose 18'],
  [
    'the chosen day stands above, and the month is told shortly',
    `2027-03-06 ×\n‹ 十二 26年 ›${DAYS}`,
    { year: 2027, month: 1 },
    '› at 1 9',
  ],
  [
    'months without a word',
    '‹ 2027 ›\n1  2  3  4\n5  6  7  8\n9  10 11 12',
    { year: 2027, month: 6 },
    'choose 6',
  ],
  [
    'years below their first and last',
    '‹ 2020 - 2029 ›\n2019 2020 2021 2022\n2023 2024 2025 2026\n2027 2028 2029 2030',
    { year: 2004 },
    '‹ at 0 0',
  ],
])('the next move where %s', (_, picture, moment, move) => {
  expect(say(nextMove(readPanels(draw(picture)), moment))).toBe(move)
})

test('calendars that turn each by itself are for one end each', () => {
  const months = (first: string, second: string) =>
    readPanels(draw(`‹ ${first} ›${DAYS}\n‹ ${second} ›${DAYS}`))
  const shown = (panels: Panel[]) => panels.map(({ month }) => month)
  const [linked, apart] = [months('2026年7月', '2026年8月'), months('2026年7月', '2027年2月')]
  expect(shown(panelsFor('end', linked))).toEqual([7, 8])
  expect(shown(panelsFor('end', linked, true))).toEqual([8])
  expect(shown(panelsFor('start', apart))).toEqual([7])
})

const wheel = Array.from({ length: 31 }, (_, at) =>
  [`${2000 + at}年`, `${10 + (at % 3)}月`, `${at + 1}日`.padStart(3)].join('  '),
)

test.each<[string, string, Moment, number[]]>([
  ['fields', '[--] : [--]', { hour: 14, minute: 30 }, [14, 30]],
  ['half a day', '[12] : [00]  AM', { hour: 14, minute: 30 }, [2, 30]],
  ['arrows', '▲  ▲\n09 30\n▼  ▼', { hour: 14, minute: 0 }, [14, 0]],
  ['wheels', wheel.join('\n'), { year: 2004, month: 11, day: 1 }, [2004, 11, 1]],
  ['wheels with seconds', '09 29 58\n10 30 59\n11 31 00', { hour: 10, minute: 30 }, [10, 30, 0]],
  [
    'wheels that begin with the month',
    'March  16  2026\nApril  17  2027',
    { year: 2027, month: 4, day: 17 },
    [4, 17, 2027],
  ],
  [
    'wheels in an order of their own',
    '一月 8日 09点\n二月 9日 10点',
    { year: 2027, month: 2, day: 9, hour: 10 },
    [2, 9, 10],
  ],
])('a picker of numbers in %s', (_, picture, moment, numbers) => {
  const places = draw(picture)
  expect(readPanels(places)).toEqual([])
  expect(findDials(places, moment).map(({ number }) => number)).toEqual(numbers)
  expect(findHalf(places, moment)?.text).toBe(picture.includes('AM') ? 'AM' : undefined)
})

test.each([
  ['mm/dd/yyyy', '09/18/2004'],
  ['请输入 YYYY年MM月DD日', '2004年09月18日'],
  ['yyyy-MM', '2004-09'],
  ['2020/01/31', '2004/09/18'],
  ['出生日期', '2004-09-18'],
])('a day typed where the field shows %s', (example, text) => {
  expect(typedAs({ year: 2004, month: 9, day: 18 }, example)).toBe(text)
})

test.each([
  ['2027-05-05', '2027年5月5日', true],
  ['2027-05-05', '2027-05-17', false],
  ['2027-03-09', '2027-09-03', false],
  ['2027-03-09', '03/09/2027', true],
  ['2027-03-09 14:30', '2027-03-09 02:30 PM', true],
  ['2027-03-09 14:30', '2027-03-09 02:30 AM', false],
  ['09:09', '09:00', false],
  ['3月10日 周三 14:00', '3月8日 周一 14:00', false],
])('whether %s is what a field shows as %s', (wanted, shown, isSame) => {
  expect(tellsSame(shown, readMoment(wanted)!)).toBe(isSame)
})

test('a start and an end are compared one by one', () => {
  const [start, end] = [readMoment('2025-07-12')!, readMoment('2025-09-01')!]
  expect(tellsRange('2025-07-12 ~ 2025-09-01', start, end)).toBe(true)
  expect(tellsRange('2025-07-01 ~ 2025-09-12', start, end)).toBe(false)
})
