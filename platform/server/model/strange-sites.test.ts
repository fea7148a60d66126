import { expect, it } from 'vitest'
import { createFormPages } from '@/src/agent-worker/form-pages'
import { createPressAnswer } from '@/src/agent-worker/page/press-answer'
import { describeChanges, describePage, type PageView } from '@/src/agent-worker/page/view'
import { openingMessages, systemPrompt } from '@/src/agent-worker/prompts'
import { diceOf } from '@/src/agent-worker/testing-site'
import { openStranger } from '@/src/agent-worker/testing-strangers'
import type { RunMessage } from '@/web/model/agents/agent-messages'
import { describeForm } from '@/web/model/applications/filled-form'
import { applicationScript } from './application-script'
import { ChatRequest, readTurn } from './chat-request'

/** `SITES=10000` plays more applications, `SEED=17` shows one of them. */
const MOST = Number(process.env['SITES'] ?? 300)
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
const MOST_TURNS = 12
const MOST_STEPS = 60

interface Action {
  type: string
  ref?: string
  value?: string
}

/** A whole application in the cloud, with a user who answers, approves and does nothing in the page. */
function play(seed: number) {
  const site = openStranger(diceOf(seed))
  const story: string[] = []
  const form = createFormPages()('task')
  let answer = createPressAnswer()
  const filled = new Map<string, { name: string; value: string }>()
  const history: RunMessage['history'] = []
  const asked: string[] = []
  const said: string[] = []
  let seen: PageView | undefined
  let [cards, isApproved, isFilled] = [0, false, false]
  let summary = ''
  let attention = ''
  let [listed, told] = ['', '']

  const changes = () => {
    const before = seen
    seen = site.look()
    return describeChanges(before, seen) + answer.tell(seen)
  }
  const note = () => void form.note(site.look(), seen, filled)

  function act(actions: Action[]): string {
    const last = actions.findLast(({ type }) => !['wait', 'options'].includes(type))
    if (last) answer.note(seen, last.type === 'click' ? last.ref : undefined)
    const lines = actions.map(({ type, ref = '', value = '' }, at) => {
      const [field, button] = [site.fieldOf(ref), site.find(ref)]
      const line = (name: string, rest: string) => `${at + 1}. ${name}：${rest}`
      if (type === 'wait') return line('等待', '完成')
      const cover = site.coverOf(ref)
      const name = (field ?? button)?.name ?? ''
      if (cover)
        return line(`${type === 'fill' ? '填写' : '点击'}「${name}」`, `失败，被「${cover}」挡住了`)
      if (type === 'options') return line(`查看选项「${field?.name}」`, '完成，没有列出选项')
      if (type === 'fill' && field) {
        field.value = value
        filled.set(ref, { name: field.name, value })
        return line(`填写「${field.name}」`, '完成')
      }
      if (!button) return line('点击', '失败，网页上没有这个元素')
      note()
      const done = site.press(ref, false)
      if (site.toast) answer.noteSaid(site.toast)
      const said = site.toast && `，网页提示：${site.toast}`
      const held = `失败，提交操作请由用户确认并手动完成：请用户点击网页上的「${button.name}」`
      return line(`点击「${button.name}」`, done === 'kept' ? held : `完成${said}`)
    })
    return `${lines.join('\n')}\n\n${changes()}`
  }

  function submit(ref: string): string {
    note()
    const differences = form.changesSince('card')
    if (!isApproved)
      return '用户还没有确认这次投递，请先用 request_submission_confirmation 请用户核对'
    if (differences.length > 0) return `和确认的不同：${differences.join()}`
    if (!site.find(ref) || site.coverOf(ref)) return '这个按钮现在点不到，请重新 observe'
    answer.note(seen, ref)
    const done = site.press(ref, true)
    if (done === 'sent') isApproved = false
    const head =
      done === 'sent' ? '已点击，网页已把申请发出。请核对结果。' : '已点击，但网页没有发出申请。'
    return `${head}\n\n${changes()}`
  }

  /** Of one turn. Answers what its user says next; nothing once all is over. */
  function takeTurn(text: string): string | undefined {
    const run = {
      type: 'run',
      kind: 'application',
      inCloud: true,
      taskId: 'task',
      epoch: '1',
      ownerUid: 1,
      text,
      title: '一家小店 · 岗位',
      url: 'https://strange.example/0',
      profile,
      profileId: 1,
      attachments: [],
      history,
      brief: false,
      userMessage: true,
      newAttachments: [],
      serviceCompleted: isFilled,
      confirmation: isApproved ? { id: 'card', approved: true } : null,
      confirmationState: isApproved
        ? { id: 'card', summary, operation: 'submit', status: 'approved' }
        : null,
      attention: attention ? { id: 'a', kind: 'action', action: attention, createdAt: '' } : null,
      viewport: null,
      model: { provider: 'local', model: 'scripted', baseURL: '', token: '' },
    } as unknown as RunMessage
    const opening = openingMessages(run, new Date('2026-11-12T09:00:00+08:00'))
    const messages: object[] = [{ role: 'system', content: systemPrompt(run) }, ...opening]
    const tools = TOOLS.map((name) => ({ function: { name } }))
    const ask = (choice?: string) =>
      applicationScript(
        readTurn(ChatRequest.parse({ model: '', messages, tools, tool_choice: choice })),
      )
    answer = createPressAnswer()
    seen = undefined
    const isLater = attention !== ''
    attention = ''
    let next: string | undefined
    for (let step = 0; step < MOST_STEPS; step++) {
      const reply = ask()
      const call = reply.call as { name: string; input: Record<string, any> } | undefined
      story.push(`  ${JSON.stringify(reply).slice(0, 400)}`)
      if (!call) {
        history.push({ role: 'user', text }, { role: 'assistant', text: reply.text ?? '' })
        told = reply.text ?? ''
        return undefined
      }
      let [result, isOver] = ['完成', false]
      const { name, input } = call
      if (name === 'observe') {
        seen = site.look()
        result = describePage(seen) + answer.tell(seen)
      } else if (name === 'act') result = act(input['actions'])
      else if (name === 'submit_application') result = submit(input['ref'])
      else if (name === 'report_application_service_completed') isFilled = true
      else if (name === 'report_submission_success') {
        listed = input['evidence']
        isOver = true
      } else if (name === 'request_submission_confirmation') {
        note()
        form.noteCard('card')
        summary = describeForm(form.pages(), true)
        cards += 1
        isOver = isApproved = true
        next = '我已确认，请继续。'
      } else if (name === 'ask_user_question') {
        const questions = input['questions'] as { id: string; question: string }[]
        asked.push(...questions.map(({ question }) => question))
        said.push(JSON.stringify(questions))
        // What a site wants in a form of its own its user learns from it.
        const saysOf = ({ question }: { question: string }) => {
          const field = site.fields.find((one) => question.includes(`「${one.name}`))
          if (!field) return question.includes('是否同意') ? '同意' : '是'
          return field.wants && !question.includes('不接受') ? field.says.slice(0, 2) : field.says
        }
        next = questions.map((one) => `${one.question}\n${saysOf(one)}`).join('\n\n')
        isOver = true
      } else if (name === 'resolve_user_action') result = '待办已清除'
      else {
        attention = String(input['action'] ?? input['instructions'] ?? input['summary'])
        isOver = true
      }
      story.push(...result.split('\n').map((line) => `      ${line}`))
      const id = String(messages.length)
      messages.push(
        {
          role: 'assistant',
          content: reply.text ?? '',
          tool_calls: [{ id, function: { name, arguments: JSON.stringify(input) } }],
        },
        { role: 'tool', tool_call_id: id, content: result },
      )
      if (!isOver) continue
      told = ask('none').text ?? ''
      story.push(`  » ${told}`)
      history.push({ role: 'user', text }, { role: 'assistant', text: told })
      return isLater && attention ? undefined : next
    }
    story.push('  no end')
    return undefined
  }

  let text: string | undefined = '请打开网页并填写申请表。'
  for (let turn = 0; text && turn < MOST_TURNS; turn++) {
    story.push(`» ${text}`)
    text = takeTurn(text)
  }
  const { habits, taken, refusal } = site
  // Whose field it names, its user is asked.
  const isNamed = habits.refuses && site.fields.some(({ name }) => refusal.includes(name))
  const least = habits.checks ? 2 : 1
  // Nobody knows what comes behind a promise, nor each wording of one.
  const most = habits.promises ? least + 1 : least
  const faults = [
    !isNamed && (cards < least || cards > most) && `${cards} cards`,
    asked.length > new Set(asked).size && 'asked again',
    !isNamed &&
      asked.some((name) =>
        site.fields.some((one) => one.isKnown && name === `「${one.name}」应该怎么填？`),
      ) &&
      'asked what is known',
    habits.refuses
      ? ![told, ...said].join().includes(refusal) && 'refusal untold'
      : taken.length !== 1
        ? `sent ${taken.length} times`
        : !listed && 'not listed',
    habits.refuses && listed && 'listed in spite of a refusal',
  ].filter(Boolean)
  return { seed, habits, story, faults, told }
}

it('finds its way through sites whose buttons say nothing', () => {
  const games = Array.from({ length: SEED ? 1 : MOST }, (_, at) => play(SEED || at + 1))
  const wrong = games.filter(({ faults }) => faults.length > 0)
  const kinds = new Map<string, typeof wrong>()
  for (const one of wrong)
    kinds.set(one.faults.join(), [...(kinds.get(one.faults.join()) ?? []), one])
  for (const [kind, all] of kinds) {
    const [least] = all.toSorted((one, other) => one.story.length - other.story.length)
    const { story, habits, seed } = least!
    const told = SEED
      ? story
      : story.filter((line) => !line.startsWith('      ') || /^ {6}(\d\.|已点|用户|- )/.test(line))
    console.log(
      `\n=== ${kind}: ${all.length} as ${seed}\n${told
        .slice(SEED ? 0 : -22)
        .map((line) => line.slice(0, 220))
        .join('\n')}`,
      JSON.stringify(habits),
    )
  }
  const counts: Record<string, number> = {}
  for (const { faults } of wrong) counts[faults.join()] = (counts[faults.join()] ?? 0) + 1
  console.log(counts, `${games.length - wrong.length} of ${games.length}`)
  expect(wrong.map(({ seed }) => seed)).toEqual([])
})
