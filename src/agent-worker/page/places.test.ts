import { expect, test } from 'vitest'
import { findOption, findSuggestions, levelsOf, type Place } from './places'

const list = (offered: string) =>
  offered.split(' ').map((text) => ({ text, line: text, role: 'option' }) as Place)

test.each([
  ['浙江大学', '浙江大学城市学院 浙江工业大学', undefined],
  ['浙江大学', '浙江大学（紫金港校区） 浙江大学城市学院', '浙江大学（紫金港校区）'],
  ['1个月内', '11个月内 随时', undefined],
])('%s of %s is %s, by choosing and by typing', (wanted, offered, meant) => {
  expect(findOption(list(offered), wanted)?.text).toBe(meant)
  expect(findSuggestions(list(offered), wanted)[0]?.text).toBe(meant)
})

test('a list may take what it lacks', () => {
  const [found] = findSuggestions(list('没有找到？添加“江州学院”'), '江州学院')
  expect(found?.text).toContain('添加')
})

test('a name is meant rather than another one that says more', () => {
  expect(findOption(list('群众 中共党员 中共预备党员'), '党员')?.text).toBe('中共党员')
  expect(findOption(list('工学学士 理学学士'), '学士')).toBeUndefined()
})

test.each([
  ['大学英语六级', 'CET-6'],
  ['雅思', 'IELTS'],
])('%s is chosen as %s', (wanted, meant) => {
  expect(findOption(list('CET-4 CET-6 IELTS'), wanted)?.text).toBe(meant)
})

test.each([
  ['5/96', ['5/96']],
  ['浙江省/杭州市', ['浙江省', '杭州市']],
])('%s is chosen in as many steps as it has', (value, levels) => {
  expect(levelsOf(value)).toEqual(levels)
})
