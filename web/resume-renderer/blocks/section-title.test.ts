import { expect, it } from 'vitest'
import { sectionDisplayTitle } from './section-title'

it.each([
  ['experience', '  ', 'zh-CN', '工作经历'],
  ['experience', ' 实习 ', 'zh-CN', ' 实习 '],
  ['experience', '', 'zh-cn', 'Experience'],
  ['cover-letter', '', 'zh-TW', '求職信'],
] as const)('titles a section of %s named "%s" in %s', (type, title, locale, shown) => {
  expect(sectionDisplayTitle({ id: 'a', type, title }, locale)).toBe(shown)
})

it('asks the caller first, and falls back to English', () => {
  const section = { id: 'skills', type: 'skills', title: '' } as const
  expect(sectionDisplayTitle(section, 'zh-CN', ({ sectionId }) => `${sectionId}!`)).toBe('skills!')
  expect(sectionDisplayTitle(section, 'zh-CN', () => ' ')).toBe('Skills')
})
