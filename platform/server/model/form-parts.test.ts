import { expect, it } from 'vitest'
import { sentTexts } from '@/web/model/agents/model-texts'
import { applicationScript } from './application-script'
import type { Step } from './chat-request'
import { wayOn } from './moves/ways-on'
import { readForm } from './page/form-page'
import { spanFor } from './page/how-soon'
import { answering, approvedOf, did, next, sees, turnOf } from './testing'
import { approvedCardIn } from './user/approved-card'

it('leaves it to the user whether to agree to what lies over a form, and does as they say', () => {
  const page = sees(
    '[1] textbox "* 姓名"',
    '- 隐私声明',
    '- 我们收集你的简历。',
    '- 保存两年。',
    '[2] clickable "我已阅读并同意《隐私声明》"',
    '[3] clickable "不同意"',
    '[4] clickable "同意并继续"',
  )
  const fill = { type: 'fill', ref: '1', value: '周岚' }
  const steps = [page, did(fill, '1. 填写「* 姓名」：失败，被「保存两年。」挡住了'), page]
  expect(next(steps)).toMatchObject({
    name: 'ask_user_question',
    input: {
      questions: [
        {
          question: '「青禾隐私声明」是否同意？',
          detail: '隐私声明\n我们收集你的简历。\n保存两年。',
        },
      ],
    },
  })
  const lines = page.result.split('\n').slice(2)
  // Its only button may promise and agree in one.
  const only = sees(...lines.filter((line) => !/^\[[34]\]/.test(line)))
  expect(next([only, steps[1]!, only])?.input).toMatchObject({
    questions: [{ options: [{ label: '我已阅读并同意《隐私声明》' }] }],
  })
  const click = (ref: string) => ({ type: 'click', ref })
  const answered = (choice: string, name = '青禾隐私声明') =>
    next(steps, `「${name}」是否同意？\n${choice}`)?.input
  expect(answered('同意并继续')).toEqual({ actions: [click('2'), click('4')] })
  // The application had no other name than its site's when it asked.
  expect(answered('同意并继续', '隐私声明')).toEqual({ actions: [click('2'), click('4')] })
  expect(answered('不同意')).toEqual({ actions: [click('3')] })
  const declined = did(click('3'), '1. 点击「不同意」：完成')
  const left = [...steps, declined, sees('- 前端', '[7] button "申请职位"')]
  expect(next(left, '「青禾隐私声明」是否同意？\n不同意')).toBeUndefined()
  expect(next(steps, '同意')?.input).toEqual({ actions: [click('2'), click('4')] })
  const agreed = did(click('4'), '1. 点击「同意并继续」：完成')
  const inVain = [...steps, agreed, ...steps, agreed, ...steps]
  expect(next(inVain, '同意')?.input).toMatchObject({ kind: 'press', action: '点击同意并继续' })
})

it('asks once for each employer for a promise that a form wants before its other pages', () => {
  const form = (nation: string) =>
    sees(
      '- 基本信息\n- 2\n- 证书\n- 3\n- 附件\n- 4\n- 核对',
      `[1] combobox "* 民族"${nation} 可选：汉族、满族`,
      '[2] checkbox "本人承诺以上信息真实有效，如有虚假，自愿取消资格"',
      '[3] button "下一步"',
    )
  const promise = '「青禾：本人承诺以上信息真实有效；如有虚假；自愿取消资格」是否同意？'
  expect(next([form('')])?.input).toMatchObject({
    questions: [{ question: '「民族」应该怎么填？' }, { question: promise }],
  })
  const answered = (choice: string) =>
    next([form(' = "汉族"')], `「民族」应该怎么填？\n汉族\n\n${promise}\n${choice}`)
  expect(answered('同意')?.input).toEqual({ actions: [{ type: 'fill', ref: '2', value: '是' }] })
  expect(answered('不同意')?.name).toBe('report_application_service_completed')
})

it('reads from an approved card what stood in fields, but not the parts of a date as a whole', () => {
  const summary =
    '还空着：奖惩情况\n\n【第 1 页】\n姓名：周岚\n出生日期：2004\n出生日期：5\n出生日期：17'
  const system = approvedOf(summary)
  const card = approvedCardIn({ system, steps: [] })!
  expect(['姓名', '奖惩情况：', '出生日期'].map(card.valueOf)).toEqual(['周岚', '', undefined])
})

it.each([
  ['2026-11-20', '两周内'],
  ['2027-07-01', '毕业后入职'],
  ['随时', undefined],
])('says how soon %s is, as a list asks for it', (day, expected) => {
  const options = ['一周内', '两周内', '三个月内', '毕业后入职']
  expect(spanFor(options, day, Date.parse('2026-11-12'))).toBe(expected)
})

it('goes to another town that will do where a form does not offer the first', () => {
  const wishes = {
    job_intentions: [{ expected_city: '杭州' }],
    supplementary: { content: '意向城市（不接受杭州时）：广州\n意向工作地（不接受广州时）：上海' },
  }
  const towns = (offered: string) =>
    next([sees(`[1] combobox "* 期望工作城市" 可选：${offered}`)], '继续', wishes)?.input
  const fill = (value: string) => ({ actions: [{ type: 'fill', ref: '1', value }] })
  expect(['徐州、上海', '广州、上海', '杭州、广州'].map(towns)).toEqual(
    ['上海', '广州', '杭州'].map(fill),
  )
})

it('asks for a date where the profile only says when', () => {
  const start = { job_intentions: [{ expected_start_date: '毕业后入职' }] }
  const steps = [sees('[1] textbox "* 可报到日期"', '[2] button "下一步"')]
  const look = did({ type: 'options', ref: '1' }, '1. 查看选项「* 可报到日期」：完成，没有列出选项')
  expect(next([...steps, look, ...steps], '继续', start)?.input).toMatchObject({
    questions: [{ question: '「可报到日期（不接受毕业后入职时）」应该怎么填？' }],
  })
})

it('takes a year that is over for what a list says of it', () => {
  const form = sees('[1] combobox "* 哪年毕业" 可选：已毕业、2026、2027、2028')
  const graduated = (end_time: string) =>
    next([form], '继续', { education_background: [{ school: '云山大学', end_time }] })?.input
  expect(graduated('2025-06')).toEqual({ actions: [{ type: 'fill', ref: '1', value: '已毕业' }] })
  expect(graduated('2027-06')).toEqual({ actions: [{ type: 'fill', ref: '1', value: '2027' }] })
})

it('asks for a sum in the unit that the page writes behind its field', () => {
  const page = sees('[1] textbox "* 期望年薪"', '- 万元（税前）', '[2] button "下一步"')
  const look = did({ type: 'options', ref: '1' }, '1. 查看选项「* 期望年薪」：完成，没有列出选项')
  expect(next([page, look, page])?.input).toMatchObject({
    questions: [{ detail: '网页上的单位是「万元（税前）」。' }],
  })
  const actions = [{ type: 'fill', ref: '1', value: '15' }]
  expect(next([page], '「期望年薪」应该怎么填？\n15万')?.input).toEqual({ actions })
  const known = { job_intentions: [{ expected_annual_salary: '15万左右' }] }
  expect(next([page], '继续', known)?.input).toEqual({ actions })
})

it('names a place in the steps of its lists, and asks for all of it where a step is missing', () => {
  const page = sees(
    '- 籍贯要选到区县',
    '[1] textbox "* 户口所在地"',
    '[2] textbox "* 户口所在地"',
    '[3] textbox "* 户口所在地"',
  )
  const said = '「户口所在地」应该怎么填？\n陕西省西安市碑林区'
  const fill = (ref: string, value: string) => ({ type: 'fill', ref, value })
  const steps = [fill('1', '陕西省'), fill('2', '西安市'), fill('3', '碑林区')]
  expect(next([page], said)?.input).toEqual({ actions: steps })
  expect(next([page])?.input).toMatchObject({
    questions: [{ question: '「户口所在地」应该怎么填？' }],
  })
})

it('asks about relatives by their place in the table, as many as the form wants', () => {
  const page = sees(
    '- 至少填写一人',
    '[1] textbox "称谓"',
    '[2] textbox "姓名"',
    '[3] link "删除"',
    '[4] textbox "称谓"',
    '[5] textbox "姓名"',
  )
  const looks = did({ type: 'options', ref: '1' }, '1. 查看选项「称谓」：完成，可选：父亲、母亲')
  const also = did({ type: 'options', ref: '2' }, '1. 查看选项「姓名」：完成，没有列出选项')
  const { questions } = next([page, looks, also, page])!.input as { questions: object[] }
  expect(questions).toMatchObject([
    { id: '家庭成员1称谓', options: [{ label: '父亲' }, { label: '母亲' }] },
    { id: '家庭成员1姓名' },
  ])
})

it('goes on through pages that were filled in before', () => {
  const fields = ['获奖情况', '计算机水平', '处分说明', '考试分数', '熟悉软件']
  const page = sees(
    ...fields.map((name, at) => `[${at}] textbox "${name}" = "无"`),
    '[9] button "下一步"',
  )
  const shown = fields.map((name, at) => `[${at}] textbox "${name}" = "无"`).join('\n')
  const press = did(
    { type: 'click', ref: '8' },
    `1. 点击「下一步」：完成\n\n网页有这些变化，其余不变：\n${shown}`,
  )
  const onward = { actions: [{ type: 'click', ref: '9' }] }
  expect(next([press, press, press, page])?.input).toEqual(onward)
})

it('fills in a row for each school, and nothing of the user for their relatives', () => {
  const { input } = next([
    sees(
      '[1] textbox "学校名称"',
      '[2] textbox "学校名称"',
      '[3] textbox "学校名称"',
      '- 家庭成员',
      '[4] textbox "称谓"',
      '[5] textbox "姓名"',
      '[6] textbox "出生年月"',
    ),
  ])!
  expect(input).toEqual({
    actions: [
      { type: 'fill', ref: '1', value: '云山大学' },
      { type: 'fill', ref: '2', value: '海棠学院' },
    ],
  })
})

it('takes what was said of another list for one of several towns that would do', () => {
  const wishes = {
    job_intentions: [{ expected_city: '杭州' }],
    supplementary: { content: '意向城市（不接受杭州时）：广州\n意向城市（不接受广州时）：上海' },
  }
  const page = sees('[1] combobox "* 意向工作地" 可选：徐州、上海')
  const given = '「意向工作地（不接受杭州时）」应该怎么填？\n广州'
  expect(next([page], given, wishes)?.input).toEqual({
    actions: [{ type: 'fill', ref: '1', value: '上海' }],
  })
})

it('names the province where a town alone is refused', () => {
  const page = sees('[1] combobox "* 现居城市"')
  const fill = (value: string) => ({ type: 'fill', ref: '1', value })
  const refused = did(
    fill('南京市'),
    '1. 填写「* 现居城市」：失败，没有「南京市」这个选项，现有：浙江省 ›、江苏省 ›',
  )
  expect(next([page])?.input).toEqual({ actions: [fill('南京市')] })
  expect(next([page, refused, page])?.input).toEqual({ actions: [fill('江苏/南京')] })
})

const lastLook = ['- 姓名：周岚', '- 云山大学', '[1] link "返回修改"', '[2] clickable "上一页"']

it.each([
  ['发送', false, ['[1] textbox "邮箱"', '[2] button "获取验证码"', '[3] button "发送"']],
  [
    '投递简历',
    false,
    ['[1] clickable "投递记录"', '[2] textbox "邮箱"', '[3] clickable "投递简历"'],
  ],
  ['无误，递交', true, ['- 请核对', '[1] button "修改"', '[2] button "无误，递交"']],
  ['交给园长', false, [...lastLook, '[3] clickable "交给园长"']],
  ['提交', true, ['[1] clickable "继续教育"', '[2] textbox "姓名"', '[3] button "提交"']],
  ['就这样', false, [...lastLook, '[3] button "就这样"', '[4] button "再想想"']],
  ['提交申请', true, ['[1] textbox "姓名"', '[2] link "提交申请"', '[3] link "关于我们"']],
  ['图标 send', true, ['[1] button "图标 home"', '[2] textbox "姓名"', '[3] button "图标 send"']],
  [
    '保存并下一步',
    false,
    ['[1] textbox "邮箱"', '[2] clickable "保存并下一步"', '[3] button "收起"'],
  ],
])('finds what leads on, and tries it unless it says that it sends: %s', (name, isLast, lines) => {
  const turn = turnOf([sees(...lines)])
  const page = readForm(turn.steps[0]!.result)!
  const way = wayOn({ turn, page, whole: page, approved: undefined, profile: {} })
  expect([way?.button.name, way?.isLast]).toEqual([name, isLast])
})

it.each([
  'button "保存并下一步"',
  'clickable "下一页"',
  'button "下一步：核对"',
  'button "写完了，看一遍"',
  'button "存盘并转下页"',
])('goes on by %s, unless the guard over the page has left that to its user', (button) => {
  const page = sees('[1] textbox "* 姓名" = "周岚"', `[2] ${button}`)
  const click = { type: 'click', ref: '2' }
  expect(next([page])?.input).toEqual({ actions: [click] })
  const [, name] = /"(.+)"/.exec(button)!
  const kept = did(
    click,
    `1. 点击「${name}」：失败，提交操作请由用户确认并手动完成：请用户点击网页上的「${name}」`,
  )
  expect(next([page, kept, page])?.name).toBe('report_application_service_completed')
})

it('fills in the next page, where other fields have the numbers of those before', () => {
  const go = did({ type: 'click', ref: '2' }, '1. 点击「下一步」：完成')
  const first = sees('[1] textbox "姓名" = "周岚"', '[2] button "下一步"')
  const second = sees('[1] textbox "毕业学校"', '[2] button "下一步"')
  const later = { ...second, result: second.result.replace('/apply', '/apply/2') }
  const filled = did({ type: 'fill', ref: '1', value: '周岚' }, '1. 填写「姓名」：完成')
  expect(next([first, filled, first, go, later])?.input).toEqual({
    actions: [{ type: 'fill', ref: '1', value: '云山大学' }],
  })
})

it.each([
  ['请填写“籍贯”', '籍贯', ['[2] textbox "籍贯"']],
  ['「特长」还没填哦', '特长说点什么吧', ['[2] textbox "特长 说点什么吧"']],
  ['[2] 必填', '籍贯', ['[2] textbox "籍贯"']],
  ['内容不足200字（当前3字）', '个人陈述（不接受很好。时）', ['[2] textbox "个人陈述" = "很好。"']],
  ['会用的软件不能为空', '会用的软件', ['- 会用的软件', '[2] checkbox "R"', '[3] checkbox "SQL"']],
  // It names none: what is blank may be meant.
  ['还有内容没写完', '籍贯', ['[2] textbox "籍贯"']],
])(
  'asks in the site’s own words for what has kept it from the next page: %s %s',
  (said, subject, fields) => {
    const page = ['[1] textbox "* 姓名" = "周岚"', ...fields, '[9] button "下一步"']
    expect(next([answering('下一步', [said], ...page)])?.input).toMatchObject({
      questions: [
        {
          question: `「${subject}」应该怎么填？`,
          detail: `网页提示：${said.replace('[2] ', '')}`,
        },
      ],
    })
  },
)

it('asks for all blanks at once where a site marks none, before it presses anything', () => {
  const page = sees('[1] textbox "籍贯"', '[2] textbox "特长"', '[3] button "下一步"')
  const looks = ['1', '2'].map((ref) =>
    did({ type: 'options', ref }, '1. 查看选项：没有读到选项，可以直接填写要选的文字'),
  )
  expect(next([page, ...looks, page])?.input).toMatchObject({
    questions: [{ id: '籍贯' }, { id: '特长' }],
  })
  const skipped = '「籍贯」应该怎么填？\n已跳过\n\n「特长」应该怎么填？\n已跳过'
  expect(next([page], skipped)?.input).toEqual({ actions: [{ type: 'click', ref: '3' }] })
})

it('asks for a box where a site goes no further and has nothing against its fields', () => {
  const page = [
    '[1] textbox "* 姓名" = "周岚"',
    '[2] checkbox "以上都是真的，我愿意负责"',
    '[3] button "写完了，看一遍"',
  ]
  const press = { actions: [{ type: 'click', ref: '3' }] }
  expect(next([sees(...page)])?.input).toEqual(press)
  const refused = answering('写完了，看一遍', ['先勾选上面的声明'], ...page)
  expect(next([refused])?.input).toMatchObject({
    questions: [{ question: '「青禾：以上都是真的；我愿意负责」是否同意？' }],
  })
})

it('tells of an application that its site has already, or that nobody can send again', () => {
  const page = sees('- 您已应聘过该职位，无需再次填写。')
  const report = next([page])!
  expect(report).toMatchObject({ name: 'report_submission_success' })
  const refused = { ...report, input: {}, result: '这个任务还没有发出过申请' }
  const tries = [1, 2, 3].flatMap(() => [did({ type: 'wait' }, ''), page])
  expect(applicationScript(turnOf([page, refused, ...tries])).text).toContain('已应聘过该职位')
})

it.each([
  [true, '您的申请材料已受理', '三日内审查'],
  [true, '登记好了', '保持电话畅通，等我们打给你。'],
  [false, '系统繁忙，请稍后再来，谢谢', ''],
  [false, '报考未受理', '该岗位要求硕士学历。'],
  [true, '材料已呈送', '人事处将于报名结束后公布面试名单。'],
])('takes it for sent (%s) where a form has given way to: %s', (isSent, ...said) => {
  const card = approvedOf('姓名：周岚')
  const after = sees(...said.map((text) => `- ${text}`), '[4] link "返回首页"')
  const asked = (told: string) => {
    const sent = { name: 'submit_application', input: { ref: '3' }, result: told }
    const form = sees('[1] textbox "姓名" = "周岚"', '[3] button "提交"')
    const turn = turnOf([form, { ...sent, result: `${told}\n\n${after.result}` }, after])
    return applicationScript({ ...turn, system: `${card}\n${turn.system}` }).call
  }
  const reply = asked('已点击，网页已把申请发出。请核对结果。')
  expect(reply?.input).toMatchObject(isSent ? { evidence: said[0] } : { action: '查看网站的答复' })
  expect(asked('已点击，但网页没有发出申请。')?.name).not.toBe('report_submission_success')
})

const approvedSteps = (...steps: Step[]) => {
  const turn = turnOf(steps)
  const system = `${approvedOf('姓名：周岚')}\n${turn.system}`
  return applicationScript({ ...turn, system }).call
}
const lastPress = (told: string, ...lines: string[]): Step => ({
  name: 'submit_application',
  input: { ref: '3' },
  result: [told, '', ...lines].join('\n'),
})
const filled = ['[1] textbox "姓名" = "周岚"', '[2] textbox "籍贯"', '[3] button "寄出"']

it('answers a window that asks about the approved press, and not by the link beside its button', () => {
  const asks = ['- 您没有附上作品，确定就这样寄出？', '[8] button "就这样"', '[9] link "去补一个"']
  const sent = lastPress('已点击，但网页没有发出申请。', '网页有这些变化，其余不变：', ...asks)
  const reply = approvedSteps(sees(...filled), sent, sees(...filled, ...asks))
  expect(reply).toEqual({ name: 'submit_application', input: { ref: '8' } })
})

it('takes no form for sent that stands there still, emptied', () => {
  const form = ['[1] textbox "姓名"', '[2] textbox "籍贯"', '[3] button "寄出"']
  const said = '请上传个人简历。'
  const told = lastPress('已点击，网页已把申请发出。请核对结果。', `- ${said}`)
  const reply = approvedSteps(sees(...filled), told, answering('寄出', [said], ...form))
  expect(reply?.name).toBe('act')
})

it('takes no list of a form for thanks, and adds its first entry', () => {
  const list = ['- 以前的工作', '- 厂名', '- 空', '[7] link "＋ 添一段"']
  const told = lastPress('已点击，网页已把申请发出。请核对结果。')
  const [url] = ['网址：https://jobs.example/apply/2']
  const page = { name: 'observe', input: {}, result: [url, ...list].join('\n') }
  const reply = approvedSteps(sees(...filled), told, page)
  expect(reply?.input).toEqual({ actions: [{ type: 'click', ref: '7' }] })
})

it('uploads the résumé once more into a page that was opened anew', () => {
  const page = sees('[1] textbox "姓名" = "周岚"', '[2] file "简历"', '[3] clickable "发射"')
  const put = did({ type: 'upload', ref: '2' }, '1. 上传「简历.pdf」：完成')
  const anew = { name: 'tabs', input: { operation: 'new' }, result: '' }
  const steps = [page, put, sees('[2] file "简历" = "简历.pdf"'), anew, page]
  expect(next(steps)?.input).toMatchObject({ kind: 'upload', ref: '2' })
})

it('goes from one kept part of a form to the next, and not by the menu of its site', () => {
  const menu = ['[1] link "招聘公告"']
  const part = [
    ...menu,
    '[2] link "基本信息"',
    '[3] link "教育情况"',
    '[4] textbox "* 姓名" = "周岚"',
  ]
  const page = answering('保存本页', ['本页已保存'], ...part, '[5] button "保存本页"')
  const press = did({ type: 'click', ref: '5' }, '1. 点击「保存本页」：完成')
  const steps = [sees(...menu), sees(...part, '[5] button "保存本页"'), press, page]
  expect(next(steps)?.input).toEqual({ actions: [{ type: 'click', ref: '3' }] })
})

it('says that nothing has gone out where the approved press has sent nothing', () => {
  const form = sees('[1] textbox "姓名" = "周岚"', '[3] button "提交"')
  const told = '已点击，但网页没有发出申请。'
  const sent = { name: 'submit_application', input: { ref: '3' }, result: told }
  const waits = [1, 2, 3].flatMap(() => [did({ type: 'wait' }, ''), form])
  const turn = turnOf([form, sent, form, ...waits])
  const reply = applicationScript({
    ...turn,
    system: `${approvedOf('姓名：周岚')}\n${turn.system}`,
  })
  expect(reply.call?.input).toEqual({ instructions: expect.stringContaining('没有发出申请') })
})

it('takes over a code that the site sends once it has been told the rest', () => {
  const form = ['[1] textbox "姓名" = "周岚"', '[2] textbox "手机号" = "13800138000"']
  const code = ['[4] textbox "验证码"', '[5] button "确定"']
  const told = '已点击，但网页没有发出申请。'
  const sent = { name: 'submit_application', input: { ref: '3' }, result: told }
  const card = approvedOf('姓名：周岚\n手机号：13800138000')
  const asked = (line: string) => {
    const steps = [sees(...form, '[3] button "好了"'), sent, sees(...form, line, ...code)]
    const turn = turnOf(steps)
    return applicationScript({ ...turn, system: `${card}\n${turn.system}` }).call
  }
  const call = { name: 'request_code', input: { ref: '4', by: 'sms', to: '13800138000' } }
  expect(asked('- 验证码已发送到你的手机')).toEqual(call)
  expect(asked('- 请输入验证码')?.name).toBe('request_user_action')
})

it.each([
  ['clickable "微信登录"', 'button "登录"', '5'],
  ['clickable "登录"', 'clickable "收不到验证码？"', '4'],
])('has the button pressed that lets its user in by a code: %s, %s', (first, second, login) => {
  const fields = ['[1] textbox "手机号" = "13800138000"', '[2] textbox "验证码"']
  const page = sees(...fields, '[3] button "获取验证码"', `[4] ${first}`, `[5] ${second}`)
  const known = { basic_info: { phone_number: '13800138000' } }
  expect(next([page], '继续', known)).toMatchObject({ name: 'request_code', input: { login } })
})

it('asks before it goes on where the choice of a file is all that a page wants', () => {
  const file = (value: string) => sees('[1] link "首页"', `[2] file "简历附件"${value}`)
  const put = (result: string) => did({ type: 'upload', ref: '2' }, result)
  const page = file(' = "林一舟.pdf"')
  const held = put('1. 上传「简历附件」：失败，请用户点击网页上的「简历附件」')
  expect(next([file(''), held, page])?.name).toBe('report_application_service_completed')
  // Elsewhere the form comes once the file was read.
  expect(next([file(''), put('1. 上传「简历附件」：完成'), page])?.name).toBe('act')
})

it('corrects what a table says of a relative by their name', () => {
  const form = sees(
    '[1] textbox "称谓" = "父亲"',
    '[2] textbox "姓名" = "周江"',
    '[3] textbox "出生年月" = "2027-12"',
    '- 第二位',
    '[4] textbox "* 姓名" = "周岚"',
  )
  const actions = [{ type: 'fill', ref: '3', value: '1972-03' }]
  expect(next([form], '爸爸的出生年月是1972-03')?.input).toEqual({ actions })
})

it('takes no for no where a yes is a part of its word', () => {
  const form = sees('- 有无违纪处分', '[1] radio "有"', '[2] radio "无"', '[3] button "下一步"')
  const answered = '「有无违纪处分」应该怎么填？\n没有'
  const actions = [{ type: 'click', ref: '2' }]
  expect(next([form], answered)?.input).toEqual({ actions })
})

it('puts what the profile says in place of what a counter begins with', () => {
  const form = sees(
    '[1] textbox "* 姓名" = "周岚"',
    '[2] button "减"',
    '[3] textbox "期望月薪" = "8"',
    '[4] button "加"',
    '- K',
  )
  const wishes = { job_intentions: [{ expected_salary: '12000元' }] }
  const actions = [{ type: 'fill', ref: '3', value: '12' }]
  expect(next([form], '继续', wishes)?.input).toEqual({ actions })
})

it('changes switches and sliders as its user says, and names what it can not do', () => {
  const form = sees(
    '[1] textbox "* 姓名" = "周岚"',
    '[2] switch "接受出差"',
    '[3] slider "沟通协作" = "60"',
    '[4] slider "抗压能力" = "60"',
    '- 接受岗位调剂',
    '[5] clickable "接受岗位调剂 图标 sw"',
    '[6] button "投递"',
  )
  const fillAll = (values: { [ref: string]: string }) =>
    Object.entries(values).map(([ref, value]) => ({ type: 'fill', ref, value }))
  const said = '出差可以的，沟通协作90分，抗压80，接受岗位调剂改成是，写得活泼一点'
  const actions = fillAll({ 2: '是', 3: '90分', 4: '80', 5: '是' })
  expect(next([form], said)?.input).toEqual({ actions })

  const done = {
    name: 'act',
    input: { actions },
    result:
      '1. 填写「接受出差」：完成\n2. 填写「沟通协作」：完成\n3. 填写「抗压能力」：完成\n4. 填写「接受岗位调剂」：完成',
  }
  const rest = next(
    [form, done, form, { name: 'report_application_service_completed', input: {}, result: '' }],
    said,
  )
  expect(rest).toMatchObject({
    name: 'request_submission_confirmation',
    input: { summary: expect.stringMatching(/^「写得活泼一点」没有做到/) },
  })
})

it('ticks boxes, gives stars and empties fields as its user says', () => {
  const form = sees(
    '[1] textbox "* 姓名" = "周岚"',
    '[2] textbox "GitHub 地址" = "没有"',
    '- 熟悉的技术',
    '[3] checkbox "Python" (checked)',
    '[4] checkbox "Java"',
    '[5] checkbox "JavaScript"',
    '- 英语能力',
    ...[1, 2, 3, 4, 5].map((star) => `[${star + 5}] radio "英语能力 ${star}/5"`),
    '[11] button "投递"',
  )
  const fill = (ref: string, value: string) => ({ type: 'fill', ref, value })
  const asked = (said: string) => next([form], said)?.input
  expect(asked('熟悉的技术选Java和JavaScript')).toEqual({
    actions: [fill('3', '否'), fill('4', '是'), fill('5', '是')],
  })
  expect(asked('去掉Python，GitHub空着')).toEqual({ actions: [fill('2', ''), fill('3', '否')] })
  expect(asked('英语给五星')).toEqual({ actions: [{ type: 'click', ref: '10' }] })
  const noted = { name: 'report_application_service_completed', input: {}, result: '' }
  expect(next([form, noted], '熟悉的技术选Rust')?.input).toMatchObject({
    summary: expect.stringMatching(/没有改成「Rust」：没有这个选项，现有：Python/) as string,
  })
})

it('presses the words of a row as its user says, and only so', () => {
  const form = sees(
    '[1] textbox "* 姓名" = "周岚"',
    '- * 意向城市（最多2个）',
    '[2] clickable "北京" (selected)',
    '[3] clickable "上海"',
    '[4] clickable "杭州" (selected)',
    '- 英语水平',
    '[5] clickable "CET-4"',
    '[6] clickable "CET-6"',
    '- 核对后投递',
    '[7] clickable "投递"',
  )
  const click = (...refs: string[]) => ({ actions: refs.map((ref) => ({ type: 'click', ref })) })
  expect(next([form], '意向城市改成上海和杭州')?.input).toEqual(click('2', '3'))
  expect(next([form], '去掉北京，英语选六级')?.input).toEqual(click('2', '6'))
  expect(next([form], '意向城市上海杭州都要')?.input).toEqual(click('2', '3'))
  expect(next([form])?.name).toBe('report_application_service_completed')
})

it('finds the field by whose it is and by its last word, and corrects words within a text', () => {
  const school = (at: number, name: string, grade: string) => [
    `[${at}1] textbox "毕业院校" = "${name}"`,
    `[${at}2] textbox "平均成绩" = "${grade}"`,
  ]
  const form = sees(
    ...school(1, '云山大学', '80'),
    ...school(2, '海棠学院', '85'),
    '[30] button "+ 添加教育经历"',
    '[31] textbox "专业排名 / 总人数 排名"',
    '[32] textbox "专业排名 / 总人数 总人数"',
    '[33] textbox "应聘理由" = "我学了三年统计，做过两份数据实习。"',
    '[34] textbox "身份证号" = "430405 20020308 1315"',
    '[35] textbox "获奖经历" = "一等奖；二等奖；三等奖"',
  )
  const asked = (said: string) => next([form], said)?.input
  const fill = (ref: string, value: string) => ({ type: 'fill', ref, value })
  expect(asked('云山大学的平均成绩改成88，海棠学院的平均成绩空着')).toEqual({
    actions: [fill('22', ''), fill('12', '88')],
  })
  expect(asked('海棠的平均成绩填87')).toEqual({ actions: [fill('22', '87')] })
  expect(asked('应聘理由里的做过两份数据实习删掉')).toEqual({
    actions: [fill('33', '我学了三年统计')],
  })
  expect(asked('获奖删掉第二条')).toEqual({ actions: [fill('35', '一等奖；三等奖')] })
  expect(asked('专业排名改成9，总人数86')).toEqual({ actions: [fill('31', '9'), fill('32', '86')] })
  expect(asked('应聘理由里的“三年”改成“两年”，身份证号去掉空格')).toEqual({
    actions: [fill('33', '我学了两年统计，做过两份数据实习。'), fill('34', '430405200203081315')],
  })
})

it('asks once for what a page has set by itself and others ask for, too, and names the rest', () => {
  const form = sees(
    '[1] textbox "* 姓名" = "周岚"',
    '[2] switch "接受出差"',
    '[3] slider "沟通协作" = "60"',
    '[4] button "投递"',
  )
  expect(next([form])?.input).toMatchObject({
    questions: [{ id: '接受出差', detail: '网页预设的是「否」。', options: [{}, {}] }],
  })
  const noted = { name: 'report_application_service_completed', input: {}, result: '' }
  const known = { job_intentions: [{ accept_business_trip: '否' }] }
  expect(next([form, noted], '继续', known)?.input).toEqual({
    summary: '「沟通协作」是网页预设的值，你没有说过。',
  })
})

it('tells once more on the card what had to be left at an earlier stop', () => {
  const login = turnOf([sees('[1] textbox "手机号"')], '写得活泼一点，微信改成 zhou，星座改成白羊')
  const stop = { name: 'request_user_action', input: { action: '登录招聘网站' }, result: '' }
  const { text = '' } = applicationScript({
    ...login,
    steps: [...login.steps, stop],
    mayCall: false,
  })
  expect(text).toMatch(/^「写得活泼一点」没有做到.*\n「微信」看到这一栏时再改。\n「星座」看到/)
  const beside = '星座改成白羊\n\n「城市」应该怎么填？\n上海'
  const asks = { name: 'ask_user_question', input: {}, result: '' }
  const answered = turnOf([...login.steps, asks], beside)
  expect(applicationScript({ ...answered, mayCall: false }).text).toMatch(/^「星座」看到/)
  const noted = { name: 'report_application_service_completed', input: {}, result: '' }
  const later = turnOf([sees('[1] textbox "微信" = "zhou"'), noted])
  const { call } = applicationScript({
    ...later,
    said: [login.userText, '继续'],
    unshown: [login.userText, '继续'],
    remarks: [text],
  })
  const { summary } = call!.input as { summary: string }
  expect(summary).toMatch(/^「写得活泼一点」没有做到.*\n「星座」没有看到这一栏/)
  expect(summary).not.toContain('微信')
})

it('gives a day to the job that was spoken of, and asks which where none was', () => {
  const job = (at: number, name: string) => [
    `[${at}1] textbox "* 单位名称" = "${name}"`,
    `[${at}2] textbox "开始日期"`,
    `[${at}3] textbox "结束日期"`,
  ]
  const form = sees(...job(1, '拾光传媒'), ...job(2, '图书馆'), '- 其他', '[31] textbox "邮政编码"')
  const fill = (ref: string, value: string) => ({ type: 'fill', ref, value })
  const said = '图书馆的开始日期2026年7月6日，结束日期2026年9月4日，邮编410083'
  const actions = [fill('22', '2026-07-06'), fill('23', '2026-09-04'), fill('31', '410083')]
  expect(next([form], said)?.input).toEqual({ actions })
  const noted = { name: 'report_application_service_completed', input: {}, result: '' }
  expect(next([form, noted], '结束日期改成2026年9月4日')?.input).toEqual({
    summary: '不确定「结束日期」指的是第几项，这项没有改。',
  })
})

it('takes the list that offers what is wanted where a word fits several fields', () => {
  const form = sees(
    '[1] textbox "实习岗位" = "前端实习生"',
    '[2] combobox "应聘岗位" = "前端开发工程师" 可选：前端开发工程师、后端开发工程师',
  )
  const actions = [{ type: 'fill', ref: '2', value: '后端开发工程师' }]
  expect(next([form], '岗位改成后端开发')?.input).toEqual({ actions })
})

it('takes a bare answer for the one field that its user was asked to see to', () => {
  const form = sees(
    '[1] combobox "* 意向工作城市" 可选：北京、成都',
    '[2] combobox "是否统招" 可选：是、否',
  )
  const fill = (ref: string, value: string) => ({ actions: [{ type: 'fill', ref, value }] })
  const turn = turnOf([form], '北京')
  const asked = `之前交给用户的待办：选择意向工作城市\n${turn.system}`
  expect(applicationScript({ ...turn, system: asked }).call?.input).toEqual(fill('1', '北京'))
  const heard = ['网页没有接受这些内容：\n\n- 「是否统招」：不能为空！']
  expect(applicationScript({ ...turnOf([form], '是'), heard }).call?.input).toEqual(fill('2', '是'))
})

it('keeps the parts of a form one by one, and sends it from above them', () => {
  const form = (...kept: string[]) =>
    sees(
      '[1] button "申请"',
      '[2] textbox "姓名" = "周岚"',
      `[3] button "${kept[0] ?? '保存'}"`,
      '[4] textbox "学校" = "云山大学"',
      `[5] button "${kept[1] ?? '保存'}"`,
    )
  const click = (ref: string) => ({ type: 'click', ref })
  const pressed = (ref: string) => did(click(ref), '1. 点击「保存」：完成')
  const steps = [form(), pressed('3'), form('已保存')]
  expect(next([form()])?.input).toEqual({ actions: [click('3')] })
  expect(next(steps)?.input).toEqual({ actions: [click('5')] })
  const all = [...steps, pressed('5'), form('已保存', '已保存')]
  expect(next(all)?.input).toEqual({ actions: [click('1')] })
})

const approvedForm = approvedOf('姓名：周岚\n报考职位：管理岗')
const nameField = '[1] textbox "姓名" = "周岚"'

it.each([
  ['beside the form', ['- 该职位已下线，请选择其他职位', nameField, '[2] button "投递"'], ''],
  ['in a window over it', ['- 简历已送达', nameField, '[2] button "投递"'], '简历已送达'],
  ['on its button', [nameField, '[2] button "已投递"'], '已投递'],
  ['as a state', ['- 报考职位', '- 管理岗', '- 待审核'], '报考职位'],
])('tells by what stands there whether a site has taken a form: %s', (_, lines, evidence) => {
  const form = sees(nameField, '[2] button "投递"')
  const view = sees(...lines)
  const result = `${sentTexts.yes}\n\n${view.result}`
  const press = { name: 'submit_application', input: { ref: '2' }, result }
  const turn = turnOf([form, press, view])
  const { call } = applicationScript({ ...turn, system: `${turn.system}\n\n${approvedForm}` })
  const { evidence: told = '' } = call!.input as { evidence?: string }
  expect(told).toBe(evidence)
})

it('asks for no blank, and sends nothing again, where a site may have thanked in words of its own', () => {
  const lines = [nameField, '[2] textbox "爱好"', '[3] button "投递"']
  const view = answering('投递', ['教务老师会加你微信'], ...lines)
  const result = `${sentTexts.yes}\n\n${view.result}`
  const press = { name: 'submit_application', input: { ref: '3' }, result }
  const turn = turnOf([sees(...lines), press, view])
  const { call } = applicationScript({ ...turn, system: `${turn.system}\n\n${approvedForm}` })
  expect(call).toEqual({ name: 'act', input: { actions: [{ type: 'wait', ms: 2000 }] } })
})
