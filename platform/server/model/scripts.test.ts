import { describe, expect, it, vi } from 'vitest'
import { pressOfUser, SENDING_IS_USERS } from '@/platform/page-controls/users-part.js'
import { testServer } from '@/platform/server/test-client'
import {
  cardHead,
  pageTexts,
  saidMeanwhile,
  sentTexts,
  stepHead,
  stepTexts,
  taskTexts,
} from '@/web/model/agents/model-texts'
import { changedText } from '@/web/model/applications/form-changes'
import { applicationScript } from './application-script'
import { readTurn, type Step, type TurnView } from './chat-request'
import { conversationScript } from './conversation-script'
import { askRealModel } from './real-model'

const turn = (userText: string, steps: Step[] = [], system = ''): TurnView => ({
  system,
  userText,
  told: '',
  heard: [],
  steps,
  said: [userText],
  unshown: [userText],
  remarks: [],
  tools: new Set(['ask_user_question']),
  mayCall: true,
  now: Date.parse('2026-11-12T09:00:00+08:00'),
})

const sees = (...lines: string[]): Step => ({
  name: 'observe',
  input: {},
  result: ['网址：https://jobs.example/apply', '标题：网申', ...lines].join('\n'),
})

it.each(['1', '。', ' ', '「', '(', '岗位，'])('answers any length of %j in no time', (part) => {
  const content = `把手机号改成${part.repeat(300_000)}`
  const asked = readTurn({ model: '', messages: [{ role: 'user', content }], tools: [] })
  // The processor's own time: a busy machine lets everybody wait.
  const start = process.cpuUsage()
  conversationScript(asked)
  applicationScript({ ...asked, steps: [sees('- textbox "手机号" [ref=e1]')] })
  const { user } = process.cpuUsage(start)
  expect(user / 1000).toBeLessThan(5000)
})

describe('the job assistant', () => {
  it.each([
    ['你好', /^你好！我是岚舟求职助手/],
    ['帮我写一首诗', /规则脚本应答，不是真正的大模型/],
  ])('answers %s', (text, expected) => {
    expect(conversationScript(turn(text)).text).toMatch(expected)
  })

  it.each([
    ['我最近有什么面试', 'list_calendar'],
    ['把周三的面试改到四点', 'list_calendar'],
    ['帮我把这三个岗位都投了', 'recommend_jobs'],
    ['我投了哪些岗位', 'application_status'],
  ])('looks at what "%s" is about', (text, name) => {
    expect(conversationScript(turn(text)).call?.name).toBe(name)
  })

  it('looks for the kind of job, not for how many', () => {
    const { call } = conversationScript(turn('帮我找三个北京的产品经理岗位'))
    expect(call).toEqual({ name: 'search_jobs', input: { query: '北京 产品经理' } })
  })

  it('starts nothing before the user has chosen a job', () => {
    const jobs = { items: [{ id: 3, title: '前端开发', company: '拾光传媒' }] }
    const found = { name: 'recommend_jobs', input: {}, result: JSON.stringify(jobs) }
    const card = (selected: string[]) => ({
      name: 'ask_user_question',
      input: {},
      result: JSON.stringify({ answers: [{ id: 'job', selected }] }),
    })
    const next = (...steps: Step[]) => conversationScript(turn('投递岗位', steps)).call
    expect(next(found)?.name).toBe('ask_user_question')
    expect(next(found, card([]))).toBeUndefined()
    expect(next(found, card(['前端开发 · 拾光传媒']))).toEqual({
      name: 'start_application',
      input: { jobId: 3 },
    })
  })

  it('applies to the job that was meant of those it found', () => {
    const items = ['杭州', '上海'].map((city, id) => {
      return { id, title: '前端开发', company: '拾光传媒', cities: [city] }
    })
    const found = { name: 'search_jobs', input: {}, result: JSON.stringify({ items }) }
    const heard = conversationScript(turn('帮我找前端岗位', [found])).text ?? ''
    const next = (text: string, ...steps: Step[]) =>
      conversationScript({ ...turn(text, steps), heard: ['不客气', heard] }).call
    expect(next('投递第二个')).toEqual({
      name: 'search_jobs',
      input: { query: '前端开发 拾光传媒' },
    })
    expect(next('投递第二个', found)).toEqual({ name: 'start_application', input: { jobId: 1 } })
    expect(next('2')).toBeUndefined()
    expect(next('投递一个岗位')?.name).toBe('recommend_jobs')
  })

  it('applies on the page that was named or has just been shown', () => {
    const url = 'https://jobs.example/job?id=3'
    const input = { url }
    expect(conversationScript(turn(`帮我投递 ${url}`)).call).toEqual({
      name: 'start_application',
      input,
    })
    const text = '投递这个岗位'
    const shown = { ...turn(text), said: [`看看 ${url}`, text], heard: ['已打开「校招」。'] }
    expect(conversationScript(shown).call).toEqual({ name: 'start_application', input })
    const asked = conversationScript({ ...shown, userText: '看看投递进度' })
    expect(asked.call?.name).toBe('application_status')
    expect(conversationScript({ ...shown, heard: ['不客气'] }).call?.name).toBe('recommend_jobs')
  })

  it.each([
    ['把我的手机号改成 138 0013-8111', { phone_number: '13800138111' }],
    ['我的手机号写错了，应该是 +86 13800138111 谢谢', { phone_number: '13800138111' }],
    [
      '手机改成13800138111，邮箱改成 a@b.example',
      { phone_number: '13800138111', email: 'a@b.example' },
    ],
    ['手机号改成 138', undefined],
  ])('corrects the profile: %s', (text, facts) => {
    const changes =
      facts && Object.fromEntries(Object.entries(facts).map(([key, v]) => [`basic_info.${key}`, v]))
    expect(conversationScript(turn(text)).call?.input).toEqual(changes && { changes })
  })

  it('tells ended applications from those under way', () => {
    const tasks = ['RUNNING', 'SUCCEEDED', 'CLOSED'].map((status) => {
      return { title: status, status, waitingLabel: '' }
    })
    const read = { name: 'application_status', input: {}, result: JSON.stringify(tasks) }
    expect(conversationScript(turn('我投了哪几家？谁回复了？')).call?.name).toBe(
      'application_status',
    )
    const { text } = conversationScript(turn('投递进度', [read]))
    for (const line of ['有 1 个', 'RUNNING：正在填写', 'SUCCEEDED：投递成功', 'CLOSED：已关闭']) {
      expect(text).toContain(line)
    }
  })
})

describe('the agent of an application', () => {
  const files = '## 可用附件\n\n- 林一舟.pdf（编号 7），resume'
  const form = sees('[1] textbox "姓名" = "林一舟"', '[2] file "简历"')

  it.each([
    ['继续', 'request_user_action'],
    ['帮我上传简历', 'act'],
  ])('leaves files to the user unless told otherwise: %s', (text, tool) => {
    expect(applicationScript(turn(text, [form], files)).call?.name).toBe(tool)
  })

  it('asks once more where their word has been for an earlier turn', () => {
    const actions = [{ type: 'upload', ref: '2', files: ['7'] }]
    const result = `1. 上传「简历」：失败，${stepTexts.notGranted}`
    const tried = { name: 'act', input: { actions }, result }
    const said = ['上传简历', '继续']
    const after = (steps: Step[]) =>
      applicationScript({ ...turn('继续', steps, files), said }).call?.name
    expect([after([form]), after([form, tried, form])]).toEqual(['act', 'request_user_action'])
  })

  it.each([
    ['近期证件照，2M以内，支持 jpg', true],
    ['一寸照.jpg', false],
  ])('asks for a photo until its user has chosen one in the page: %s', (below, isAsked) => {
    const photo = sees(
      '[1] textbox "姓名" = "林一舟"',
      '[2] file "证件照" (required)',
      `- ${below}`,
    )
    const { call } = applicationScript(turn('照片传好了，继续', [photo]))
    expect(JSON.stringify(call ?? '').includes('上传证件照')).toBe(isAsked)
  })

  it.each([
    ['点击上传', false],
    ['请上传证件照', true],
  ])('believes its user about a photo until the page asks for one: %s', (below, isAsked) => {
    const photo = sees(
      '[1] textbox "姓名" = "林一舟"',
      '[2] file "证件照" (required)',
      `- ${below}`,
    )
    const heard = ['网站要上传证件照。请在对话框里加上照片发给我。']
    const { call } = applicationScript({ ...turn('已完成', [photo]), heard, said: ['已完成'] })
    expect(JSON.stringify(call ?? '').includes('上传证件照')).toBe(isAsked)
  })

  it.each([
    [files, '请在对话框里加上照片'],
    [`${files}\n- 一寸照.jpg（编号 8），photo`, '我就传「一寸照.jpg」'],
  ])('offers the photo that it has', (known, told) => {
    const action = { kind: 'upload', action: '上传证件照' }
    const asked = { name: 'request_user_action', input: action, result: '' }
    const { text } = applicationScript({ ...turn('继续', [form, asked], known), mayCall: false })
    expect(text).toContain(told)
  })

  it('takes what was just sent for the résumé where none is known', () => {
    const others = '- 成绩单.pdf（编号 8），other\n- 周岚.pdf（编号 9），other'
    const reply = applicationScript(turn('上传这份\n（随消息附上：周岚.pdf）', [form], others))
    expect(reply.call?.input).toEqual({ actions: [{ type: 'upload', ref: '2', files: ['9'] }] })
  })

  it.each(['link', 'button'])(
    'goes on from an opening by its %s, and takes it for no form',
    (role) => {
      const page = sees(`- 岗位职责：写页面\n[1] ${role} "立即投递"`)
      const press = {
        name: 'act',
        input: { actions: [{ type: 'click', ref: '1' }] },
        result: '失败',
      }
      expect(applicationScript(turn('继续', [page])).call).toMatchObject({ input: press.input })
      const stuck = applicationScript(turn('继续', [page, press, page, press, page]))
      expect(stuck.text).toContain('没有我能填写的表单')
    },
  )

  it('asks in the cloud for the press that begins an application, and for no other', () => {
    const next = (name: string) => {
      const result = `失败，提交操作请由用户确认并手动完成：请用户点击网页上的「${name}」`
      const page = sees(`- 岗位职责：写页面\n[1] button "${name}"`)
      const steps = [page, { name: 'act', input: { actions: [] }, result }, page]
      const tools = new Set(['ask_user_question', 'submit_application'])
      return applicationScript({ ...turn('继续', steps), tools }).call?.input
    }
    expect(next('我要应聘')).toEqual({ kind: 'press', action: '点击我要应聘' })
    expect(next('提交申请')).not.toMatchObject({ kind: 'press' })
  })

  it('presses the way to the form once more where a press has led nowhere', () => {
    const page = sees('[1] link "申请这个职位"')
    const input = { actions: [{ type: 'click', ref: '1' }] }
    const press = { name: 'act', input, result: '1. 点击：失败，网页没有回应' }
    const next = (...steps: Step[]) => applicationScript(turn('继续', steps))
    expect(next(page, press, page).call).toEqual({ name: 'act', input })
    expect(next(page, press, page, press, page).text).toContain('没有我能填写的表单')
  })

  it('asks which of the openings of an announcement is meant, unless one is what its user wishes', () => {
    const page = sees(
      '- 某某银行招聘公告',
      ...['柜面服务岗 （200人）', '软件开发岗'].flatMap((name, at) => [
        `- 岗位${at + 1}：${name}`,
        '- 岗位职责：见公告',
        `[${at + 1}] button "报名"`,
      ]),
    )
    const next = (text: string, system = '') => applicationScript(turn(text, [page], system)).call
    const options = [{ label: '柜面服务岗' }, { label: '软件开发岗' }]
    expect(next('继续')?.input).toMatchObject({ questions: [{ options }] })
    const press = { actions: [{ type: 'click', ref: '2' }] }
    expect(next('「要投递的岗位」应该怎么填？\n软件开发岗')?.input).toEqual(press)
    const wish = { job_intentions: [{ intended_position: '软件开发' }] }
    expect(next('继续', `## 本轮档案\n\n${JSON.stringify(wish)}`)?.input).toEqual(press)
  })

  it('leaves it to its user which job of a list is meant, and fills in none of its filters', () => {
    const jobs = ['前端开发工程师', '产品经理', '测试工程师'].map(
      (name, at) => `[${at}] link "${name}"`,
    )
    const list = sees(
      '[7] textbox "青石软件招聘" (如 搜索职位)',
      '[8] combobox "排序" = "最新"',
      ...jobs,
    )
    const [, url = ''] = /网址：(\S+)/.exec(list.result) ?? []
    expect(applicationScript(turn('继续', [list], `岗位页面：${url}`)).call).toMatchObject({
      name: 'request_user_action',
      input: { action: '打开想投递的岗位' },
    })
  })

  it('finds the way back from a page that has forgotten which opening it was for', () => {
    const url = 'https://jobs.example/post/7'
    const system = `岗位页面：${url}\n主要内容已经填写并记录过。`
    const tools = new Set(['ask_user_question', 'submit_application'])
    const home = sees('- 2027年度春季校园招聘')
    // A page that is opened again has its form a little later.
    const wait = { name: 'act', input: { actions: [{ type: 'wait', ms: 2000 }] } }
    const seen = [home, ...[1, 2, 3].flatMap(() => [{ ...wait, result: '' }, home])]
    const next = (...steps: Step[]) =>
      applicationScript({ ...turn('继续', [...seen, ...steps], system), tools }).call
    expect(applicationScript({ ...turn('继续', [home], system), tools }).call).toEqual(wait)
    const back = { name: 'tabs', input: { operation: 'new', url } }
    expect(next()).toEqual(back)
    const opened = { ...back, result: '已打开' }
    expect(next(opened)?.name).toBe('observe')
    const opening = {
      ...sees('[1] button "我要应聘"'),
      result: `网址：${url}\n[1] button "我要应聘"`,
    }
    expect(next(opened, opening)?.input).toEqual({ actions: [{ type: 'click', ref: '1' }] })
  })

  it('opens the form of another site by itself, where a page only shows it', () => {
    const url = 'https://ats.example/form/7'
    const page = sees('- 花店学徒', `- 内嵌的另一个网站：${url}`)
    const wait = { name: 'act', input: { actions: [{ type: 'wait', ms: 2000 }] }, result: '' }
    const seen = [page, ...[1, 2, 3].flatMap(() => [wait, page])]
    const next = (...steps: Step[]) => applicationScript(turn('继续', [...seen, ...steps])).call
    const open = { name: 'tabs', input: { operation: 'new', url } }
    expect(next()).toEqual(open)
    expect(next({ ...open, result: '已打开' }, page)).toBeUndefined()
  })

  it('begins anew after a press that nobody saw to its end, for a site may say that it has it', () => {
    const tools = new Set(['ask_user_question', 'submit_application'])
    const next = (...steps: Step[]) =>
      applicationScript({ ...turn('继续', steps), tools, told: '（点击过提交，结果不明）' }).call
    const [opening, press] = [
      sees('[1] button "我要应聘"'),
      { name: 'act', input: { actions: [{ type: 'click', ref: '1' }] }, result: '1. 点击：完成' },
    ]
    expect(next(opening)).toMatchObject({ input: press.input })
    const refused = sees('- 您已报名该岗位，请勿重复报名。', '[2] button "确定"')
    expect(next(opening, press, refused)).toMatchObject({
      name: 'report_submission_success',
      input: { evidence: '已报名该岗位' },
    })
    const rule = '- 如您已报名该岗位，请勿重复报名。'
    const open = sees(rule, '[2] textbox "姓名"', '[3] button "提交申请"')
    expect(next(opening, press, open)?.name).toBe('hand_over_submission')
  })

  it('asks the client’s user whether a site has an application that its page has failed behind', () => {
    const told = '（点击过提交，结果不明）'
    const failed = { name: 'observe', input: {}, result: '招聘网页加载失败，请刷新后继续' }
    expect(applicationScript({ ...turn('我已提交', [failed]), told }).call).toMatchObject({
      name: 'request_operation_confirmation',
      input: { operation: 'received' },
    })
  })

  it('leaves a form alone that its user could not send, and says what the site has answered', () => {
    const page = sees(
      '[1] textbox "姓名"',
      '[2] button "提交申请"',
      '用户点击以后，网页新出现的文字：「实习经历不完整」',
    )
    const sent = turn('继续', [page], '之前交给用户的待办：完成投递')
    const { call } = applicationScript(sent)
    expect(call?.name).toBe('request_user_action')
    const done = { name: call!.name, input: { ...call!.input }, result: '' }
    const words = applicationScript({ ...sent, steps: [page, done], mayCall: false }).text
    expect(words).toContain('「实习经历不完整」')
  })

  it.each([
    [saidMeanwhile('「验证码错误」'), '提示「验证码错误」。请重新获取'],
    ['', '还没有显示投递成功。'],
  ])('asks for no second approval after a press that came to nothing: %s', (told, expected) => {
    const page = sees('[1] textbox "姓名" = "林一舟"', '[2] button "投递"')
    const wait = { name: 'act', input: { actions: [{ type: 'wait' }] }, result: '1. 等待：完成' }
    const sent = turn(
      '我已在网页上提交，请检查投递结果。',
      [wait, wait, wait, page],
      '之前交给用户的待办：完成投递',
    )
    const { call } = applicationScript({ ...sent, told })
    expect(call?.name).toBe('hand_over_submission')
    expect(JSON.stringify(call?.input)).toContain(expected)
  })

  it.each([
    ['线上服务暂时无法连接，请稍后重试', 'hand_over_submission'],
    [changedText(['姓名']), 'request_submission_confirmation'],
  ])('asks for another approval only where the form has changed: %s', (result, expected) => {
    const page = sees('[1] textbox "姓名" = "林一舟"', '[2] button "投递"')
    const handedOver = { name: 'hand_over_submission', input: {}, result }
    const card = `${cardHead({ status: 'approved' })}【基本信息】\n姓名：林一舟`
    const system = [card, taskTexts.approvedOnce, taskTexts.filledIn].join('\n')
    expect(applicationScript(turn('我已确认', [page, handedOver], system)).call?.name).toBe(
      expected,
    )
  })

  it('asks its user what a site has meant that shows no form any more after their press', () => {
    const page = sees('- 感谢您的关注', '- 您的应聘申请已受理，受理号 237470。')
    const wait = { name: 'act', input: { actions: [{ type: 'wait' }] }, result: '1. 等待：完成' }
    const text = '我已在网页上提交，请检查投递结果。'
    const steps = [wait, wait, wait, page]
    const { call } = applicationScript(turn(text, steps, '之前交给用户的待办：完成投递'))
    const summary = expect.stringContaining('受理号 237470')
    expect(call).toMatchObject({ input: { operation: 'received', summary } })
  })

  const taken = 'report_submission_success'
  const left = 'request_user_action blocked'
  it.each([
    ['thanks in place of the form', ['- 您的报名已提交，感谢参与！'], '', taken],
    ['thanks in passing', ['- 我的申请', '- 筛选中'], '提交成功', taken],
    ['when it will answer', ['[1] textbox "姓名"', '[2] button "投递"'], '三日内回复您', taken],
    ['thanks for a letter', ['[1] textbox "姓名"', '[2] button "寄出"'], '感谢您的来信', taken],
    ['its job in a list', ['- 宏达有限公司', '- 首页', '- 公告', '- 客服', '- 已投递'], '', taken],
    ['its job among one’s own', ['- 投递记录', '- 客服', '- 初筛中'], '', taken],
    ['another job in a list', ['- 首页', '- 我的', '- 公告', '- 仓管', '- 已投递'], '', 'act'],
    ['that a draft is kept', ['- 首页'], '草稿保存成功', 'act'],
    ['a list of jobs', ['- 宏达有限公司 人才招聘', '- 客服 3人'], '', 'act'],
    ['no', ['- 该职位已停止招聘，有机会再联系您'], '', 'act'],
    ['no in passing', ['[1] textbox "姓名"', '[2] button "投递"'], '您已报过名，请勿重复', left],
    ['a polite no', ['[1] textbox "姓名"', '[2] button "投递"'], '岗位已招满，感谢关注', left],
  ])('believes what a site answers to its user’s press: %s', (_, lines, said, expected) => {
    const system = `${taskTexts.title}宏达 · 客服\n之前交给用户的待办：完成投递`
    const sent = turn('已完成', [sees(...lines)], system)
    const told = said && saidMeanwhile(`「${said}」`)
    const { name, input } = applicationScript({ ...sent, told }).call!
    expect('kind' in input ? `${name} ${String(input.kind)}` : name).toBe(expected)
  })

  it.each([
    ['thanks that name a field', ['- 申请表已交到办公室，结果会发到您的邮箱。'], taken],
    ['an answer in words of its own', ['- 信寄到了'], taken],
    [
      'its front page',
      ['- 新鲜每一天', ...[2, 3, 4].map((at) => `[${at}] link "招工${at}"`)],
      'act',
    ],
  ])('takes for an answer to what was sent in the cloud: %s', (_, lines, expected) => {
    const filled = sees('[1] textbox "邮箱" = "lin@mail.example"', '[2] button "发给老板"')
    const result = `${sentTexts.yes}\n\n${sees(...lines).result.replace('/apply', '/')}`
    const press = { name: 'submit_application', input: { ref: '2' }, result }
    const system = `${cardHead({ status: 'approved' })}邮箱：lin@mail.example\n${taskTexts.approvedOnce}`
    const tools = new Set(['submit_application'])
    const { call } = applicationScript({ ...turn('继续', [filled, press], system), tools })
    expect(call?.name).toBe(expected)
  })

  it('sends what a site shows once more, whatever its button is called, unless that has thanked', () => {
    const person = { basic_info: { name: '林一舟', email: 'lin@mail.example' } }
    const card = `${cardHead({ status: 'approved' })}姓名：林一舟\n邮箱：lin@mail.example\n${taskTexts.approvedOnce}`
    const system = `${card}\n\n## 本轮档案\n\n${JSON.stringify(person)}`
    const filled = sees(
      '[1] textbox "姓名" = "林一舟"',
      '[2] textbox "邮箱" = "lin@mail.example"',
      '[3] button "封好信封"',
    )
    const next = (said: string) => {
      const shown = sees(said, '- 林一舟', '- lin@mail.example', '[4] button "投入信箱"').result
      const input = { ref: '3' }
      const press = { name: 'submit_application', input, result: `${sentTexts.yes}\n\n${shown}` }
      const tools = new Set(['submit_application'])
      return applicationScript({ ...turn('继续', [filled, press], system), tools }).call
    }
    expect(next('- 信封里是这些：')?.input).toEqual({ actions: [{ type: 'click', ref: '4' }] })
    expect(next('- 已收到您的来信：')?.name).toBe('report_submission_success')
  })

  it('tells what a site has against an application on its last look, whose button stands there still', () => {
    const answer = `${pageTexts.toUser}「这个手机号上周报过名啦，不用再报」`
    const page = sees('- 就这些，看一眼', '- 你叫什么：周岚', '[2] clickable "发给店长"', answer)
    const turnOfUser = turn('已完成', [page], '之前交给用户的待办：完成投递')
    const heard = ['请在网页上核对内容，然后点击「发给店长」。']
    // The bar with the button was drawn anew as well.
    const told = saidMeanwhile('「发给店长」')
    const { call } = applicationScript({ ...turnOfUser, heard, told })
    expect(call).toMatchObject({ name: 'request_user_action', input: { kind: 'blocked' } })
  })

  it('opens a page anew that waits for what was held back, and presses there no more', () => {
    const url = 'https://jobs.example/apply'
    const page = (button: string) => sees('[1] textbox "姓名" = "林一舟"', `[2] button ${button}`)
    const result = `1. ${stepHead('click', '发送中')}失败，${SENDING_IS_USERS}：${pressOfUser('发送 →')}`
    const press = { name: 'act', input: { actions: [{ type: 'click', ref: '2' }] }, result }
    const steps = [page('"发送 →"'), press, page('"发送中" (disabled)')]
    const next = (...more: Step[]) =>
      applicationScript(turn('继续', [...steps, ...more], taskTexts.page + url)).call
    const anew = { name: 'tabs', input: { operation: 'new', url } }
    expect(next()).toEqual(anew)
    const opened = { ...anew, result: '' }
    expect(next(opened, page('"发送 →"'))?.name).toBe('report_application_service_completed')
  })

  it('shows no second card for a last look, but where that wants a promise', () => {
    const person = { basic_info: { name: '林一舟', phone_number: '13800138000' } }
    const system = `之前交给用户的待办：完成投递\n\n## 本轮档案\n\n${JSON.stringify(person)}`
    const next = (...lines: string[]) => {
      const page = sees('- 林一舟', '- 13800138000', ...lines, '[2] button "确认提交"')
      return applicationScript(turn('已完成', [page], system)).call?.name
    }
    expect(next()).toBe('hand_over_submission')
    expect(next('[1] checkbox "本人承诺以上内容真实"')).not.toBe('hand_over_submission')
    const page = sees('- 林一舟', '- 13800138000', '[2] button "确认提交"')
    const again = { ...turn('已完成', [page], system), heard: ['请点击「确认提交」。'] }
    expect(applicationScript(again).call?.name).toBe('act')
  })

  it('leaves what the user has typed into the page over an older answer', () => {
    const earlier = '「现居城市」应该怎么填？\n北京'
    const next = (text: string, city: string) => {
      const page = sees(`[1] button "现居城市" = "${city}"`)
      const said = [earlier, '现居城市改成广州', text]
      return applicationScript({ ...turn(text, [page]), said }).call?.input
    }
    const change = { actions: [{ type: 'fill', ref: '1', value: '广州' }] }
    expect(next('我在网页里改好了，请继续', '上海')).not.toEqual(change)
    expect(next('继续', '北京')).toEqual(change)
    expect(next('现居城市改成广州', '上海')).toEqual(change)
  })

  it('asks for what has kept its user from the next page', () => {
    const told = saidMeanwhile('「第1行：是否统招不能为空！」')
    const page = sees('[1] combobox "是否统招" 可选：是、否', '[2] button "下一步"')
    const pressed = { ...turn('我已点击网页上的「下一步」，请继续。', [page]), told }
    expect(applicationScript(pressed).call?.input).toMatchObject({
      questions: [{ id: '是否统招', detail: '网页提示：第1行：是否统招不能为空！' }],
    })
  })

  it.each(['下一步', '进入填表'])('leaves a promise above %s to who has their own page', (name) => {
    const page = sees('[1] checkbox "本人承诺以上内容真实"', `[2] button "${name}"`)
    expect(applicationScript(turn('继续', [page])).call).toEqual({
      name: 'request_user_action',
      input: { kind: 'press', action: '勾选承诺再点击下一步', ref: '1' },
    })
  })

  it('fills in again what its user had put right in a page that has lost it', () => {
    const own = '「自我评价」= "踏实。\\n爱钻研。"'
    const asked = '「自我评价（不接受踏实时）」应该怎么填？\n踏实'
    const lost = {
      ...turn('继续', [sees('[1] textbox "* 自我评价" (50-300字)')], own),
      said: [asked],
    }
    expect(applicationScript(lost).call?.input).toEqual({
      actions: [{ type: 'fill', ref: '1', value: '踏实。\n爱钻研。' }],
    })
  })

  const upload = (file: string) => ({ actions: [{ type: 'upload', ref: '2', files: [file] }] })
  it.each([
    ['请把简历换成这份\n（随消息附上：新版.pdf）', upload('8')],
    ['简历附件换成 新版.pdf', upload('8')],
    ['换成我现在的简历', upload('7')],
    ['简历换成 没有的.pdf', { summary: '没有找到你说的文件，附件没有换。可以把它随消息发给我。' }],
    ['继续', {}],
  ])('puts another file into the form only when asked: %s', (text, expected) => {
    const known = `${files}\n- 新版.pdf（编号 8），other`
    const page = sees('[2] file "简历附件" = "旧.pdf"', '[3] button "提交申请"')
    const noted = { name: 'report_application_service_completed', input: {}, result: '' }
    expect(applicationScript(turn(text, [page, noted], known)).call?.input).toEqual(expected)
  })

  it('corrects what the user says is wrong, and tells what the form does not ask', () => {
    const text = '专业写错了，应该是计算机；期望城市改成上海'
    const page = (major: string) => sees(`[1] textbox "专业" = "${major}"`, '[2] button "提交申请"')
    expect(applicationScript(turn(text, [page('软件工程')])).call?.input).toEqual({
      actions: [{ type: 'fill', ref: '1', value: '计算机' }],
    })
    const noted = { name: 'report_application_service_completed', input: {}, result: '' }
    const answer = '期望城市改成上海\n\n「专业」应该怎么填？\n计算机'
    for (const said of [text, answer]) {
      expect(applicationScript(turn(said, [page('计算机'), noted])).call).toEqual({
        name: 'request_submission_confirmation',
        input: { summary: '申请表里没有找到「期望城市」，这项没有改。' },
      })
    }
  })

  it('asks for what a form requires and the profile lacks, then fills in the answer', () => {
    const page = sees(
      '[1] textbox "到岗时间" (required)',
      '[2] combobox "学制" = "请选择" (required) 可选：请选择、三年、四年',
    )
    const input = { actions: [{ type: 'options', ref: '1' }] }
    expect(applicationScript(turn('继续', [page])).call).toEqual({ name: 'act', input })
    const look = { name: 'act', input, result: '1. 查看选项「到岗时间」：完成，没有列出选项' }
    const asked = applicationScript(turn('继续', [page, look, page]))
    const options = [{ label: '三年' }, { label: '四年' }]
    expect(asked.call?.input).toMatchObject({ questions: [{ id: '到岗时间' }, { options }] })
    const answers = [{ id: '到岗时间', selected: [], custom: '下周一' }]
    const card = { name: 'ask_user_question', input: {}, result: JSON.stringify({ answers }) }
    expect(applicationScript(turn('继续', [page, card])).call?.input).toEqual({
      actions: [{ type: 'fill', ref: '1', value: '2026-11-16' }],
    })
  })

  it('offers the days of a month where a page wants a day and the profile tells none', () => {
    const known = '\n## 本轮档案\n\n{"education_background":[{"end_time":"2026-06"}]}'
    const page = sees('[1] textbox "毕业时间" (required)')
    const input = { actions: [{ type: 'fill', ref: '1', value: '2026-06' }] }
    const result = '1. 填写「毕业时间」：失败，网页要具体到日，而给出的日期没有写明'
    const fill = { name: 'act', input, result }
    const next = (...steps: Step[]) => applicationScript(turn('继续', steps, known)).call
    expect(next(page)?.input).toEqual(input)
    expect(next(page, fill, page, fill, page)?.input).toMatchObject({
      questions: [{ options: [{ label: '2026-06-30' }, { label: '2026-06-01' }] }],
    })
  })

  it('asks for the whole date where its lists want a day and the profile tells none', () => {
    const known = '\n## 本轮档案\n\n{"basic_info":{"date_of_birth":"2004-03"}}'
    const lists = ['[1] combobox "出生日期" = "2004"', '[2] combobox "出生日期" = "3"']
    const page = sees(...lists, '[3] combobox "出生日期" = "日"', '- 请选择出生日期')
    const input = { actions: [{ type: 'fill', ref: '1', value: '2004-03' }] }
    const result = '1. 填写「出生日期」：失败，网页不接受填入的内容，提示：请选择出生日期'
    const fill = { name: 'act', input, result }
    const days = { actions: [{ type: 'options', ref: '3' }] }
    const look = { name: 'act', input: days, result: '1. 查看选项「出生日期」：完成，可选：1、2' }
    const steps = [page, fill, page, fill, page, look, page]
    const asked = applicationScript(turn('继续', steps, known)).call
    const question = '「出生日期（不接受2004-03时）」应该怎么填？'
    expect(asked?.input).toMatchObject({ questions: [{ question }] })
    const kept = known.replace('2004-03', '2004-03-18')
    const told = turn(`${question}\n2004-03-18`, [page], kept)
    expect(applicationScript(told).call?.input).toEqual({
      actions: [{ type: 'fill', ref: '1', value: '2004-03-18' }],
    })
  })

  it('gives each of two lists of one name the answer that it offers', () => {
    const page = sees(
      '[1] combobox "籍贯" = "江苏省" 可选：江苏省、浙江省',
      '[2] combobox "籍贯" (required) 可选：南京市、徐州市',
    )
    const text = '「籍贯」应该怎么填？\n徐州市'
    const said = ['「籍贯」应该怎么填？\n江苏省', text]
    const actions = [{ type: 'fill', ref: '2', value: '徐州市' }]
    expect(applicationScript({ ...turn(text, [page]), said }).call?.input).toEqual({ actions })
  })

  it('chooses the first of several towns that a list for one of them offers', () => {
    const profile = '## 本轮档案\n\n{"basic_info":{"expected_work_cities":["苏州","杭州"]}}'
    const fills = (page: Step, ...steps: Step[]) =>
      applicationScript(turn('继续', [page, ...steps], profile)).call?.input
    const listed = sees('[1] combobox "意向城市" = "请选择" 可选：请选择、北京市、杭州市')
    const input = (value: string) => ({ actions: [{ type: 'fill', ref: '1', value }] })
    expect(fills(listed)).toEqual(input('杭州市'))
    const own = sees('[1] combobox "意向城市" = "请选择"')
    expect(fills(own)).toEqual(input('苏州、杭州'))
    const result = '1. 填写「意向城市」：没有「苏州、杭州」这个选项，现有：北京、杭州'
    expect(fills(own, { name: 'act', input: input('苏州、杭州'), result }, own)).toEqual(
      input('杭州'),
    )
  })

  it('asks for another answer where the form has no room for the one of the profile', () => {
    const page = sees('[1] button "现居城市" = "请选择"', '- 请填写：现居城市')
    const profile = '## 本轮档案\n\n{"basic_info":{"current_residence":"武汉"}}'
    const next = (...steps: Step[]) =>
      applicationScript(turn('继续', [page, ...steps], profile)).call
    const input = { actions: [{ type: 'fill', ref: '1', value: '武汉' }] }
    expect(next()?.input).toEqual(input)
    const tries = [1, 2].flatMap(() => [{ name: 'act', input, result: '' }, page])
    const look = {
      name: 'act',
      input: { actions: [{ type: 'options', ref: '1' }] },
      result: '1. 查看选项「现居城市」：完成，可选：北京、上海',
    }
    expect(next(...tries)).toEqual({ name: 'act', input: look.input })
    tries.push(look, page)
    const detail = '网页没有接受「武汉」，请按网页上的选项回答。'
    const options = [{ label: '北京' }, { label: '上海' }]
    expect(next(...tries)?.input).toMatchObject({ questions: [{ detail, options }] })
    const spare =
      '{"basic_info":{"current_residence":"武汉"},"supplementary":{"content":"现居城市（不接受武汉时）：上海"}}'
    const later = turn('继续', [page, ...tries.slice(0, -2)], `## 本轮档案\n\n${spare}`)
    expect(applicationScript(later).call?.input).toEqual({
      actions: [{ type: 'fill', ref: '1', value: '上海' }],
    })
    const answers = [{ id: '现居城市', selected: [], custom: '上海' }]
    const card = { name: 'ask_user_question', input: {}, result: JSON.stringify({ answers }) }
    expect(next(...tries, card)?.input).toEqual({
      actions: [{ type: 'fill', ref: '1', value: '上海' }],
    })
  })
})

it('serves the model to its user only, whole or in pieces', async () => {
  const { call, signIn } = testServer()
  const path = '/desktop-agent/assistant/llm/chat/completions'
  const body = { model: 'scripted', messages: [{ role: 'user', content: '谢谢' }] }
  expect((await call('POST', path, body)).status).toBe(401)
  const answer = await call('POST', path, body, await signIn())
  expect(answer.choices).toMatchObject([{ message: { content: '不客气，祝你求职顺利！' } }])
})

it('joins what a model of one’s own would get in several messages of one side', async () => {
  const asked = vi.fn<(url: string, request: RequestInit) => Promise<Response>>(async () =>
    Response.json({}),
  )
  vi.stubGlobal('fetch', asked)
  const said = (role: string, content: string) => ({ role, content })
  const messages = [said('system', '规则'), said('user', '现在几点'), said('user', '微信填lin99')]
  const model = { url: 'http://model.example/v1', name: 'own' }
  await askRealModel(model, { messages }, new AbortController().signal)
  vi.unstubAllGlobals()
  expect(JSON.parse(asked.mock.lastCall![1].body as string)).toMatchObject({
    messages: [said('system', '规则'), said('user', '现在几点\n\n微信填lin99')],
  })
})

it('asks a model of one’s own with its own key, and tells only the terminal what is wrong with that', async () => {
  const provider = testServer()
  const url = `${await provider.listen()}/api/desktop-agent/assistant/llm/`
  const path = '/desktop-agent/assistant/llm/chat/completions'
  const body = { model: 'any', messages: [{ role: 'user', content: '谢谢' }] }
  const ask = async (key: string) => {
    const { call, signIn, printed } = testServer({ realModel: { url, key, name: 'own' } })
    return { ...(await call('POST', path, body, await signIn())), printed: printed.join('\n') }
  }
  expect(await ask(await provider.signIn())).toMatchObject({ status: 200, model: 'own' })
  const refused = await ask('wrong')
  expect(refused).toMatchObject({ status: 403, message: '模型服务的设置有误，请联系管理员' })
  expect(refused.printed).toContain('请检查 LANZHOU_MODEL_KEY')
  await provider.close()
})
