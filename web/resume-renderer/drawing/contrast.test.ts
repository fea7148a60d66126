import { expect, it } from 'vitest'
import { inkOn, readableOn } from './contrast'

it.each([
  ['#2563eb', '#ffffff'],
  ['#ffe08a', '#222222'],
  ['#f59e0b', '#222222'],
])('writes on a ground of %s in %s', (ground, ink) => {
  expect(inkOn(ground, '#ffffff', '#222222')).toBe(ink)
})

it('writes in black or white where none of the colours can be read', () => {
  expect(inkOn('#ffe08a', '#ffffff', '#eeeeee')).toBe('#000000')
  expect(inkOn('#102030', '#222222', '#333333')).toBe('#ffffff')
})

it.each([
  ['#ffffff', '#2563eb', '#2563eb'],
  ['#ffffff', '#ffe08a', '#807045'],
  ['#1a1a1a', '#102030', '#7c848d'],
])('prints headings on %s paper in %s as %s', (paper, color, printed) => {
  expect(readableOn(paper, color)).toBe(printed)
})
