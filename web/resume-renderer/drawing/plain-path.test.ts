import { expect, it } from 'vitest'
import { plainPath } from './plain-path'

it.each([
  ['m1.5.5.25-.5h2z', 'm1.5 0.5l0.25 -0.5h2z'],
  ['M0,0c0,26-11,32-20,32s-20-6-20-32', 'M0 0c0 26 -11 32 -20 32C-29 32 -40 26 -40 0'],
  ['M10,10S20,10,20,20', 'M10 10C10 10 20 10 20 20'],
])('writes the path %s as %s', (path, plain) => {
  expect(plainPath(path)).toBe(plain)
})
