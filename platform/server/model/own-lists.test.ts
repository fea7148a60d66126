import { expect, it } from 'vitest'
import { applicationScript } from './application-script'
import { did, next, sees, turnOf } from './testing'

const fill = (ref: string, value: string) => ({ type: 'fill', ref, value })
const refused = '失败，网页要具体到日，而给出的日期没有写明'

const jobs = {
  work_experience: [
    { company: '拾光传媒', start_time: '2026-06' },
    { company: '图书馆', start_time: '2025-07' },
  ],
}

it('asks once on which day each job began, where a page wants a day, and keeps it for the next form', () => {
  const page = sees(
    ...['拾光传媒', '图书馆'].flatMap((name, at) => [
      `[${at}1] textbox "实习单位" = "${name}"`,
      `[${at}2] combobox "开始日期"`,
      `[${at}3] button "删除"`,
    ]),
  )
  const months = [fill('02', '2026-06'), fill('12', '2025-07')]
  expect(next([page], '继续', jobs)?.input).toEqual({ actions: months })
  const tried = months.map((one) => did(one, `1. 填写「开始日期」：${refused}`))
  const subject = '「图书馆的开始日期」应该怎么填？'
  expect(next([page, ...tried, page], '继续', jobs)?.input).toMatchObject({
    questions: [
      { id: '拾光传媒的开始日期', options: [{ label: '2026-06-01' }, { label: '2026-06-30' }] },
      { question: subject, detail: '网页要具体到日，档案里只写到月：2025-07。' },
    ],
  })
  for (const day of ['2025-07-14', '7月14号', '14号']) {
    const told = next([page], `${subject}\n${day}`, jobs)
    expect(told?.input).toEqual({ actions: [months[0], fill('12', '2025-07-14')] })
  }
  const kept = { ...jobs, supplementary: { content: '拾光传媒的开始日期：2026-06-08' } }
  expect(next([page], '继续', kept)?.input).toEqual({
    actions: [fill('02', '2026-06-08'), months[1]],
  })
  // The row has just been added.
  const added = { ...page, result: page.result.replaceAll(' = "拾光传媒"', '') }
  expect(JSON.stringify(next([added], '继续', kept))).toContain('2026-06-08')
  const skipped = turnOf([page, ...tried, page], '继续', jobs)
  const said = ['「拾光传媒的开始日期」应该怎么填？\n已跳过', `${subject}\n已跳过`]
  expect(applicationScript({ ...skipped, said }).call?.name).not.toBe('ask_user_question')
})

it('adds a second school to a list, and fills in what the profile says of that one', () => {
  const schools = {
    education_background: [
      { school: '云山大学', education_type: '全日制', score: '3.6/4.3' },
      { school: '海棠学院', education_type: '非全日制' },
      { school: '云山中学', education_level: '高中' },
    ],
  }
  const row = (at: number, school = '', type = '', full = '4.0') => [
    `[${at}1] textbox "毕业院校" = "${school}"`,
    '- 学习形式',
    `[${at}2] radio "全日制"${type === '全日制' ? ' (checked)' : ''}`,
    `[${at}3] radio "非全日制"${type === '非全日制' ? ' (checked)' : ''}`,
    '- 绩点 / 满分',
    `[${at}4] textbox "绩点 / 满分 绩点" = "${at === 1 && school ? '3.6' : ''}"`,
    '- /',
    `[${at}5] textbox "绩点 / 满分 满分" = "${full}"`,
  ]
  const list = (...rows: string[][]) => sees(...rows.flat(), '[9] button "+ 添加教育经历"')
  const press = { type: 'click', ref: '9' }
  const first = row(1, '云山大学', '全日制', '4.3')
  expect(next([list(row(1))], '继续', schools)?.input).toEqual({
    actions: [
      fill('11', '云山大学'),
      fill('14', '3.6'),
      fill('15', '4.3'),
      { ...press, ref: '12' },
    ],
  })
  expect(next([list(first)], '继续', schools)?.input).toEqual({ actions: [press] })
  const added = did(press, '1. 点击「+ 添加教育经历」：完成')
  expect(next([list(first), added, list(first, row(2))], '继续', schools)?.input).toEqual({
    actions: [fill('21', '海棠学院'), { ...press, ref: '23' }],
  })
  const both = list(first, row(2, '海棠学院', '非全日制'))
  expect(next([list(first), added, both], '继续', schools)?.input).not.toEqual({ actions: [press] })
})

it('ticks the certificates that the profile names, and no others', () => {
  const certificates = ['证券从业资格证书', 'CFA一级', '全国计算机等级考试二级'].map((name) => ({
    certificate_name: name,
  }))
  const names = ['证券从业资格', '基金从业资格', 'CFA', '计算机二级']
  const boxes = names.map((name, at) => `[${at}] checkbox "${name}"`)
  const page = sees('- 资格证书（请勾选已取得的证书）', '- 金融类', ...boxes)
  expect(next([page], '继续', { certificates })?.input).toEqual({
    actions: [fill('0', '是'), fill('3', '是')],
  })
})

it('opens a part that is shown with gaps, and keeps one before it opens another', () => {
  const basics = ['- 基本信息', '[1] button "编辑"', '- 姓名', '- —', '- 所在城市', '- 南京市']
  const school = ['- 教育背景', '[2] button "添加"', '- 请添加教育背景']
  const send = '[9] button "用这份简历投递"'
  const click = (ref: string) => ({ actions: [{ type: 'click', ref }] })
  expect(next([sees(...basics, send)])?.input).toEqual(click('1'))
  expect(next([sees(...basics, ...school, send)])?.input).toEqual(click('2'))
  const entry = ['- 教育背景', '[3] textbox "学校名称" = "云山大学"']
  const buttons = ['[4] button "保存"', '[5] button "取消"']
  expect(next([sees(...basics, ...entry, ...buttons, send)])?.input).toEqual(click('4'))
})

it('goes on through a window whose box was ticked, where no button there agrees', () => {
  const window = [
    '- 信息收集告知书',
    '[2] checkbox "我已知悉并同意" (checked)',
    '[3] button "不同意"',
    '[4] button "进入填写"',
  ]
  const press = did(
    { type: 'click', ref: '1' },
    '1. 点击「应聘」：失败，被「信息收集告知书」挡住了',
  )
  const page = sees('- 值机员', '[1] button "应聘"', ...window)
  expect(next([page, press, page])?.input).toEqual({ actions: [{ type: 'click', ref: '4' }] })
})

it('waits for a button that gives time to read, unless it wants a promise', () => {
  const page = ['- 报考须知', '[5] button "请阅读须知(5)" (disabled)']
  expect(next([sees(...page)])?.input).toEqual({ actions: [{ type: 'wait', ms: 2000 }] })
  expect(next([sees(...page, '[6] checkbox "我已阅读并同意"')])?.name).toBe('ask_user_question')
})

it.each(['下一步', '进入填表'])('goes on by 「%s」 from a promise that was ticked', (name) => {
  const page = sees('- 诚信承诺书', '[1] checkbox "本人承诺遵守" (checked)', `[2] button "${name}"`)
  expect(next([page])?.input).toEqual({ actions: [{ type: 'click', ref: '2' }] })
})

it('shows its card before it presses below the answers that a page shows once more', () => {
  const person = { basic_info: { name: '周岚', email: 'zhou@mail.example' } }
  const form = sees('[1] textbox "姓名" = "周岚"', '[2] textbox "邮箱" = "zhou@mail.example"')
  const press = did({ type: 'click', ref: '3' }, '1. 点击「看一遍」：完成')
  const shown = ['- 姓名', '- 周岚', '- 邮箱', '- zhou@mail.example']
  const after = (button: string) =>
    next([form, press, sees(...shown, `[4] button "${button}"`)], '继续', person)?.name
  expect(['交给人事', '下一步'].map(after)).toEqual(['report_application_service_completed', 'act'])
})
