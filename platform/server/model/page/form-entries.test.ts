import { expect, it } from 'vitest'
import { findGap } from './form-entries'
import { readForm } from './form-page'

const pageWith = (...lines: string[]) =>
  readForm(`网址：https://qinghe.example/apply\n标题：申请\n${lines.join('\n')}`)!
const entry = (ref: number, ...lines: string[]) => [
  `- 云山大学 本科 2023-09 ~ 2027-06`,
  `[${ref}] clickable "编辑"`,
  `[${ref + 1}] clickable "删除"`,
  ...lines,
]
const list = ['- * 教育经历', '[3] clickable "+ 添加"']
const next = ['- 实习经历', '[30] clickable "+ 添加"']

it.each([
  ['an empty list', [...list, '- 暂无教育经历'], '3'],
  ['an entry without its major', [...list, ...entry(4, '- 待补充：专业')], '4'],
  ['a whole entry', [...list, ...entry(4, '- 主修课程：统计学')], undefined],
  // Which of somebody's schools it is, nobody knows.
  ['a later entry', [...list, ...entry(4), ...entry(6, '- 待补充：专业')], undefined],
])('finds what opens %s', (_, lines, ref) => {
  expect(findGap(pageWith(...lines, ...next))?.add.ref).toBe(ref)
})
