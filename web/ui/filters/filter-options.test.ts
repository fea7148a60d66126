import { expect, test } from 'vitest'
import { filterEntries, matchEntries, toggleEntry } from './filter-options'

const cities = ['北京', '上海', '深圳'].map((label) => ({ value: label, label }))

test('a chosen value that is no longer offered stays until it is taken back', () => {
  const chosen = ['上海', '拉萨']
  const entries = filterEntries(cities, chosen)
  expect(entries.map(({ label }) => label)).toEqual(['北京', '上海', '深圳', '拉萨'])

  const without = toggleEntry(entries, chosen, '拉萨')
  expect(without).toEqual(['上海'])
  expect(filterEntries(cities, without)).toHaveLength(3)
})

test('the answer follows the order of the entries, not of the clicks', () => {
  expect(toggleEntry(cities, ['深圳'], '北京')).toEqual(['北京', '深圳'])
})

test('a long list names what it leaves out', () => {
  const many = Array.from({ length: 130 }, (_, n) => ({ value: `${n}`, label: `行业 ${n}` }))
  expect(matchEntries(many, '')).toMatchObject({ listed: { length: 100 }, further: 30 })
  expect(matchEntries(many, ' 行业 77 ').listed.map(({ value }) => value)).toEqual(['77'])
})
