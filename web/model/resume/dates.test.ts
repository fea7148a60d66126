import { expect, it } from 'vitest'
import { presentLabel } from './present-words'
import { formatPeriod } from './print-dates'
import { inferDateFormat, parseResumeDateRange } from './read-dates'

const nothing = { start: null, end: null, present: false }

it.each([
  ['Mar 2020 - Present', { start: '2020-03', end: null, present: true }],
  ['2019 to date', { start: '2019', end: null, present: true }],
  ['2019 – Present.', { start: '2019', end: null, present: true }],
  ['2020-03-2021-05', { start: '2020-03', end: '2021-05', present: false }],
  ['2018-09 ~ 至今', { start: '2018-09', end: null, present: true }],
  ['03/15/2022', { start: '2022-03', end: null, present: false, raw: '03/15/2022' }],
  ['15/03/2022', { start: '2022-03', end: null, present: false, raw: '15/03/2022' }],
  [
    ' Summer 2016 - Fall 2017',
    { start: '2016-06', end: '2017-09', present: false, raw: 'Summer 2016 - Fall 2017' },
  ],
  ['2024.03-2024.06', { start: '2024-03', end: '2024-06', present: false }],
  ['2024.6-至今', { start: '2024-06', end: null, present: true }],
  ['2024年3月-6月', { start: '2024-03', end: '2024-06', present: false }],
  ['2024.11-2', { ...nothing, raw: '2024.11-2' }],
  ['2020年9月至今', { start: '2020-09', end: null, present: true }],
  ['2020 年 9 月 —— 2021/6', { start: '2020-09', end: '2021-06', present: false }],
  ['2020年9月到2024年', { start: '2020-09', end: '2024', present: false }],
  [
    '2024.6.15-2024.9.1',
    { start: '2024-06', end: '2024-09', present: false, raw: '2024.6.15-2024.9.1' },
  ],
  ['2024.13-2025.1', { ...nothing, raw: '2024.13-2025.1' }],
  ['Present', { ...nothing, raw: 'Present' }],
  ['1899 - 1902', { ...nothing, raw: '1899 - 1902' }],
  ['  ', nothing],
])('reads the span "%s"', (typed, dates) => {
  expect(parseResumeDateRange(typed, 'en-US', 'range')).toEqual(dates)
})

it.each([
  ['2021', { ...nothing, start: '2021' }],
  ['Jan 15, 2021', { ...nothing, start: '2021-01', raw: 'Jan 15, 2021' }],
  ['Sept. 2021', { ...nothing, start: '2021-09' }],
  ['2020 - 2021', { ...nothing, raw: '2020 - 2021' }],
])('reads the single date "%s"', (typed, dates) => {
  expect(parseResumeDateRange(typed, 'en-US', 'single')).toEqual(dates)
})

it('reads month names and the printed word for "present" in the language of the résumé', () => {
  const french = parseResumeDateRange('janv. 2019 – Aujourd’hui', 'fr-FR', 'range')
  expect(french).toEqual({ start: '2019-01', end: null, present: true })
  expect(parseResumeDateRange('मार्च 2022', 'hi-IN', 'single').start).toBe('2022-03')
})

it('takes the style in which most dates were typed', () => {
  const texts = ['Mar 2020 – Jun 2021', '2019-01 – 2019-05', 'March 2018']
  expect(inferDateFormat(texts, 'en-US')).toBe('short')
  expect(inferDateFormat(['May 2019 – 2020', '03/2018'], 'en-US')).toBe('numeric')
  expect(inferDateFormat([], 'en-US')).toBe('short')
})

it.each([
  ['short', 'en-US', 'Mar 2022 – Jan 2023'],
  ['long', 'en-US', 'March 2022 – January 2023'],
  ['numeric', 'en-US', '03/2022 – 01/2023'],
  ['iso', 'en-US', '2022-03 – 2023-01'],
  ['short', 'zh-CN', '2022年3月 – 2023年1月'],
  ['short', 'no tag', 'Mar 2022 – Jan 2023'],
] as const)('prints a span in the style %s of %s', (format, locale, printed) => {
  const dates = { start: '2022-03', end: '2023-01', present: false }
  expect(formatPeriod(dates, locale, format)).toBe(printed)
})

it.each([
  ['zh-CN', '至今'],
  ['fr-FR', 'Aujourd’hui'],
  ['de-AT', 'Heute'],
  ['zu-ZA', 'Manje'],
  ['xx-YY', 'Present'],
  ['', 'Present'],
  ['constructor', 'Present'],
])('says "until now" in %s', (locale, word) => {
  expect(presentLabel(locale)).toBe(word)
})
