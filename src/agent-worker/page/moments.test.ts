import { expect, test } from 'vitest'
import { readMoment, saysOnlyTime, splitRange, tellsRange } from './moments'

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
