import { expect, it } from 'vitest'
import { joinPeriods } from './join-periods'

const text = (said: string, x: number) => ({ text: said, x, y: 100, width: 40, size: 10 })

it.each([
  ['2024.09-', '-2027.06', '2024.09 - 2027.06'],
  ['2025.03-2', '-2026.08 甲公司', '2025.03 - 2026.08 甲公司'],
  ['2025年12月', '一2026年1月', '2025年12月 - 2026年1月'],
])('joins "%s" and "%s"', (start, end, period) => {
  expect(joinPeriods([text(end, 48), text(start, 0)])).toMatchObject([{ text: period, width: 88 }])
})

it('leaves dates of two columns apart', () => {
  const apart = [text('2024.09 - 2025.03', 0), text('2027.06', 48), text('2024.01', 110)]
  expect(joinPeriods(apart)).toEqual(apart)
})
