import { expect, test } from 'vitest'
import { describePage, findAgain, readPage } from './page-snapshot'

const page = (...lines: object[]) =>
  readPage({
    tabId: 'tab',
    url: 'https://jobs.example/',
    title: '网申',
    snapshot: lines.map((line) => JSON.stringify(line)).join('\n'),
  })

const box = (ref: string, name: string) => ({ ref: `tab:${ref}`, role: 'textbox', name })

test('a page reads as one line per control, without the texts that repeat it', () => {
  const required = { name: 'required', value: { type: 'boolean', value: true } }
  const view = page(
    { role: 'heading', name: '基本信息', properties: [] },
    { role: 'StaticText', name: '基本信息', properties: [] },
    { ...box('e1_3', '姓名'), value: '林 "一舟"', properties: [required] },
    { role: 'generic', properties: [] },
  )
  expect(describePage(view).split('\n').slice(2)).toEqual([
    '- 基本信息',
    String.raw`[e1_3] textbox "姓名" = "林 \"一舟\"" (required)`,
  ])
})

test('a control is found again among its namesakes, unless their number has changed', () => {
  const before = page(box('e1_1', '学校'), box('e1_2', '专业'), box('e1_3', '学校'))
  const second = before.nodes[2]!
  const after = page({ role: 'alert', name: '已保存' }, box('e2_2', '学校'), box('e2_3', '学校'))
  expect(findAgain(second, before, after)?.ref).toBe('tab:e2_3')
  expect(findAgain(second, before, page(box('e2_1', '学校')))).toBeUndefined()
})
