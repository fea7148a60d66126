import { randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import { advancesBy, plainName } from '@/platform/page-controls/button-words.js'
import { DebuggingEndpoint } from '@/web/model/agents/agent-commands'
import type { RunMessage } from '@/web/model/agents/agent-messages'
import { askUserQuestionTool } from '@/web/model/agents/question'
import { applicationTools } from './application-tools'
import { readAttachmentTool } from './attachments'
import { cloudTools } from './cloud-tools'
import { fitContext, hasImage, withoutImages } from './context'
import { createConversation } from './conversation'
import { coordinatorTools } from './coordinator-tools'
import type { FormPages } from './form-pages'
import { isNothingLeft, noAnswerText, resumeTodo, urgeOn } from './go-on'
import { createInbox } from './inbox'
import type { JournalRun } from './journal'
import { type KeptFields, onlyUnchanged, openFields, tellingChanges } from './kept-fields'
import type { MainLine } from './main-line'
import type { ModelAnswer, ToolCall } from './model-client'
import { ModelFailure } from './model-failure'
import { askModel } from './model-turns'
import { createPageLink } from './page/link'
import { openPage } from './page/tools'
import { type PageView, textsOf } from './page/view'
import { openingMessages, type Remembered, systemPrompt } from './prompts'
import { ANSWERED_LATER, createQuestions } from './questions'
import type { ReadMaterial } from './read-material'
import { skillTool } from './skills'
import { assistantMessage, resultMessages, type CallDone } from './step-messages'
import type { AgentTool, AgentTools, ToolOutcome, ToolParts } from './tools'
import { userTools, type TurnOutcome } from './user-tools'
import { withUsersWord } from './users-word'

/** Without anything done on the page: a long form takes as many steps as it takes. */
const MOST_STEPS = { application: 40, conversation: 30 }
const LONGEST_TURN = 600
/** One that only looks between its words would be asked for ever. */
const MOST_URGES = 3
/** The same call failing the same way is no progress. */
const MOST_REPEATS = 3
/** The turn's lease ends with its report, and nothing can be saved after that. */
const SAVE_WITHIN = 5000

export interface TurnParts {
  line: MainLine
  journal: JournalRun
  /** The model may say nothing for this long. */
  silence: number
  form: FormPages
  kept: KeptFields
  remembered?: Remembered
  readMaterial: ReadMaterial
}

export interface TurnEnd extends TurnOutcome {
  text: string
  endReason: string
}

const cutShort: Record<string, string> = {
  length: '回答过长',
  'content-filter': '模型拒绝回答',
}

/** Notices when the agent runs against the same wall again and again. */
function createRepeatWatch() {
  let last = ''
  let count = 0
  return ({ call, outcome }: CallDone) => {
    const failure = outcome.isError ? JSON.stringify([call, outcome.text]) : ''
    count = failure && failure === last ? count + 1 : 1
    last = failure
    return failure !== '' && count >= MOST_REPEATS
  }
}

/** One turn of a task, from the user's input to the agent's last word. */
export function createTurn(
  run: RunMessage,
  { line, journal, silence, form, kept, remembered, readMaterial }: TurnParts,
) {
  const stopped = new AbortController()
  const over = new AbortController()
  const { signal } = stopped
  const conversation = createConversation(line, run, signal)
  const inbox = createInbox(() => questions.stopWaiting())
  const questions = createQuestions(inbox, signal, run.kind !== 'application')
  const told: TurnOutcome = {}
  /** What was filled in and holds something else by now; told once. */
  let findChanged = async () => ''
  const parts: ToolParts = { run, signal, ask: (command) => line.ask(run, command, signal) }
  let readsImages = true
  let userSpoke = run.userMessage
  /** The next step is, and what says so was shown to them. */
  let isUsers = false

  function linkToPages() {
    const endpoint = async () =>
      DebuggingEndpoint.parse(await parts.ask({ action: 'cdp_connect' })).endpoint
    return createPageLink(endpoint, AbortSignal.any([signal, over.signal]))
  }

  /** The assistant looks at sites, and leaves to the user what is theirs; forms are other agents'. */
  function browserTools(): AgentTools {
    const hands = openPage(parts, linkToPages(), { isGranted: () => false })
    const noForm = { ...form, notePage: async () => {} }
    const { request_user_action } = userTools(parts, hands.page, told, noForm)
    return { ...hands.tools, ...(request_user_action && { request_user_action }) }
  }

  function createTools(): AgentTools {
    const shared = { read_attachment: readAttachmentTool(run, readMaterial), ...skillTool(run) }
    const cards = { ask_user_question: questions.tool }
    if (run.kind !== 'application') {
      const own = { ...coordinatorTools(parts), ...shared }
      // The web workbench's assistant asks in words; cards there are the system's own.
      return run.inCloud ? { ...own, ...browserTools() } : { ...own, ...cards }
    }
    // What they have approved of names its files.
    const isGranted = () => userSpoke || run.inCloud === true || run.confirmation?.approved === true
    const hands = openPage(parts, linkToPages(), { isGranted }, async (ref) => {
      await notePage(ref)
      const leads = advancesBy(
        plainName(hands.page.seen?.nodes.find((one) => one.ref === ref)?.name),
      )
      const changed = (await findChanged()) || (leads && form.findUnpressed())
      if (changed) throw new Error(`先不离开这一步。${changed}`)
      hasPressed = true
    })
    /** Since it was last looked for changes: what they have brought is the agent's own doing. */
    let hasPressed = false
    function changesOn(view: PageView | undefined): string {
      const changed = view ? kept(view, hands.filled, hasPressed) : ''
      hasPressed = false
      return changed
    }
    findChanged = async () => changesOn(hands.page.seen && (await hands.page.peek()))
    /** For the next one, should this process end. Older clients don't know of it. */
    const keepForm = () =>
      parts.ask({ action: 'task_hook', hook: 'form', form: form.kept() }).catch(() => {})
    /** Keeps what stands in the form, for the user to see before it is sent, or before that is pressed. */
    async function notePage(ref?: string) {
      const view = await hands.page.peek()
      const pressed = view.nodes.find((node) => ref !== undefined && node.ref === ref)?.name
      const isForm = form.note({ ...view, pressed }, hands.page.seen, hands.filled)
      const unseen = form.unseen()
      if (!run.inCloud) await keepForm()
      else if (isForm || unseen.length > 0) {
        // Many messages go away when they are pressed.
        const pressable = view.nodes.flatMap(({ role, name }) => (role === 'clickable' ? name : []))
        const texts = [...textsOf(view), ...pressable, hands.page.passing].filter(Boolean)
        const known = { pages: form.pages(), texts, unseen, kept: form.kept() }
        await parts.ask({ action: 'cloud', step: 'form', ...known })
      }
    }
    /** Whoever helps the user with the answer sees what else the form lacks. */
    const ask: AgentTool = {
      ...questions.tool,
      async run(input, callId) {
        await notePage().catch(() => {})
        const view = hands.page.seen
        const open = view && openFields(view, JSON.stringify(input))
        if (open) kept(view, new Map([...hands.filled, ...open]))
        return questions.tool.run(input, callId)
      },
    }
    const leaving: AgentTools = {
      ask_user_question: ask,
      ...userTools(parts, hands.page, told, {
        ...form,
        notePage,
        async noteCard(id) {
          form.noteCard(id)
          if (!run.inCloud) await keepForm()
        },
        isFilled: () => hands.filled.size > 0,
        show: hands.findSpot,
      }),
      ...(run.inCloud && cloudTools(parts, hands, notePage)),
    }
    const changesSeen = () => changesOn(hands.page.seen)
    return {
      ...hands.tools,
      // What its user has changed is known before anything is filled in.
      observe: tellingChanges(hands.tools.observe!, changesSeen),
      act: tellingChanges(withUsersWord(hands.tools.act!, parts, hands.page), changesSeen),
      ...onlyUnchanged(leaving, findChanged),
      ...applicationTools(parts, () => hands.page.seen?.url ?? run.url),
      ...shared,
    }
  }

  const tools = createTools()
  const system = systemPrompt(run, remembered)
  const messages = openingMessages(run, new Date())

  async function runCall(call: ToolCall): Promise<CallDone> {
    // Some models number their calls from 0 in every answer.
    const callId = `call_${randomUUID()}`
    const tool = Object.hasOwn(tools, call.name) ? tools[call.name] : undefined
    conversation.call(callId, call.name, call.input)
    conversation.progress(tool?.trace ?? '正在思考')
    const outcome = tool
      ? await tool.run(call.input, callId).catch((error: unknown): ToolOutcome => {
          signal.throwIfAborted()
          return { text: error instanceof Error ? error.message : String(error), isError: true }
        })
      : { text: `没有名为 ${call.name} 的工具`, isError: true }
    conversation.result(callId, call.name, outcome)
    if (outcome.asks) {
      const cardId = `call_${randomUUID()}`
      conversation.call(cardId, askUserQuestionTool, { questions: outcome.asks })
      conversation.result(cardId, askUserQuestionTool, { text: ANSWERED_LATER })
    }
    journal.append({ kind: 'tool', name: call.name, input: call.input, result: outcome.text })
    return { callId, call, outcome }
  }

  async function runCalls(calls: ToolCall[]): Promise<CallDone[]> {
    const done: CallDone[] = []
    for (const call of calls) {
      // The page is the user's from here on.
      if (done.at(-1)?.outcome.handsOver) break
      done.push(await runCall(call))
    }
    return done
  }

  async function nextAnswer(mayCallTools: boolean, isUrged: boolean): Promise<ModelAnswer> {
    const { model: route } = run
    const shown = fitContext(readsImages ? messages : withoutImages(messages))
    const request = { route, system, messages: shown, tools, mayCallTools, signal, silence }
    try {
      return await askModel(request, conversation, isUrged)
    } catch (error) {
      const blamesImages = error instanceof ModelFailure && error.more.refusedContent
      if (!blamesImages || !shown.some(hasImage)) throw error
      readsImages = false
      return nextAnswer(mayCallTools, isUrged)
    }
  }

  function takeMail() {
    const texts = inbox.take()
    for (const text of texts) messages.push({ role: 'user', content: text })
    if (texts.length > 0) userSpoke = true
    return texts.length > 0
  }

  function finish({ text, finishReason }: ModelAnswer, reason?: string): TurnEnd {
    const isTold = text.trim() !== '' || isUsers
    if (!isTold) conversation.answer({ text: noAnswerText(run), reasoning: '' })
    const endReason = reason ?? cutShort[finishReason] ?? 'completed'
    // A desktop client tells the reason itself.
    if (run.inCloud && !isUsers && endReason !== 'completed') told.attention ??= resumeTodo()
    return { ...told, text: isTold ? text : noAnswerText(run), endReason }
  }

  /** It was asked to go on, and has called no tool again. */
  function finishIdle(first: ModelAnswer, last: ModelAnswer): TurnEnd {
    if (isNothingLeft(last)) return finish(first)
    if (run.kind === 'application') told.attention ??= resumeTodo()
    if (last.text.trim() === first.text.trim()) return finish(first)
    conversation.answer(last)
    return finish(last)
  }

  async function work(): Promise<TurnEnd> {
    const isStuck = createRepeatWatch()
    const most = MOST_STEPS[run.kind]
    let endsWith: string | undefined
    let mayCallTools = true
    let idle = 0
    /** What would have ended the turn before its work was done. */
    let urged: ModelAnswer | undefined
    /** Since anything has come of it. */
    let urges = 0
    for (let step = 1; ; step++) {
      if (takeMail()) {
        urged = undefined
        if (!endsWith) mayCallTools = true
      }
      conversation.progress('正在思考')
      const answer = await nextAnswer(mayCallTools, urged !== undefined)
      if (!urged || answer.calls.length > 0) conversation.answer(answer)
      journal.append({ kind: 'answer', ...answer })
      if (!mayCallTools || answer.calls.length === 0) {
        const changed = mayCallTools && !urged && (await findChanged().catch(() => ''))
        if (changed) {
          messages.push(assistantMessage(answer, []), { role: 'user', content: changed })
          continue
        }
        const urge = mayCallTools && !urged && urges < MOST_URGES && urgeOn(run, answer)
        const isOver = !inbox.hasMail() || endsWith
        if (isOver && urged) return finishIdle(urged, answer)
        if (isOver && mayCallTools && urges === MOST_URGES) return finishIdle(answer, answer)
        if (isOver && !urge) return finish(answer, endsWith)
        if (answer.text) messages.push(assistantMessage(answer, []))
        if (isOver && urge) {
          urged = answer
          urges += 1
          messages.push({ role: 'user', content: urge })
        }
        continue
      }
      urged = undefined
      const done = await runCalls(answer.calls)
      messages.push(assistantMessage(answer, done), ...resultMessages(done))
      void conversation.save()
      if (done.some(isStuck)) endsWith = '多次尝试没有进展'
      const movesOn = done.some(({ outcome }) => outcome.movesOn)
      idle = movesOn ? 0 : idle + 1
      if (movesOn) urges = 0
      if (!endsWith && (idle >= most - 1 || step >= LONGEST_TURN)) endsWith = '步骤已达上限'
      if (endsWith) {
        messages.push({ role: 'user', content: `${endsWith}。请说明已完成的部分和下一步。` })
      }
      isUsers = done.some((one) => one.outcome.handsOver === true)
      mayCallTools = !endsWith && !isUsers
    }
  }

  return {
    taskId: run.taskId,
    epoch: run.epoch,
    signal,
    questions,
    /** Takes a message into the turn; false when the turn has not got to it. */
    splice: inbox.offer,
    stop: () => stopped.abort(new DOMException('已停止', 'AbortError')),
    async work(): Promise<TurnEnd> {
      try {
        return await work()
      } finally {
        inbox.close()
        over.abort()
        if (!signal.aborted) await Promise.race([conversation.save(), sleep(SAVE_WITHIN)])
      }
    },
  }
}

export type Turn = ReturnType<typeof createTurn>
