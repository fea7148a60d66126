import { expect, it } from 'vitest'
import { findUnpressed } from './unpressed'

const text = (name: string) => ({ role: '', name, value: '', states: [] })
const control = (ref: string, role: string, name: string, value = '') => ({
  ...text(name),
  ref,
  role,
  value,
})
const written = [
  text('学校：'),
  control('1', 'textbox', '学校', '江州大学'),
  text('学历：'),
  control('2', 'combobox', '学历', '硕士'),
]
const headings = [text('学校'), text('学历'), text('操作')]
const file = control('3', 'file', '简历', '简历.pdf')

it.each([
  [
    'an entry below the headings of its list',
    [...headings, ...written],
    '加入列表',
    ['学校、学历'],
  ],
  ['plain fields', written, '保存草稿', []],
  ['the rows of a table', [...headings, written[1]!, written[3]!], '添加一行', []],
  ['an entry that the next step takes along', [...headings, ...written], '下一步', []],
  ['a file that only its field knows', [file], '上传', ['简历']],
  ['a file that its page lists', [text('简历.pdf'), file], '上传', []],
  ['a file beside an example', [file], '查看示例', []],
])('knows what still needs a button of its own: %s', (_, nodes, button, names) => {
  const view = {
    url: 'https://site.example/',
    title: '',
    openedAt: 1,
    isReady: true,
    isDrawn: true,
    nodes: [...nodes, control('9', 'button', button)],
  }
  expect(findUnpressed(view, []).map((one) => one.names.join('、'))).toEqual(names)
})
