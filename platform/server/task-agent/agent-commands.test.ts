import { setTimeout as sleep } from 'node:timers/promises'
import { expect, it } from 'vitest'
import { type GuardedPage, SubmissionGuard } from '@/platform/agent-pages'
import type { Attendant, PageRequest } from '@/platform/chromium/page-access'
import type { Tab } from '@/platform/server/task-browsers/tab'
import { testServer } from '@/platform/server/test-client'
import type { FilledIn } from '@/web/model/agents/cloud-commands'
import { createAgentCommands, type Turn } from './agent-commands'
import { createApprovals } from './approvals'
import { createSiteCodes } from './site-codes'

/** A page that says this as it is left, once something in it has been pressed. */
function pageWithLastWord(lastWord: PageRequest, shown: { isBusy: boolean }) {
  let attendant: Attendant | undefined
  const page = {
    url: 'https://jobs.example/form',
    destroyed: false,
    debugger: { on: () => () => {}, send: async () => ({}) },
    attend(given: Attendant) {
      attendant = given
      const none = async () => {}
      const ask = async (question: string) => [question.includes('hasRefused')]
      return { holdRequests: none, tell: () => {}, ask, bring: none }
    },
  } as unknown as GuardedPage
  const press = () => {
    attendant?.onTold('pressed ')
    return attendant?.onRequest(lastWord)
  }
  const aim = async () => {
    if (shown.isBusy) throw new Error('网页没有回应')
    return async () => {
      await press()
      if (!lastWord.whenAnswered) attendant?.onTold('new page')
    }
  }
  return { page, aim, press }
}

const sending: PageRequest = {
  url: 'https://jobs.example/submit',
  method: 'POST',
  headers: '',
  body: '',
  isDocument: false,
  isForm: false,
  isAside: false,
}

/** The commands of one task's agent, which has a form with a salary in front of it. */
function openForm(lastWord: PageRequest) {
  const server = testServer()
  const [task] = server.store.tasks.all()
  const [site, job] = ['https://jobs.example', task!.jobPosition!]
  const unseen: FilledIn[] = []
  const shown = { site, job, salary: '20000', window: '', isBusy: false, unseen }
  const { page, aim, press } = pageWithLastWord(lastWord, shown)
  const window = {
    send: async (method: string, { type }: { type?: string } = {}) => {
      if (type === 'mousePressed') await (await aim())()
      const value = method === 'Runtime.callFunctionOn' ? { x: 4, y: 4 } : shown.window
      return { result: { value }, object: { objectId: '1' } }
    },
    on: () => () => {},
  }
  const front = { url: `${site}/form`, nextDocument: async () => true, page: window }
  const salary = () => ({
    name: '期望月薪',
    value: shown.salary,
    kind: 'text',
    isRequired: false,
    options: [],
  })
  const approvals = createApprovals(server)
  const parts = {
    ...server,
    approvals,
    pages: {
      browserOf: () => ({ front: { ...front, url: `${shown.site}/form` } as unknown as Tab }),
      front: () => page,
      aim,
    },
    codes: createSiteCodes(
      () => new Date(0).toISOString(),
      () => SubmissionGuard.of(page),
    ),
    onCodeAsked: () => {},
    onInside: () => {},
    album: {
      note: async () => {},
      formIn: () => ({
        pages: [{ id: '1', title: '', groups: [{ title: '', fields: [salary()] }] }],
        texts: [`应聘职位：${shown.job}`],
        unseen: shown.unseen,
      }),
    },
  }
  const commands = createAgentCommands(
    parts as unknown as Parameters<typeof createAgentCommands>[0],
  )
  const input = { text: '', isUsers: true, approved: null, newFiles: [] }
  const turn: Turn = { taskId: task!.id, epoch: '', token: '', input, waitsForLogin: false }
  const ask = async (operation: 'submit' | 'save') => {
    const id = crypto.randomUUID()
    const value = { id, summary: '期望月薪：20000', operation, status: 'pending' }
    const hook = { action: 'task_hook', hook: 'confirmation', value }
    const answer = await commands.carryOut(turn, hook)
    return { answer, approve: () => approvals.approve(turn.taskId, id) }
  }
  return {
    shown,
    ask,
    turn,
    submit: () => commands.carryOut(turn, { action: 'cloud', step: 'submit', x: 1, y: 1 }),
    haveCodeSent: () => {
      const asked = { step: 'code', by: 'sms', to: '13800138000', backendNodeId: 1, button: 2 }
      return commands.carryOut(turn, { action: 'cloud', ...asked })
    },
    stop: () => SubmissionGuard.of(page).release(),
    /** Answers whether what the agent's own press would send leaves the page. */
    press,
    /** The agent looks at the form again, beside which the page says this. */
    look: (...texts: string[]) =>
      commands.carryOut(turn, { action: 'cloud', step: 'form', pages: [], texts }),
    cardNow: () => server.store.tasks.find(turn.taskId)!.submissionConfirmation!,
  }
}

it('sends only what its user has approved, for that step and once', async () => {
  const { shown, submit, ask } = openForm(sending)
  const declined = await ask('submit')
  await expect(submit()).rejects.toThrow('用户还没有确认')
  const draft = await ask('save')
  draft.approve()
  await expect(submit()).rejects.toThrow('用户还没有确认')
  declined.approve()
  await expect(submit()).rejects.toThrow('用户还没有确认')

  const card = await ask('submit')
  card.approve()
  shown.salary = '25000'
  await expect(submit()).rejects.toThrow('期望月薪：20000 → 25000')
  shown.salary = '20000'
  shown.site = 'https://other.example'
  await expect(submit()).rejects.toThrow('网站：')
  shown.site = 'https://jobs.example'
  const { job } = shown
  shown.job = '另一个职位'
  await expect(submit()).rejects.toThrow(`职位：${job}`)
  shown.job = job
  shown.unseen = [{ name: '推荐人', value: '周老师' }]
  await expect(submit()).rejects.toThrow('推荐人：（空） → 周老师')
  shown.unseen = [{ name: '月薪', value: '20000' }]
  expect((await ask('submit')).answer).toMatchObject({ isApproved: true })
  expect(await submit()).toMatchObject({ sent: 'yes' })
  await expect(submit()).rejects.toThrow('用户还没有确认')
  // Its site shows nothing of it, and may have it all the same.
  await expect(ask('submit')).rejects.toThrow('结果不明，不能再次提交')
}, 20_000)

it('lets nothing else out, whatever becomes of a press that its user has agreed to', async () => {
  const { shown, submit, ask, haveCodeSent, press } = openForm(sending)
  await haveCodeSent()
  expect(await press()).toBe(false)
  shown.isBusy = true
  await expect(haveCodeSent()).rejects.toThrow('网页没有回应')
  expect(await press()).toBe(false)
  const card = await ask('submit')
  card.approve()
  await expect(submit()).rejects.toThrow('网页没有回应')
  expect(await press()).toBe(false)
  shown.isBusy = false
  expect(await submit()).toMatchObject({ sent: 'yes' })
}, 20_000)

it('looks what has become of an application only once its site has answered', async () => {
  let answer = (_isAnswer: boolean) => {}
  const whenAnswered = (listener: typeof answer) => void (answer = listener)
  const { submit, ask } = openForm({ ...sending, whenAnswered })
  const card = await ask('submit')
  card.approve()
  const pressed = submit()
  const late = sleep(1000, 'still on its way')
  expect(await Promise.race([pressed, late])).toBe('still on its way')
  answer(true)
  expect(await pressed).toMatchObject({ sent: 'yes' })
})

it('leaves open what has become of an application where a stop comes before its site has answered', async () => {
  const { submit, ask, stop } = openForm({ ...sending, whenAnswered: () => {} })
  const card = await ask('submit')
  card.approve()
  setTimeout(stop, 500)
  expect(await submit()).toMatchObject({ sent: 'unclear' })
  await expect(submit()).rejects.toThrow('结果不明，不能再次提交')
})

it('tells a form that its site has refused from whatever comes after one that was taken', async () => {
  const { shown, turn, submit, ask, look } = openForm(sending)
  const beside = `应聘职位：${shown.job}`
  await look(beside, '期望月薪有误')
  expect(turn.isRefused).toBe(false)
  const card = await ask('submit')
  card.approve()
  await submit()
  await look('投递成功')
  expect(turn.isRefused).toBe(false)
  await look(beside)
  expect(turn.isRefused).toBe(false)
  await look(beside, '期望月薪有误')
  expect(turn.isRefused).toBe(true)
}, 20_000)

it('holds what was approved for what a site asks before it sends, once', async () => {
  const { shown, submit, ask } = openForm(sending)
  const card = await ask('submit')
  card.approve()
  await submit()
  shown.window = '报名信息提交后不得修改，确定提交吗？'
  shown.salary = '25000'
  await expect(submit()).rejects.toThrow('期望月薪：20000 → 25000')
  shown.salary = '20000'
  expect(await submit()).toMatchObject({ sent: 'yes' })
  await expect(submit()).rejects.toThrow('用户还没有确认')
}, 20_000)

it('waits for no request once a site asks something before it sends', async () => {
  const { shown, submit, ask } = openForm({ ...sending, url: 'https://jobs.example/log' })
  const card = await ask('submit')
  card.approve()
  const start = performance.now()
  const pressed = submit()
  setTimeout(() => (shown.window = '投递后不可修改，是否确认？'), 100)
  expect(await pressed).toMatchObject({ sent: 'no' })
  expect(performance.now() - start).toBeLessThan(3000)
})

it.each([
  '提交成功！是否继续投递其他职位？',
  '您已报名，是否查看我的报名？',
  '确定退出登录吗？',
  '',
])(
  'presses no more where a site asks something else: %s',
  async (text) => {
    const { shown, submit, ask } = openForm(sending)
    const card = await ask('submit')
    card.approve()
    await submit()
    shown.window = text
    await expect(submit()).rejects.toThrow('用户还没有确认')
  },
  20_000,
)

it('marks on the next card what is otherwise than on the approved one', async () => {
  const { shown, ask, cardNow } = openForm(sending)
  const card = await ask('submit')
  card.approve()
  shown.salary = '25000'
  const next = await ask('submit')
  expect(next.answer).toEqual({ isApproved: false, changes: ['期望月薪：20000 → 25000'] })
  expect(cardNow().consequences).toContain('期望月薪：20000 → 25000')
})

it('never presses again where nobody can tell what a page has sent as it was left', async () => {
  const { submit, ask } = openForm({
    ...sending,
    url: 'https://jobs.example/x',
    body: 'eJyrVkrOT0lVslIyVNJRSs7PLShKLS4GAC3yBYc=',
    isAside: true,
  })
  const card = await ask('submit')
  card.approve()
  expect(await submit()).toMatchObject({ sent: 'unclear' })
  await expect(submit()).rejects.toThrow('结果不明，不能再次提交')
  await expect(ask('submit')).rejects.toThrow('结果不明，不能再次提交')
}, 20_000)
