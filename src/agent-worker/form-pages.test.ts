import { expect, it } from 'vitest'
import { describeForm } from '@/web/model/filled-form'
import { createFormPages } from './form-pages'

/** What stands in a page, by the numbers and names of its fields. */
type Fields = { [field: string]: string }

const viewOf = (openedAt: number, fields: Fields, path = '/apply') => ({
  url: `https://site.example${path}?t=${openedAt}`,
  title: '',
  openedAt,
  isReady: true,
  isDrawn: true,
  nodes: Object.entries(fields).map(([field, value]) => {
    const [ref, name = ''] = field.split(' ')
    return { ref, role: 'textbox', name, value, states: [] }
  }),
})
type View = ReturnType<typeof viewOf>

const basics = { '1 姓名': '林一舟', '2 手机': '138', '3 邮箱': 'lin@' }
const school = { '4 学校': '江州大学', '5 学历': '硕士' }

it.each<[string, View[], string[]]>([
  [
    'a block was added',
    [viewOf(1, basics), viewOf(1, { ...basics, ...school })],
    ['姓名：林一舟', '手机：138', '邮箱：lin@', '学校：江州大学', '学历：硕士'],
  ],
  [
    'a dialog was closed',
    [viewOf(1, { ...basics, ...school }), viewOf(1, basics)],
    ['姓名：林一舟', '手机：138', '邮箱：lin@', '学校：江州大学', '学历：硕士'],
  ],
  [
    'a page has come back, drawn anew',
    [
      viewOf(1, basics),
      viewOf(1, school),
      viewOf(1, { '7 姓名': '林', '8 手机': '139', '9 邮箱': 'l' }),
    ],
    ['姓名：林', '手机：139', '邮箱：l', '学校：江州大学', '学历：硕士'],
  ],
  [
    'it was loaded anew and lacks a block',
    [viewOf(1, { ...basics, ...school }), viewOf(2, basics)],
    ['姓名：林一舟', '手机：138', '邮箱：lin@'],
  ],
  [
    'another page has elements of the same numbers',
    [viewOf(1, basics, '/1'), viewOf(2, { '1 姓名': '林父', '2 电话': '137' }, '/2')],
    ['姓名：林一舟', '手机：138', '邮箱：lin@', '姓名：林父', '电话：137'],
  ],
])('tells each field once when %s', (_, views, told) => {
  const form = createFormPages()('task')
  for (const view of views) form.note(view)
  const lines = describeForm(form.pages()).split('\n')
  expect(lines.filter((line) => /^[^【附].*：/.test(line))).toEqual(told)
})
