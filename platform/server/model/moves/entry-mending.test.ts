import { expect, it } from 'vitest'
import { applicationScript } from '@/platform/server/model/application-script'
import { did, next, sees, turnOf } from '@/platform/server/model/testing'
import { removalsIn } from '@/platform/server/model/user/removals'

const internships = {
  work_experience: [
    { company: '松湖软件', position: '开发实习生', start_time: '2025-06', end_time: '2025-09' },
    { company: '白塔书店', position: '店员', start_time: '2024-07', end_time: '2024-08' },
  ],
}
const title = '[1] textbox "* 姓名" = "周岚"\n- 实习经历\n[2] clickable "+ 添加"'
const entry = (ref: number, ...lines: string[]) => [
  lines[0]!,
  `[${ref}] clickable "编辑"`,
  `[${ref + 1}] clickable "删除"`,
  ...lines.slice(1),
]
const right = [
  ...entry(10, '- 松湖软件 开发实习生 2025-06 ~ 2025-09'),
  ...entry(20, '- 白塔书店 店员 2024-07 ~ 2024-08'),
]
const rest = '[90] clickable "投递"'
const click = (ref: string) => ({ actions: [{ type: 'click', ref }] })

it.each([
  ['adds what a list lacks', ['- 暂无实习经历'], '2'],
  [
    'mends what was read wrongly, by its months',
    [...right.slice(0, 3), ...entry(20, '- 未填写 2024-07 ~ 2024-08', '- 待补充：公司名称')],
    '20',
  ],
  [
    'mends a name that has swallowed another',
    [...right.slice(0, 3), ...entry(20, '- 白塔书店，店员（ 月） 2024-07 ~ 2024-08')],
    '20',
  ],
  [
    'takes out what can not be sent and nobody knows of',
    [...right, ...entry(30, '- 未填写 2019-01 ~ 2019-02', '- 待补充：公司名称')],
    '31',
  ],
])('%s', (_, lines, ref) => {
  expect(next([sees(title, ...lines, rest)], '继续', internships)?.input).toEqual(click(ref))
})

it('has the résumé uploaded before the lists that its site may read out of it', () => {
  const page = sees(title, '- 暂无实习经历', '[80] file "* 上传简历"', rest)
  const turn = { ...turnOf([page], '继续', internships), tools: new Set(['ask_user_question']) }
  expect(applicationScript(turn).call?.input).toMatchObject({ kind: 'upload' })
})

it('leaves a list alone that is right', () => {
  const call = next([sees(title, ...right, rest)], '继续', internships)
  expect(call?.name).toBe('report_application_service_completed')
})

it('writes an open entry, keeps it, and closes one that is refused', () => {
  const open = (company = '', place = '') =>
    sees(
      title,
      ...right.slice(0, 3),
      rest,
      '- 添加实习经历',
      `[40] textbox "* 公司名称"${company}`,
      `[41] textbox "* 职位名称"${place}`,
      '[42] clickable "取消"',
      '[43] clickable "保存"',
    )
  const fill = (ref: string, value: string) => ({ type: 'fill', ref, value })
  const filled = { actions: [fill('40', '白塔书店'), fill('41', '店员')] }
  expect(next([open()], '继续', internships)?.input).toEqual(filled)

  const full = open(' = "白塔书店"', ' = "店员"')
  const keep = did({ type: 'click', ref: '43' }, '1. 点击「保存」：完成')
  expect(next([full], '继续', internships)?.input).toEqual(click('43'))
  expect(next([full, keep, full, keep, full], '继续', internships)?.input).toEqual(click('42'))
})

it('deletes the entry that its user names, and says yes to the question whether to', () => {
  const page = sees(title, ...right, rest)
  const removed = did({ type: 'click', ref: '21' }, '1. 点击「删除」：完成')
  const asked = sees(
    title,
    ...right,
    rest,
    '- 确定删除该条经历吗？',
    '[50] clickable "取消"',
    '[51] clickable "确定"',
  )
  for (const said of ['把第二段实习删掉', '白塔书店那段实习不要了']) {
    expect(next([page], said, internships)?.input).toEqual(click('21'))
    expect(next([page, removed, asked], said, internships)?.input).toEqual(click('51'))
  }
  expect(removalsIn('第一段实习改成上海')).toEqual([])
})
