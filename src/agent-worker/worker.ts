import { z } from 'zod'
import { MessageToWorker, type RunMessage } from '@/web/model/agents/agent-messages'
import { createFormPages } from './form-pages'
import { noJournal, type AgentTelemetry, type JournalRun } from './journal'
import { createKeptFields } from './kept-fields'
import type { MainLine } from './main-line'
import { ModelFailure } from './model-failure'
import { createOwnAnswers } from './own-answers'
import { PageView } from './page/view'
import { createProfileNews } from './profile-news'
import type { ReadMaterial } from './read-material'
import { createTurn, type Turn, type TurnEnd } from './turn'

export interface WorkerParts {
  line: MainLine
  telemetry: AgentTelemetry | null
  revision: string
  /** How long the model may say nothing. */
  silence: number
  readMaterial: ReadMaterial
}

type Received<Type extends MessageToWorker['type']> = Extract<MessageToWorker, { type: Type }>

/** The login must not reach a file or a message, not even in words of the server's. */
function withoutToken<Value>(value: Value, { model }: RunMessage): Value {
  const text = JSON.stringify(value)
  return text?.includes(model.token)
    ? (JSON.parse(text.replaceAll(model.token, '[token]')) as Value)
    : value
}

const failureText = (error: unknown) =>
  error instanceof ModelFailure ? error.message : '助手运行出错，请重试'

/** Names the fault and its place for whoever runs the program, without any values. */
function nameFault(error: unknown): string {
  if (!(error instanceof Error)) return typeof error
  // A message may quote what was typed, in several lines.
  const [place = ''] = error.stack?.match(/at [^\n]*:\d+:\d+\)?$/m) ?? []
  return `${error.name} ${place}`.trim()
}

const RunName = z.object({ type: z.literal('run'), taskId: z.string(), epoch: z.string() })
const CallName = z.object({ type: z.enum(['splice', 'question-answer']), id: z.string() })

/** Runs the turns of all tasks side by side, at most one of each task. */
export function createWorker({ line, telemetry, revision, ...parts }: WorkerParts) {
  const turns = new Map<string, { turn: Turn; ended: Promise<void> }>()
  const formOf = createFormPages()
  const keptOf = createKeptFields()
  const ownOf = createOwnAnswers()
  const newsOf = createProfileNews()

  function beginJournal(run: RunMessage): JournalRun {
    if (run.kind !== 'application' || !telemetry) return noJournal
    const { taskId, ownerUid, epoch, title, url, text, profileId, model } = run
    const route = { provider: model.provider, model: model.model }
    const start = { epoch, title, url, text, profileId, revision, model: route }
    try {
      const journal = telemetry.begin(taskId, ownerUid, withoutToken(start, run))
      return {
        append: (frame) => journal.append(withoutToken(frame, run)),
        finish: (data) => journal.finish(withoutToken(data, run)),
      }
    } catch {
      return noJournal
    }
  }

  function report(run: RunMessage, journal: JournalRun, end: TurnEnd) {
    const { taskId, epoch } = run
    journal.finish(end)
    line.send({ type: 'result', taskId, epoch, ...end })
  }

  function reportFailure(run: RunMessage, journal: JournalRun, error: unknown) {
    const { taskId, epoch } = run
    const message = withoutToken(failureText(error), run)
    const fault = nameFault(error)
    journal.finish({ error: message, fault })
    line.send({ type: 'error', taskId, epoch, message, fault })
  }

  async function work(run: RunMessage, journal: JournalRun) {
    const { taskId } = run
    const files = run.attachments.map(({ name }) => name)
    const form = formOf(run.formId ?? taskId, files, run.form)
    const left = form.pages()
    for (const view of run.missed?.forms ?? []) {
      const seen = PageView.safeParse(view).data
      if (seen?.isForm) form.note(seen)
    }
    const own = ownOf(taskId, left, form.pages())
    const turn = createTurn(run, {
      line,
      journal,
      ...parts,
      form,
      kept: keptOf(run.formId ?? taskId, run.missed?.isTouched ? own : undefined),
      remembered: { own, profileNews: newsOf(taskId, run.profile) },
    })
    const ended = turn.work().then(
      (end) => report(run, journal, end),
      (error: unknown) => {
        if (turn.signal.aborted) report(run, journal, { text: '', endReason: 'stopped' })
        else reportFailure(run, journal, error)
      },
    )
    turns.set(taskId, { turn, ended })
    await ended
    if (turns.get(taskId)?.turn === turn) turns.delete(taskId)
  }

  async function startTurn(run: RunMessage) {
    const journal = beginJournal(run)
    await work(run, journal).catch((error: unknown) => reportFailure(run, journal, error))
  }

  async function stop(taskId: string) {
    const running = turns.get(taskId)
    running?.turn.stop()
    await running?.ended
  }

  async function reply(id: string, answer: () => Promise<unknown>) {
    const outcome = await answer().then(
      (result) => ({ result }),
      (error: unknown) => ({ error: error instanceof Error ? error.message : String(error) }),
    )
    line.send({ type: 'reply', id, ...outcome })
  }

  const splice = ({ taskId, epoch, text }: Received<'splice'>) => {
    const turn = turns.get(taskId)?.turn
    return turn?.epoch === epoch && !turn.signal.aborted ? turn.splice(text) : false
  }

  const answerQuestion = ({ taskId, callId, answers }: Received<'question-answer'>) =>
    turns.get(taskId)?.turn.questions.receive(callId, answers) ?? {
      accepted: false,
      continued: false,
    }

  async function handle(message: MessageToWorker) {
    switch (message.type) {
      case 'run':
        turns.get(message.taskId)?.turn.stop()
        await startTurn(message)
        break
      case 'stop':
        await stop(message.taskId)
        line.send({ type: 'stopped', taskId: message.taskId })
        break
      case 'splice':
        await reply(message.id, async () => ({ accepted: await splice(message) }))
        break
      case 'question-answer':
        await reply(message.id, async () => answerQuestion(message))
        break
      case 'browser-result':
        line.settle(message)
    }
  }

  /** Every run and every call is answered, even one that cannot be read. */
  function refuse(message: unknown) {
    const run = RunName.safeParse(message).data
    if (run) {
      const { taskId, epoch } = run
      line.send({ type: 'error', taskId, epoch, message: '任务内容无法读取，请更新客户端后重试' })
    }
    const call = CallName.safeParse(message).data
    if (call) line.send({ type: 'reply', id: call.id, error: '消息无法读取' })
  }

  return {
    async receive(message: unknown) {
      const known = MessageToWorker.safeParse(message)
      if (known.success) await handle(known.data)
      else refuse(message)
    },
    async close() {
      telemetry?.close()
      await Promise.all([...turns.keys()].map(stop))
    },
  }
}
