import { expect, it } from 'vitest'
import { pressOfUser, SENDING_IS_USERS } from '@/platform/page-controls/users-part.js'
import { toldOf } from '@/src/agent-worker/cloud-tools'
import { createFormPages } from '@/src/agent-worker/form-pages'
import { createPressAnswer } from '@/src/agent-worker/page/press-answer'
import { describeChanges, describePage, type PageView } from '@/src/agent-worker/page/view'
import { openingMessages, systemPrompt } from '@/src/agent-worker/prompts'
import { diceOf } from '@/src/agent-worker/testing-site'
import { openStranger } from '@/src/agent-worker/testing-strangers'
import type { RunMessage } from '@/web/model/agents/agent-messages'
import { coveredBy, saidForUser, sentTexts, stepHead } from '@/web/model/agents/model-texts'
import { describeForm } from '@/web/model/applications/filled-form'
import { applicationScript } from './application-script'
import { ChatRequest, readTurn } from './chat-request'

/** `SITES=3000` plays more applications, `SEED=17` shows one of them. */
const MOST = Number(process.env['SITES'] ?? 60)
const SEED = Number(process.env['SEED'] ?? 0)

const profile = JSON.stringify({
  basic_info: {
    name: '周岚',
    phone_number: '13800138000',
    email: 'zhou@example.com',
    current_residence: '南京市',
  },
  education_background: [{ school: '云山大学', major: '园林' }],
})
const TOOLS = ['ask_user_question', 'submit_application', 'request_code', 'act']
const [MOST_TURNS, MOST_STEPS] = [12, 60]

interface Input {
  actions?: { type: string; ref?: string; value?: string }[]
  ref?: string
  evidence?: string
  questions?: { question: string }[]
}

/** Only the last view of a page is whole, as an agent's program has it. */
function fitted(messages: { content: string }[]) {
  const isView = ({ content }: { content: string }) => /^网址：/m.test(content)
  const last = messages.findLastIndex(isView)
  return messages.map((one, at) =>
    at < last && isView(one) && one.content.length > SHORT_VIEW
      ? {
          ...one,
          content: `${one.content.slice(0, SHORT_VIEW)}（较早的结果已省略，需要时重新读取）`,
        }
      : one,
  )
}
const SHORT_VIEW = 400

/** A whole application in the cloud. Its user answers and approves, and does nothing in the page. */
function play(seed: number) {
  const site = openStranger(diceOf(seed))
  const form = createFormPages()('task')
  const filled = new Map<string, { name: string; value: string }>()
  const history: RunMessage['history'] = []
  const story: string[] = []
  const asked: string[] = []
  const told: string[] = []
  let answer = createPressAnswer()
  let seen: PageView | undefined
  let [cards, summary, listed] = [0, '', '']
  let [isApproved, isFilled, isStuck] = [false, false, false]

  function look(describe: (now: PageView) => string): string {
    const now = site.look()
    const text = describe(now)
    seen = now
    return text + answer.tell(now)
  }
  const changes = () => look((now) => describeChanges(seen, now))
  const note = () => form.note(site.look(), seen, filled)

  function takeStep({ type, ref = '', value = '' }: NonNullable<Input['actions']>[number]) {
    const [field, button] = [site.fieldOf(ref), site.find(ref)]
    const name = (field ?? button)?.name ?? ''
    if (type === 'wait') return `${stepHead('wait')}完成`
    const cover = site.coverOf(ref)
    if (cover) return `${stepHead(field ? 'fill' : 'click', name)}失败，${coveredBy(cover)}`
    if (type === 'options') return `${stepHead('options', name)}完成，没有列出选项`
    if (field) {
      field.value = value
      filled.set(ref, { name, value })
      return `${stepHead('fill', name)}完成`
    }
    if (!button) return `${stepHead('click')}失败，网页上没有这个元素`
    note()
    const done = site.press(ref, false)
    if (site.toast) answer.noteSaid(site.toast)
    const kept = `失败，${SENDING_IS_USERS}：${pressOfUser(name)}`
    const notice = site.toast && `，网页提示：${site.toast}`
    return stepHead('click', name) + (done === 'kept' ? kept : `完成${notice}`)
  }

  const tools: Record<string, (input: Input) => string> = {
    observe: () => look((now) => describePage(now)),
    act({ actions = [] }) {
      const last = actions.findLast(({ type }) => !['wait', 'options'].includes(type))
      if (last) answer.note(seen, last.type === 'click' ? last.ref : undefined)
      const lines = actions.map((one, at) => `${at + 1}. ${takeStep(one)}`)
      return `${lines.join('\n')}\n\n${changes()}`
    },
    submit_application({ ref = '' }) {
      note()
      const differences = form.changesSince('card')
      if (!isApproved || differences.length > 0) return `还没有确认：${differences.join()}`
      if (!site.find(ref) || site.coverOf(ref)) return '这个按钮现在点不到，请重新 observe'
      answer.note(seen, ref)
      const isSent = site.press(ref, true) === 'sent'
      if (isSent) isApproved = false
      const passed = site.toast ? [site.toast] : []
      if (site.toast) answer.noteSaid(site.toast)
      if (site.habits.isBrief) site.toast = ''
      const now = changes()
      return [isSent ? sentTexts.yes : sentTexts.no, ...toldOf(passed, now), now].join('\n\n')
    },
    report_application_service_completed() {
      isFilled = true
      return '完成'
    },
    resolve_user_action: () => '待办已清除',
  }
  /** Each ends the turn, and answers what its user says next. */
  const stops: Record<string, (input: Input) => string> = {
    request_submission_confirmation() {
      note()
      form.noteCard('card')
      summary = describeForm(form.pages(), true)
      cards += 1
      isApproved = true
      return '我已确认，请继续。'
    },
    ask_user_question({ questions = [] }) {
      const texts = questions.map(({ question }) => question)
      asked.push(...texts)
      told.push(JSON.stringify(questions))
      return texts.map((text) => `${text}\n${site.answerTo(text)}`).join('\n\n')
    },
    report_submission_success({ evidence = '' }) {
      listed = evidence
      return ''
    },
  }

  function runOf(text: string) {
    const card = { id: 'card', summary, operation: 'submit', status: 'approved' }
    return {
      kind: 'application',
      inCloud: true,
      text,
      title: '一家小店 · 岗位',
      url: 'https://strange.example/0',
      history,
      profile,
      attachments: [],
      newAttachments: [],
      serviceCompleted: isFilled,
      attention: null,
      confirmation: isApproved ? { id: 'card', approved: true } : null,
      confirmationState: isApproved ? card : null,
    } as unknown as RunMessage
  }

  /** Answers what its user says next; nothing once all is over. */
  function takeTurn(text: string): string {
    const run = runOf(text)
    const opening = openingMessages(run, new Date('2026-11-12T09:00:00+08:00'))
    const messages = [{ role: 'system', content: systemPrompt(run) }, ...opening] as {
      content: string
    }[]
    const ask = (choice?: string) => {
      const known = TOOLS.map((name) => ({ function: { name } }))
      const request = { model: '', messages: fitted(messages), tools: known, tool_choice: choice }
      return applicationScript(readTurn(ChatRequest.parse(request)))
    }
    const end = (words = '') => {
      story.push(`  » ${words}`)
      told.push(words)
      history.push({ role: 'user', text }, { role: 'assistant', text: words })
    }
    answer = createPressAnswer()
    seen = undefined
    for (let step = 0; step < MOST_STEPS; step++) {
      const { text: words = '', call } = ask()
      if (!call) {
        end(words)
        return ''
      }
      const { name, input } = call
      story.push(`  ${name} ${JSON.stringify(input)}`)
      const [use, stop] = [tools[name], stops[name]]
      const result = use?.(input) ?? '完成'
      const next = stop?.(input) ?? ''
      story.push(...result.split('\n').map((line) => `      ${line}`))
      const id = String(messages.length)
      const tool = { name, arguments: JSON.stringify(input) }
      const turns = [
        { role: 'assistant', content: words, tool_calls: [{ id, function: tool }] },
        { role: 'tool', tool_call_id: id, content: result },
      ]
      messages.push(...turns)
      if (use) continue
      end(ask('none').text)
      return next
    }
    isStuck = true
    return ''
  }

  let text: string = saidForUser.begin
  for (let turn = 0; text && turn < MOST_TURNS; turn++) {
    story.push(`» ${text}`)
    text = takeTurn(text)
  }
  return { seed, story, faults: faultsOf({ site, cards, asked, told, listed, isStuck }) }
}

interface Played {
  site: ReturnType<typeof openStranger>
  cards: number
  asked: string[]
  told: string[]
  listed: string
  isStuck: boolean
}

/** What a person would hold against it. */
function faultsOf({ site, cards, asked, told, listed, isStuck }: Played): string[] {
  const { habits, taken, refusal, fields } = site
  // What its server has refused is shown once more; nobody knows what comes behind a promise.
  const least = habits.checks ? 2 : 1
  const most = habits.promises ? least + 1 : least
  // Of whose field it speaks, its user is asked.
  const isNamed = habits.refuses && fields.some(({ name }) => refusal.includes(name))
  const isKnown = (text: string) =>
    fields.some((one) => one.isKnown && text === `「${one.name}」应该怎么填？`)
  const faults = {
    'no end': isStuck,
    'too many cards, or none': !isNamed && (cards < least || cards > most),
    'asked again': new Set(asked).size < asked.length,
    'asked what is known': !isNamed && asked.some(isKnown),
    'not sent once': taken.length !== (habits.refuses ? 0 : 1),
    'not listed as what it is': Boolean(listed) === habits.refuses,
    'refusal untold': habits.refuses && !told.join().includes(refusal),
  }
  return Object.entries(faults).flatMap(([name, isSo]) => (isSo ? name : []))
}

it('finds its way through sites whose buttons say nothing', () => {
  const games = Array.from({ length: SEED ? 1 : MOST }, (_, at) => play(SEED || at + 1))
  const wrong = games.filter(({ faults }) => faults.length > 0)
  const [least] = wrong.toSorted((one, other) => one.story.length - other.story.length)
  const shown = SEED ? games[0] : least
  if (shown) console.log(shown.story.join('\n'), shown.faults)
  expect(wrong.map(({ seed, faults }) => `${seed}: ${faults.join()}`)).toEqual([])
})
