import { expect, it } from 'vitest'
import { ownAnswerLine } from '@/web/model/agents/model-texts'
import { taskTexts } from '@/web/model/agents/model-texts'
import { applicationScript } from './application-script'
import { ChatRequest, readTurn, type TurnView } from './chat-request'
import { answering, approvedOf, did, next, sees, turnOf } from './testing'

const fill = (ref: string, value: string) => ({ type: 'fill', ref, value })
const lostCard = (lines: string) => `${approvedOf(lines)}\n${taskTexts.formLost}`

it('goes to the start of a form that opens where it was left, once', () => {
  const last = ['[8] textbox "自我评价" = "踏实"', '[9] button "上一步"', '[10] button "提交"']
  const first = ['[1] textbox "姓名" = "周岚"', '[2] button "下一步"']
  const system = lostCard('姓名：周岚\n自我评价：踏实')
  const press = (...steps: ReturnType<typeof sees>[]) =>
    applicationScript({ ...turnOf(steps), system }).call?.input
  const back = { type: 'click', ref: '9' }
  expect(press(sees(...last))).toEqual({ actions: [back] })
  const seen = [sees(...last), did(back, '1. 点击「上一步」：完成'), sees(...first)]
  const onward = { type: 'click', ref: '2' }
  expect(press(...seen)).toEqual({ actions: [onward] })
  expect(press(...seen, did(onward, '1. 点击「下一步」：完成'), sees(...last))).not.toEqual({
    actions: [back],
  })
})

it('keeps a correction that came after the approved card, whatever the turns since were about', () => {
  const card = lostCard('应聘理由：想来。')
  const page = sees('[1] textbox "应聘理由" = "喜欢工程，也愿意从基层做起"')
  const correction = '应聘理由改成：喜欢工程，也愿意从基层做起'
  const turn = turnOf([page])
  const later = { ...turn, system: `${card}\n${turn.system}`, said: [correction, '继续'] }
  const back = { actions: [fill('1', '想来。')] }
  expect(applicationScript({ ...later, unshown: [correction, '继续'] }).call?.input).not.toEqual(
    back,
  )
  // A card has shown the form since: what its user has approved then holds.
  expect(applicationScript(later).call?.input).toEqual(back)
})

it('sets the switches and sliders of a form that is filled in anew as its card had them', () => {
  const form = sees(
    '[1] textbox "姓名" = "周岚"',
    '[2] switch "接受出差"',
    '[3] slider "沟通协作" = "60"',
    '[4] slider "抗压能力" = "60"',
    '[5] switch "接受岗位调剂"',
  )
  const card = lostCard('姓名：周岚\n接受出差：是\n沟通协作：80\n抗压能力：60\n接受岗位调剂：否')
  // The profile has learned something else from another form since.
  const turn = turnOf([form], '继续', { supplementary: { content: '接受岗位调剂：是' } })
  const actions = [fill('2', '是'), fill('3', '80')]
  const system = `${card}\n${turn.system}`
  expect(applicationScript({ ...turn, system }).call?.input).toEqual({ actions })
})

it('tells what no card has shown yet from what one has', () => {
  const said = (role: string, content: string) => ({ role, content })
  const shown = '申请表已经按档案填好，请核对后在确认卡片上选择。我不会自动提交。'
  const messages = [
    said('user', '邮箱改成 a@b.example'),
    said('assistant', shown),
    said('user', '专业改成哲学'),
    said('assistant', '网站要上传证件照。'),
    said('user', '继续'),
  ]
  const { unshown } = readTurn(ChatRequest.parse({ model: 'm', messages }))
  expect(unshown).toEqual(['专业改成哲学', '继续'])
})

it('asks once for a photo that its user has sent, though the page shows it as a picture alone', () => {
  const page = sees('[1] textbox "姓名" = "周岚"', '[2] file "证件照" (required)', '- 点击上传')
  const turn = (said: string[]): TurnView => ({
    ...turnOf([page], said.at(-1)),
    said,
    heard: ['网站要上传证件照。请在对话框里加上照片发给我。'],
    tools: new Set(['ask_user_question']),
  })
  const photo = '照片在这里\n（随消息附上：IMG_1.jpg）'
  const system = '- IMG_1.jpg（编号 7），photo'
  const sent = applicationScript({ ...turn([photo]), system })
  expect(sent.call?.input).toEqual({ actions: [{ type: 'upload', ref: '2', files: ['7'] }] })
  const later = applicationScript({ ...turn([photo, '继续']), system })
  expect(later.call?.name).not.toBe('request_user_action')
  expect(applicationScript(turn(['继续'])).call?.name).toBe('request_user_action')
})

it('asks for a whole date where each of its lists has only a part', () => {
  const lists = ['年', '月', '日'].map((part, at) => `[${at}] combobox "* 入党时间" = "${part}"`)
  const { questions } = next([sees(...lists)])!.input as { questions: object[] }
  expect(questions).toMatchObject([{ detail: '请写完整的日期，例如 2004-09-18。' }])
  expect(questions[0]).not.toHaveProperty('options')
})

it('answers a correction with what has come of it', () => {
  const form = (name: string) =>
    sees(`[1] textbox "姓名" = "${name}"`, '[2] textbox "籍贯" = "温州"')
  const card = { name: 'request_submission_confirmation', input: {}, result: '' }
  const said = '名字改成周兰，爱好写唱歌'
  const turn = turnOf([form('周岚'), form('周兰'), card], said)
  const system = `${turn.system}\n${taskTexts.filledIn}`
  const { text } = applicationScript({ ...turn, system, mayCall: false })
  expect(text).toMatch(/没有找到「爱好」[^]+^「姓名」改成了「周兰」。$/m)
})

it('is content with the month of a day where a field takes no more', () => {
  const fields = ['[1] textbox "出生年月" = "2004-05" (年月)', '[2] textbox "姓名"']
  expect(next([sees(...fields)])?.input).toEqual({ actions: [fill('2', '周岚')] })
})

it('takes the first of several answers for a list that takes one, and says so', () => {
  const towns = { job_intentions: [{ expected_city: '杭州、上海' }] }
  const list = (value: string) => sees(`[1] combobox "* 意向城市" = "${value}"`)
  const both = did(fill('1', '杭州、上海'), '1. 填写「* 意向城市」：完成，现在是「上海」')
  expect(next([list('请选择'), both, list('上海')], '继续', towns)?.input).toEqual({
    actions: [fill('1', '杭州')],
  })
  const offered = [sees('[1] combobox "* 意向城市" 可选：临渚、上海、杭州')]
  expect(next(offered, '「意向城市」应该怎么填？\n杭州，上海也行')?.input).toEqual({
    actions: [fill('1', '杭州')],
  })
  const open = turnOf(
    [sees('[1] combobox "* 意向城市" 可选：请选择、广州、深圳')],
    '意向城市都可以',
  )
  const said = '「意向城市」应该怎么填？\n不限'
  const { text, call } = applicationScript({ ...open, userText: said, said: [said] })
  expect(call?.input).toEqual({ actions: [fill('1', '广州')] })
  expect(text).toBe('「意向城市」你说「不限」，我选了「广州」。')
})

const jobs = {
  work_experience: [
    { company: '拾光传媒', position: '实习生', start_time: '2026-06', job_description: '写页面。' },
    { company: '图书馆', position: '助理', start_time: '2025-07' },
  ],
}

it('fills in a row for each job, and adds one where a list has fewer', () => {
  const row = (at: number) => [
    `[${at}1] textbox "开始时间"`,
    `[${at}2] textbox "单位名称"`,
    `[${at}3] textbox "岗位"`,
    `[${at}4] textbox "主要工作内容"`,
  ]
  expect(next([sees(...row(1), ...row(2), ...row(3))], '继续', jobs)?.input).toEqual({
    actions: [
      fill('11', '2026-06'),
      fill('12', '拾光传媒'),
      fill('13', '实习生'),
      fill('14', '写页面。'),
      fill('21', '2025-07'),
      fill('22', '图书馆'),
      fill('23', '助理'),
    ],
  })
  const add = { type: 'click', ref: '9' }
  const list = (...rows: string[]) => sees('- 实习经历', ...rows, '[9] button "+ 添加实习经历"')
  const press = did(add, '1. 点击「+ 添加实习经历」：完成')
  expect(next([list()], '继续', jobs)?.input).toEqual({ actions: [add] })
  // It has led nowhere.
  expect(next([list(), press, list()], '继续', jobs)?.input).not.toEqual({ actions: [add] })
})

it('keeps what a word of their own has changed, whatever else the page has to press by then', () => {
  const page = (...more: string[]) =>
    sees('[1] combobox "* 意向科室" = "信息科" 可选：人事科、信息科', ...more)
  const turn = turnOf([page('[2] button "收起"'), page()], '继续')
  const said = ['「意向科室」应该怎么填？\n人事科', '科室换成信息科', turn.userText]
  expect(applicationScript({ ...turn, said }).call?.name).not.toBe('act')
})

it('asks which boxes to tick where a site insists on some, and ticks those', () => {
  const shifts = ['早班 8:00-15:00', '中班 11:00-18:00', '晚班 15:00-22:30']
  const boxes = shifts.map((name, at) => `[${at + 1}] checkbox "${name}"`)
  const page = sees('- 可以上的班次*', ...boxes, '[4] button "提交报名"')
  const { questions } = next([page])!.input as { questions: object[] }
  const options = shifts.map((label) => ({ label }))
  expect(questions).toMatchObject([{ multiSelect: true, options }])
  const ticked = ['1', '3'].map((ref) => fill(ref, '是'))
  for (const said of [`${shifts[0]}；${shifts[2]}`, '早班和晚班']) {
    const call = next([page], `「可以上的班次」应该怎么填？\n${said}`)
    expect(call?.input).toEqual({ actions: ticked })
  }
})

it('asks for what a site refuses once it is sent, and takes no caption or count for a complaint', () => {
  const page = [
    '[1] textbox "身份证号" = "330106200409180025"',
    '- 身份证号码不正确',
    '[2] textbox "自我评价" = "踏实。"',
    '- 3 / 500',
    '- 二、教育情况',
    '[3] button "提交报名"',
  ]
  const card = approvedOf('姓名：周岚')
  const sent = {
    name: 'submit_application',
    input: { ref: '3' },
    result:
      '已点击，网页已把申请发出。请核对结果。\n\n网页有这些变化，其余不变：\n- 身份证号码不正确',
  }
  const refused = answering('提交报名', ['[1] 身份证号码不正确'], ...page)
  const turn = turnOf([sees(...page), sent, refused])
  const { call } = applicationScript({ ...turn, system: `${card}\n${turn.system}` })
  expect(call).toMatchObject({
    name: 'ask_user_question',
    input: { questions: [{ id: '身份证号', detail: '网页提示：身份证号码不正确' }] },
  })
  expect((call!.input as { questions: object[] }).questions).toHaveLength(1)
  // Another form has had it put right meanwhile: it is filled in, and shown before it is sent.
  const known = { basic_info: { ID_number: '330106200409180024' } }
  const { system, steps } = turnOf(turn.steps, '继续', known)
  const later = { ...turn, system: `${card}\n${system}` }
  const right = { actions: [fill('1', '330106200409180024')] }
  expect(applicationScript(later).call?.input).toEqual(right)
  const filled = did(right.actions[0]!, '1. 填写「身份证号」：完成')
  const now = sees(...page.map((line) => line.replace('180025', '180024')))
  const noted = { name: 'report_application_service_completed', input: {}, result: '' }
  const shown = applicationScript({ ...later, steps: [...steps, filled, now, noted] })
  expect(shown.call?.name).toBe('request_submission_confirmation')
})

it('has its user see to what they have wanted since they approved, where it fits nowhere', () => {
  const page = sees(
    '[1] textbox "* 姓名" = "周岚"',
    '[2] textbox "入学时间"',
    '[3] button "提交报名"',
  )
  const card = approvedOf('还空着：入学时间\n姓名：周岚')
  const tried = did(fill('2', '月初'), '1. 填写「入学时间」：失败，网页要具体到日')
  const cleared = {
    name: 'request_submission_confirmation',
    input: {},
    result: '和用户确认过的内容一致，不用再确认。请接着完成确认过的操作。',
  }
  const noted = { name: 'report_application_service_completed', input: {}, result: '' }
  const turn = turnOf([page, tried, tried, tried, page, noted, cleared], '入学时间改成月初')
  const reply = applicationScript({ ...turn, system: `${card}\n${turn.system}` })
  expect(reply.call).toMatchObject({
    name: 'request_user_action',
    input: { action: '填写入学时间' },
  })
})

it('presses the next step of an approved form no more once its site has refused the code there', () => {
  const page = (at: number) => [
    `[${at}] textbox "姓名" = "周岚"`,
    `[${at + 1}] textbox "* 验证码"`,
    `[${at + 2}] button "下一步"`,
  ]
  const press = did({ type: 'click', ref: '12' }, '1. 点击「下一步」：完成，网页提示：验证码错误！')
  const refused = answering('下一步', ['验证码错误！'], ...page(20))
  const card = approvedOf('姓名：周岚')
  const turn = turnOf([sees(...page(10)), press, refused], '已完成，请检查当前页面后继续。')
  const { call } = applicationScript({ ...turn, system: `${card}\n${turn.system}` })
  expect(call).toMatchObject({ name: 'request_user_action', input: { kind: 'captcha' } })
})

it.each(['您已报考“电气工程师”，每人限报一个岗位', '这个手机号上个月刚面试过，三个月后再来吧'])(
  'tells why a site takes no second application, and leaves it when it is given up: %s',
  (says) => {
    const card = approvedOf('姓名：周岚\n手机号：13800138000')
    const lines = [
      '[1] textbox "姓名" = "周岚"',
      '[2] textbox "手机号" = "13800138000"',
      '[3] button "提交报名"',
    ]
    const page = sees(...lines)
    const sent = {
      name: 'submit_application',
      input: { ref: '3' },
      result: `已点击，网页已把申请发出。请核对结果。\n\n网页有这些变化，其余不变：\n- ${says}\n[5] button "确定"\n点击「提交报名」以后还是这一页，网页说：\n- ${says}`,
    }
    const turn = turnOf([page, sent, answering('提交报名', [says], ...lines)])
    const { call } = applicationScript({ ...turn, system: `${card}\n${turn.system}` })
    expect(call).toMatchObject({ name: 'request_user_action', input: { kind: 'blocked' } })
    const told = applicationScript({
      ...turn,
      steps: [...turn.steps, { name: call!.name, input: { ...call!.input }, result: '待办已登记' }],
      mayCall: false,
    })
    expect(told.text).toContain(`它说「${says}」`)
    const givenUp = turnOf([page], '每人只能报一个，那这个不投了')
    expect(applicationScript(givenUp).call?.input).toMatchObject({ action: '关闭不投的任务' })
  },
)

it('asks about what a page has refused before it asks for the code that the page has lost with it', () => {
  const page = answering(
    '下一步',
    ['可报到日期格式不正确！'],
    '[1] textbox "可报到日期" = "看情况"',
    '[2] textbox "验证码"',
    '[3] button "下一步"',
  )
  const asked = next([page])
  expect(asked?.input).toMatchObject({
    questions: [{ id: '可报到日期', detail: '网页提示：可报到日期格式不正确！' }],
  })
  // What was answered in vain is for them to put right, and nothing else is asked meanwhile.
  const again = {
    ...turnOf([page]),
    said: ['「可报到日期（不接受看情况时）」应该怎么填？\n看情况'],
  }
  expect(applicationScript(again).call?.input).toMatchObject({ action: '改正网页没有接受的内容' })
})

it('asks again for what a page has refused as it was filled in, whatever its words', () => {
  const page = (score: string) =>
    sees(
      `[1] textbox "CET-4成绩" = "${score}"`,
      ...(score ? ['- 成绩应在0-710之间'] : []),
      '[2] button "下一步"',
    )
  const filled = did(
    fill('1', '很好'),
    '1. 填写「CET-4成绩」：失败，网页不接受填入的内容，提示：成绩应在0-710之间',
  )
  const press = did({ type: 'click', ref: '2' }, '1. 点击「下一步」：完成\n\n网页其余部分没有变化')
  expect(next([page(''), filled, page('很好'), press, page('很好')])?.input).toMatchObject({
    questions: [{ id: 'CET-4成绩', detail: '网页提示：成绩应在0-710之间' }],
  })
})

it('asks again before anything is approved for what the browser itself would not send', () => {
  const page = (link: string) =>
    sees(`[1] textbox "作品集链接"${link} (required)`, '[2] button "发送"')
  const filled = did(
    fill('1', '没有整理'),
    '1. 填写「作品集链接」：失败，网页不接受填入的内容，提示：请输入网址。',
  )
  const said = '「作品集链接」应该怎么填？\n没有整理'
  const { input } = next([page(''), filled, page(' = "没有整理"')], said)!
  expect(input).toMatchObject({
    questions: [{ id: '作品集链接', detail: '网页提示：请输入网址。' }],
  })
})

it('asks for a text as long as its site wants it, and leaves one that its user has made longer', () => {
  const short = { self_evaluation: { content: '做事踏实。' } }
  const page = (text: string) => sees(`[1] textbox "* 自我评价" = "${text}" (50-300字)`)
  expect(next([page('做事踏实。')], '继续', short)?.input).toMatchObject({
    questions: [
      {
        detail: '网页要写50-300字，现在是5字。',
        draft: '做事踏实。',
        keepAs: 'self_evaluation.content',
      },
    ],
  })
  const own = next([page('做事踏实，也愿意从基础做起。'.repeat(4))], '继续', short)
  expect(own?.name).toBe('report_application_service_completed')
})

it.each([
  ['外语语种及成绩', '英语六级548', '英语六级548'],
  ['英语六级分数', '英语六级548', '548'],
  ['母亲姓名及工作单位', '陈丽 退休', '陈丽 退休'],
  ['电子信箱', '跟简历一样', 'zhou@mail.example'],
  ['用200字以内介绍你自己', '随便写', undefined],
])('writes what was answered to 「%s」 as it was said: %s', (name, said, written) => {
  const known = { basic_info: { email: 'zhou@mail.example' } }
  const call = next([sees(`[1] textbox "* ${name}"`)], `「${name}」应该怎么填？\n${said}`, known)
  const filled = { actions: [fill('1', written ?? '')] }
  // Nothing is known of it yet: what the field takes is looked into before it is asked again.
  expect(call?.input).toEqual(written ? filled : { actions: [{ type: 'options', ref: '1' }] })
})

it('says that a site insists on what was skipped', () => {
  const page = sees('[1] textbox "* 为什么想来" (10-300字)')
  const look = did({ type: 'options', ref: '1' }, '1. 查看选项「* 为什么想来」：没有列出选项')
  const asked = (said: string) => next([page, look, page], said)?.input
  expect(asked('继续')).toMatchObject({ questions: [{ detail: '网页要写10-300字。' }] })
  const { questions } = asked('继续') as { questions: { question: string }[] }
  expect(asked(`${questions[0]!.question}\n已跳过`)).toMatchObject({
    questions: [{ detail: expect.stringContaining('网页必须填写') as string }],
  })
})

const sentBefore = ['照片\n（随消息附上：IMG_1.jpg）']
it.each([
  ['这是证件照\n（随消息附上：IMG_1.jpg）', [], '周岚'],
  ['证件照也传上去，用刚才那张', sentBefore, '周岚'],
  // The page has lost all.
  ['继续', sentBefore, ''],
])(
  'puts a photo into a form that lacks it, whatever was approved of: %s',
  (text, earlier, name) => {
    const system = `- IMG_1.jpg（编号 7），other\n主要内容已经填写并记录过。`
    const heard = ['网站要上传证件照。请在对话框里加上照片发给我。']
    const page = (value: string) =>
      sees(`[1] textbox "* 姓名" = "${value}"`, '[2] file "* 证件照"', '[3] button "提交报名"')
    const steps = [page(name), did(fill('1', '周岚'), '1. 填写「* 姓名」：完成'), page('周岚')]
    const view = { ...turnOf(steps, text), said: [...earlier, text], heard, system }
    const { input } = applicationScript(view).call!
    expect(input).toEqual({ actions: [{ type: 'upload', ref: '2', files: ['7'] }] })
  },
)

it('leaves a photo where it is as long as the rest of its form stands there', () => {
  const page = (name: string) => sees(`[1] textbox "* 姓名" = "${name}"`, '[2] file "* 证件照"')
  const step = (seen: string, said = '继续') => {
    const turn = turnOf([page(seen)], said)
    const system = `- IMG_1.jpg（编号 7），photo\n主要内容已经填写并记录过。\n${turn.system}`
    return applicationScript({ ...turn, system }).call?.input
  }
  const upload = { actions: [{ type: 'upload', ref: '2', files: ['7'] }] }
  expect(step('周岚')).not.toEqual(upload)
  expect(step('周岚', '换这张照片\n（随消息附上：IMG_1.jpg）')).toEqual(upload)
  // Nor is a form held back for it that its user has approved.
  const approved = approvedOf('姓名：周岚')
  const form = sees('[1] textbox "* 姓名" = "周岚"', '[2] file "* 证件照"', '[3] button "提交报名"')
  const turn = turnOf([form])
  const system = `${approved}\n- IMG_1.jpg（编号 7），photo\n主要内容已经填写并记录过。\n${turn.system}`
  expect(applicationScript({ ...turn, system }).call?.name).toBe('submit_application')
})

it('does not take up again what a list has taken of an answer', () => {
  const known = { skills: { languages: ['英语六级 568'] } }
  const page = sees('[1] textbox "* 外语水平" = "英语六级"')
  expect(next([page], '继续', known)?.name).toBe('report_application_service_completed')
})

it('sends nothing before it says what its user has wanted otherwise since they approved', () => {
  const form = sees('[1] textbox "现居城市" = "杭州"', '[2] button "投递"')
  const card = approvedOf('现居城市：杭州')
  const turn = turnOf([form], '现居城市改成上海')
  const { call } = applicationScript({ ...turn, system: `${card}\n${turn.system}` })
  expect(call?.input).toEqual({ actions: [fill('1', '上海')] })
  // The card has come after it, and says what the site has made of it.
  const approved = { ...turn, system: `${card}\n${turn.system}`, unshown: [] }
  expect(applicationScript(approved).call?.name).toBe('submit_application')
})

it('works out for each form what 随时 and 都行 mean there', () => {
  const open = {
    job_intentions: [{ expected_start_date: '随时' }],
    basic_info: { expected_work_cities: ['不限'] },
  }
  const filled = (line: string, said = '继续') => next([sees(line)], said, open)?.input
  const soon = '[1] combobox "最快到岗时间" 可选：请选择、两周内、一周内、毕业后入职'
  expect(filled(soon)).toEqual({ actions: [fill('1', '一周内')] })
  // A Thursday.
  const friday = { actions: [fill('1', '2026-11-13')] }
  expect(filled('[1] button "可到岗日期" = "选择日期"')).toEqual(friday)
  expect(filled('[1] textbox "最早什么时候能来" (required, 日期)')).toEqual(friday)
  expect(filled('[1] combobox "意向城市" 可选：广州、深圳')).toEqual({
    actions: [fill('1', '广州')],
  })
  const school = { education_background: [{ school: '云山大学', end_time: '2027-06' }] }
  const after = '「可报到日期」应该怎么填？\n毕业后随时'
  const july = { actions: [fill('1', '2027-07-01')] }
  expect(next([sees('[1] textbox "可报到日期"')], after, school)?.input).toEqual(july)
  const home = { basic_info: { current_residence: '无锡市', expected_work_cities: ['都可以'] } }
  const towns = sees('[1] combobox "意向城市" 可选：徐州、无锡')
  expect(next([towns], '继续', home)?.input).toEqual({ actions: [fill('1', '无锡')] })
  const weeks = sees('[1] combobox "最快到岗时间" 可选：两周内、毕业后入职')
  expect(next([weeks], after.replace('可报到日期', '最快到岗时间'), school)?.input).toEqual({
    actions: [fill('1', '毕业后入职')],
  })
  const two = sees('- * 意向工作城市（最多2个）', '[1] clickable "北京"', '[2] clickable "成都"')
  const any = '「意向工作城市（不接受上海时）」应该怎么填？\n都行'
  const shanghai = { basic_info: { expected_work_cities: ['上海'] } }
  expect(next([two], any, shanghai)?.input).toEqual({ actions: [{ type: 'click', ref: '1' }] })
  const transfer = sees('- 是否服从调剂', '[1] radio "否"', '[2] radio "是"')
  const said = '「是否服从调剂」应该怎么填？\n都行'
  expect(next([transfer], said)?.input).toEqual({ actions: [{ type: 'click', ref: '2' }] })
})

it('takes 同上 for what was answered right before, and 和籍贯一样 for that', () => {
  const page = sees('[1] textbox "籍贯"', '[2] textbox "户口所在地"', '[3] textbox "生源地"')
  const answers = { 籍贯: '杭州', 户口所在地: '同上', 生源地: '和籍贯一样' }
  const card = Object.entries(answers).map(([name, said]) => `「${name}」应该怎么填？\n${said}`)
  const all = { actions: ['1', '2', '3'].map((ref) => fill(ref, '杭州')) }
  expect(next([page], card.join('\n\n'))?.input).toEqual(all)
  const known = { basic_info: { hometown: '杭州' } }
  expect(next([page], '「生源地」应该怎么填？\n和籍贯一样', known)?.input).toEqual(all)
  const postcode = sees('[1] textbox "* 邮政编码"')
  const asked = next([postcode], '「爱好」应该怎么填？\n唱歌\n\n「邮政编码」应该怎么填？\n同上')
  expect(asked?.input).toEqual({ actions: [{ type: 'options', ref: '1' }] })
  const phone = { basic_info: { phone_number: '13900001111' } }
  const wechat = next([sees('[1] textbox "微信"')], '「微信」应该怎么填？\n同手机', phone)
  expect(wechat?.input).toEqual({ actions: [fill('1', '13900001111')] })
})

it.each(['我是预备党员', '改成预备党员，还没转正'])(
  'changes the one field that offers what somebody says of themselves: %s',
  (said) => {
    const page = sees(
      '[1] combobox "政治面貌" = "共青团员" 可选：共青团员、中共预备党员',
      '[2] textbox "邮箱" = "zhou@mail.example"',
    )
    expect(next([page], said)?.input).toEqual({ actions: [fill('1', '中共预备党员')] })
  },
)

it('asks closed lists which of them offers what somebody says of themselves', () => {
  const page = sees('[1] combobox "政治面貌" = "共青团员"', '[2] combobox "血型" = "O型"')
  const looks = { actions: ['1', '2'].map((ref) => ({ type: 'options', ref })) }
  expect(next([page], '我是预备党员')?.input).toEqual(looks)
  const seen = [
    '1. 查看选项「政治面貌」：完成，可选：共青团员、中共预备党员',
    '2. 查看选项「血型」：完成，可选：O型、A型',
  ]
  const looked = { ...did({}, seen.join('\n')), input: looks }
  expect(next([page, looked, page], '我是预备党员')?.input).toEqual({
    actions: [fill('1', '中共预备党员')],
  })
})

it('finds the opposite in a list that has shown what it offers', () => {
  const page = sees('[1] combobox "是否接受倒班" = "接受"')
  const seen = '1. 填写「是否接受倒班」：失败，没有「否」这个选项，现有：接受、不接受'
  const call = next([page, did(fill('1', '否'), seen), page], '不接受倒班了')
  expect(call?.input).toEqual({ actions: [fill('1', '不接受')] })
})

it('changes whatever says what its user calls wrong, but no score behind it', () => {
  const page = sees(
    '[1] textbox "英语水平" = "英语六级"',
    '[2] textbox "六级成绩" = "487"',
    '[3] textbox "证书" = "六级 487"',
  )
  const call = next([page], '没有六级，只有四级')
  expect(call?.input).toEqual({ actions: [fill('1', '英语四级')] })
})

it('takes one of several words out of a text, however they are parted', () => {
  const page = sees('[1] textbox "爱好" = "看书 跑步 做饭"')
  expect(next([page], '爱好不要跑步了')?.input).toEqual({ actions: [fill('1', '看书 做饭')] })
})

it('asks whose number it may call in an emergency, and for no table of relatives there', () => {
  const page = sees('[1] textbox "* 紧急联系人" = "王芳"', '[2] textbox "* 与本人关系"')
  const look = did({ type: 'options', ref: '2' }, '1. 查看选项「* 与本人关系」：没有列出选项')
  expect(next([page, look, page])?.input).toMatchObject({
    questions: [{ question: '「与本人关系」应该怎么填？' }],
  })
})

it('knows a wish again where its unit has a remark', () => {
  const page = sees('[1] textbox "* 期望年薪"', '- 万元（税前）')
  const known = { job_intentions: [{ expected_annual_salary: '15万' }] }
  expect(next([page], '继续', known)?.input).toEqual({ actions: [fill('1', '15')] })
})

it('asks for what stands beside a field where the site only says that something is wrong', () => {
  const page = answering(
    '下一步',
    ['[1] 身份证号码有误，请核对', '请完善标红的信息'],
    '[1] textbox "证件号码" = "330106200409180025" (required)',
    '[2] button "下一步"',
  )
  expect(next([page])?.input).toMatchObject({
    questions: [{ id: '证件号码', detail: '网页提示：身份证号码有误，请核对' }],
  })
})

it('offers no part of an answer as one', () => {
  const page = sees('[1] combobox "* 生源地"', '[2] button "投递"')
  const seen = '1. 查看选项「* 生源地」：完成，可选：北京市/…、陕西省/…'
  const look = did({ type: 'options', ref: '1' }, seen)
  const { questions } = next([page, look, page])!.input as { questions: object[] }
  expect(questions).toEqual([expect.not.objectContaining({ options: expect.anything() as object })])
})

it('puts what its user has said of a full mark in place of the one that a page begins with', () => {
  const page = sees('[1] textbox "高考总分" = "381"', '[2] textbox "高考满分" = "750"')
  const known = { supplementary: { content: '高考总分：381\n高考满分：480' } }
  expect(next([page], '继续', known)?.input).toEqual({ actions: [fill('2', '480')] })
})

it('offers what its user has typed into the page for their profile, on the next card and once', () => {
  const page = sees('[1] textbox "微信号" = "lin99"', '[2] textbox "* 班主任"')
  const look = did({ type: 'options', ref: '2' }, '1. 查看选项「* 班主任」：没有列出选项')
  const known = turnOf([page, look, page], '继续', { basic_info: { wechat: 'lin01' } })
  const turn = { ...known, system: `${ownAnswerLine('微信号', '"lin99"')}\n${known.system}` }
  const own = {
    question: '「微信号」应该怎么填？',
    detail: '你在网页上填的是「lin99」，档案里是「lin01」。',
    keepAs: 'basic_info.wechat',
    draft: 'lin99',
  }
  const asked = (said: string[]) => applicationScript({ ...turn, said }).call?.input
  expect(asked(['继续'])).toMatchObject({ questions: [{ id: '* 班主任' }, own] })
  const { questions } = asked([`${own.question}\nlin99`]) as { questions: object[] }
  expect(questions).toHaveLength(1)
})

it('empties a field again whose answer was none', () => {
  const page = sees('[1] textbox "现居城市" = "为什么要问"', '[2] button "投递"')
  const turn = turnOf([page], '「现居城市」应该怎么填？\n已跳过')
  const said = ['「现居城市」应该怎么填？\n为什么要问', turn.userText]
  expect(applicationScript({ ...turn, said }).call?.input).toEqual({ actions: [fill('1', '')] })
})
