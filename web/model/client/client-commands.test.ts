import { expect, test } from 'vitest'
import { clientCommandNames, keysOf } from './client-commands'
import { shortcutText } from './client-settings'
import { SECTIONS } from './sections'

test('each key stands for one thing', () => {
  const sections = Object.keys(SECTIONS).map((_, at) => shortcutText('Linux', String(at + 1)))
  const keys = [...clientCommandNames.map((name) => keysOf(name, 'Linux')), ...sections]
  expect(new Set(keys).size).toBe(keys.length)
})
