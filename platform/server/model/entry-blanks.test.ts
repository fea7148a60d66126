import { expect, it } from 'vitest'
import { did, next, sees } from './testing'

const jobs = {
  work_experience: [
    { company: '松湖软件', position: '开发实习生', start_time: '2025-06', end_time: '2025-09' },
    { company: '白塔书店', position: '店员', start_time: '2024-07', end_time: '2024-08' },
  ],
}
const fill = (ref: string, value: string) => ({ type: 'fill', ref, value })
const click = (ref: string) => ({ type: 'click', ref })
const head = ['- 实习经历', '- 起止年月', '- 实习单位', '- 实习岗位', '- 操作']
const row = (ref: number, ...cells: string[]) => [
  ...cells.map((cell) => `- ${cell}`),
  `[${ref}] link "删除"`,
]
const first = row(1, '2025-06 至 2025-09', '松湖软件', '开发实习生')
const second = row(2, '2024-07 至 2024-08', '白塔书店', '店员')
const blank = (...values: string[]) => [
  ...['起止年月：', '实习单位：', '实习岗位：'].map(
    (name, at) => `[1${at}] textbox "${name}"${values[at] ? ` = "${values[at]}"` : ''}`,
  ),
  '[13] button "加入列表"',
  '[14] link "下一步"',
]

it.each([
  [
    'fills in the fields below a table with what it lacks',
    [...first, ...blank()],
    [fill('10', '2024-07 至 2024-08'), fill('11', '白塔书店'), fill('12', '店员')],
  ],
  [
    'adds that to the table',
    [...first, ...blank('2024-07 至 2024-08', '白塔书店', '店员')],
    [{ type: 'click', ref: '13' }],
  ],
  [
    'goes on from a table that has all',
    [...first, ...second, ...blank()],
    [{ type: 'click', ref: '14' }],
  ],
])('%s', (_, lines, actions) => {
  expect(next([sees(...head, ...lines)], '继续', jobs)?.input).toEqual({ actions })
})

it('writes a school under what such a table calls it', () => {
  const names = ['毕业院校', '所学专业', '起止年月']
  const fields = names.map((name, at) => `[2${at}] textbox "${name}："`)
  const page = sees(
    '- 学习经历',
    ...names.map((name) => `- ${name}`),
    ...fields,
    '[29] button "添加"',
  )
  const school = { school: '云山大学', major: '会计', start_time: '2022-09', end_time: '2026-06' }
  const actions = [fill('20', '云山大学'), fill('21', '会计'), fill('22', '2022-09 至 2026-06')]
  expect(next([page], '继续', { education_background: [school] })?.input).toEqual({ actions })
})

it('knows what lists have whose button stands below them', () => {
  const list = (title: string, ...lines: string[]) => [
    `- ${title}`,
    ...lines,
    `[${title.length}] button "+ 添加${title}"`,
  ]
  const entry = (ref: number, ...texts: string[]) => [
    ...texts.map((text) => `- ${text}`),
    `[${ref}] link "编辑"`,
    `[${ref + 1}] link "删除"`,
  ]
  const school = entry(20, '云山大学', '2022-09 至 2026-06')
  const [one, other] = [
    entry(30, '松湖软件', '开发实习生', '2025-06 至 2025-09'),
    entry(40, '白塔书店', '店员', '2024-07 至 2024-08'),
  ]
  const page = (...entries: string[]) =>
    sees(...list('教育', ...school), ...list('实习经历', ...entries), '[9] button "下一步"')
  const schools = { education_background: [{ school: '云山大学' }] }
  const press = (...entries: string[]) =>
    next([page(...entries)], '继续', { ...jobs, ...schools })?.input
  expect(press()).toEqual({ actions: [{ type: 'click', ref: '4' }] })
  expect(press(...one)).toEqual({ actions: [{ type: 'click', ref: '4' }] })
  expect(press(...one, ...other)).toEqual({ actions: [{ type: 'click', ref: '9' }] })
})

it('writes each entry on the page that the button below its list leads to', () => {
  const heads = ['- 实习经历', '- 实习单位', '- 实习岗位']
  const add = '[9] link "添加实习经历"'
  const fields = ['[21] textbox "实习单位"', '[22] textbox "实习岗位"', '[23] button "保存"']
  const pressed = did(click('9'), '1. 点击「添加实习经历」：完成')
  const list = sees(...heads, add, '[10] button "转到下一页"')
  expect(next([list], '继续', jobs)?.input).toEqual({ actions: [click('9')] })
  const known = sees(...heads, '- 松湖软件', '- 开发实习生', '[8] link "修改"', add)
  const other = [fill('21', '白塔书店'), fill('22', '店员')]
  const own = sees('- 实习经历', ...fields)
  expect(next([known, pressed, own], '继续', jobs)?.input).toEqual({ actions: other })
})
