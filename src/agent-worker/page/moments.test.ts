import { expect, test } from 'vitest'
import {
  findTime,
  nativeValue,
  readMoment,
  rewrite,
  saysOnlyTime,
  splitRange,
  tellsRange,
  typedAs,
} from './moments'

test.each([
  ['2026-07 2026-09', true],
  ['2026-07 2027-09', false],
  ['2026-07', false],
  ['2026年7月 至 2026年9月', true],
])('two fields that show %s tell of July to September: %s', (shown, isTold) => {
  const [start, end] = ['2026.07', '2026.09'].map((text) => readMoment(text)!)
  expect(tellsRange(shown, start!, end!)).toBe(isTold)
})

test.each([
  ['9:00-11:30', ['9:00', '11:30']],
  ['2027-01-05', undefined],
])('%s parts into %s', (text, parts) => {
  expect(splitRange(text)).toEqual(parts)
})

test.each([
  ['2027年7月1日（可提前）', true],
  ['2023.09-至今', true],
  ['2020.09-2023.06 南昌市第二中学 学生', false],
])('%s says nothing but a time: %s', (text, isOnly) => {
  expect(saysOnlyTime(text)).toBe(isOnly)
})

test.each([
  ['2027年7月', ['2027年第二季度', '2027年第三季度', '2026年第三季度'], '2027年第三季度'],
  ['2027-Q2', ['2027年上半年', '2027年下半年'], '2027年上半年'],
  ['2027年上半年', ['2027年第一季度', '2027年第二季度'], undefined],
  ['2027年6月30日', ['2026年6月', '2027年6月', '2027年7月'], '2027年6月'],
])('%s is offered as one of %s', (wanted, offered, found) => {
  expect(findTime(offered, wanted)).toBe(found)
})

test.each([
  ['time', '下午2点半', '14:30'],
  ['time', '9时', '09:00'],
  ['week', '2027-01-02', '2026-W53'],
  ['week', '2027-07-05', '2027-W27'],
])('a field of the kind %s takes %s as %s', (type, said, value) => {
  expect(nativeValue(type, readMoment(said)!)).toBe(value)
})

test.each([
  ['格式：200001', '200409'],
  ['如 20000101', '20040918'],
  ['2020.09', '2004.09'],
  ['', '2004-09-18'],
])('a day is written like the example %j: %s', (example, written) => {
  expect(typedAs({ year: 2004, month: 9, day: 18 }, example)).toBe(written)
})

test.each([
  ['2027年2月', '如 202702', '202702'],
  ['2月以后都行', '如 202702', '2月以后都行'],
  ['2027年2月', '如实填写', '2027年2月'],
])('%s becomes what %s asks for: %s', (said, example, written) => {
  expect(rewrite(said, example)).toBe(written)
})
