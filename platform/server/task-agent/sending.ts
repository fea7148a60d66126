import { setTimeout as sleep } from 'node:timers/promises'
import { asksAgain, isDone, type Passage, SubmissionGuard } from '@/platform/agent-pages'
import { isNoAnswer } from '@/platform/chromium/page-access'
import { evaluate, pageCall } from '@/platform/chromium/protocol'
import windowAt from '@/platform/page-controls/window-at.js?in-page'
import windowOver from '@/platform/page-controls/window-over.js?in-page'
import type { ServerParts } from '@/platform/server/parts'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import type { SubmitResult } from '@/web/model/agents/cloud-commands'
import { IN_DOUBT } from '@/web/model/agents/model-texts'
import { changedText } from '@/web/model/applications/form-changes'
import type { Turn } from './agent-commands'
import type { Approvals, ShownForm } from './approvals'
import lastLook from './in-page/last-look.js?in-page'
import type { Approval } from './kinds'
import type { TaskPages } from './task-pages'

const SENDS_WITHIN = 5000
/** Some pages wait before they send anything, or ask their site first. */
const SENDS_LATE = 20_000
const SENDS_AT_LAST = 60_000
const BETWEEN_LOOKS = 50
const BETWEEN_LATE_LOOKS = 500
/** A page that is busy with the press gives its answer later. */
const LOOKS_WITHIN = 300
/** What a site answers at once. */
const ANSWERS_WITHIN = 2000

const NOT_APPROVED = '用户还没有确认这次投递，请先用 request_submission_confirmation 请用户核对'
export const UNCLEAR = `${IN_DOUBT}，不能再次提交。请用 hand_over_submission 请用户在官网核对是否已收到申请`

const SHORTEST_ANSWER = 4

/** Whether a page shows what was approved once more, and doesn't say that it has it. */
function repeats(text: string, { form }: Approval): boolean {
  const fields = form.flatMap(({ groups }) => groups.flatMap((group) => group.fields))
  const told = fields.map(({ value }) => value).filter(({ length }) => length >= SHORTEST_ANSWER)
  const shown = told.filter((value) => text.includes(value))
  return shown.length > 1 && shown.length * 2 > told.length && !isDone(text)
}

/** What the agents' guard and a page that moves on cut off themselves. */
const GIVEN_UP = 'net::ERR_ABORTED'

/**
 * Whether a page's request, or its next document, has been lost since on its way there or back, and what the
 * site has said in a window of the browser's.
 */
function watchAnswers({ page }: TaskBrowser['front']) {
  const answers = { isLost: false, notice: '' }
  const stops = [
    page.on('Network.loadingFailed', ({ type, errorText }) => {
      if (/^(Document|Fetch|XHR)$/.test(type) && errorText !== GIVEN_UP) answers.isLost = true
    }),
    page.on('Network.responseReceived', ({ type, response }) => {
      if (/^(Document|Fetch|XHR)$/.test(type) && isNoAnswer(response.status)) answers.isLost = true
    }),
    page.on('Page.javascriptDialogOpening', ({ type, message }) => {
      if (type === 'alert') answers.notice ||= message
    }),
  ]
  return { answers, stop: () => stops.forEach((stop) => stop()) }
}

/** What a page may answer to the press in place of sending anything. */
interface Answers {
  asks: () => Promise<boolean>
  refuses: () => Promise<boolean>
}

/** Whoever presses again before the page has done with the press has it sent twice. */
async function whenDone(passage: Passage, { asks, refuses }: Answers): Promise<void> {
  const start = performance.now()
  while (passage.sent !== 'yes' && !passage.isShut) {
    const waited = performance.now() - start
    const isLate = waited > SENDS_WITHIN
    if (waited > (passage.isAsking ? SENDS_AT_LAST : SENDS_LATE)) return
    if (isLate && !passage.isAsking && (await refuses())) return
    await sleep(isLate ? BETWEEN_LATE_LOOKS : BETWEEN_LOOKS)
    if (passage.sent === 'no' && (await asks())) return
  }
}

const noted = { yes: 'sent', no: null, unclear: 'unclear' } as const

/** What a press has used, and the page that it was on. */
interface Used {
  approval: Approval
  url: string
  hadFields: boolean
}

interface Parts extends Pick<ServerParts, 'store'> {
  pages: TaskPages
  approvals: Approvals
  formOf: (task: StoredTask) => ShownForm
}

/** Presses what the user has approved. Whatever becomes of this server, it never sends twice. */
export function createSending({ store, pages, approvals, formOf }: Parts) {
  /** By turn: what its first press has used, as long as its site may ask once more. */
  const used = new WeakMap<Turn, Used | null>()
  const taskOf = ({ taskId }: Turn) => store.tasks.find(taskId)!

  /** At the last moment: the user may have had second thoughts, and what is noted is in doubt after a stop. */
  const noteSending = (task: StoredTask) =>
    store.together(() => {
      const approval = approvals.use(task.id)
      if (approval) store.tasks.change(task, { sending: 'pressing' })
      return approval
    })

  const lookAt = async ({ taskId }: Turn) =>
    String(await evaluate(pages.browserOf(taskId).front.page, pageCall(lastLook)))

  /** Some sites have a form checked first, and ask then: what was approved holds for the answer, too. */
  async function holdForAnswer(turn: Turn, at: { x: number; y: number }): Promise<void> {
    const first = used.get(turn)
    if (!first) return
    used.set(turn, null)
    const { page, url } = pages.browserOf(turn.taskId).front
    const inWindow = String(await evaluate(page, pageCall(windowAt, at)))
    // A form may be shown once more at its own address: what was pressed there had fields above it.
    const isNew = first.hadFields || url !== first.url
    const shown = inWindow || !isNew ? '' : await lookAt(turn)
    if (!asksAgain(inWindow || shown) && !repeats(shown, first.approval)) return
    store.together(() => {
      approvals.giveBack(first.approval)
      store.tasks.change(taskOf(turn), { sending: null })
    })
  }

  /** The site wants to know more before it sends anything: waiting any longer is of no use. */
  async function isAsked({ taskId }: Turn): Promise<boolean> {
    const { page } = pages.browserOf(taskId).front
    const told = evaluate(page, pageCall(windowOver)).catch(() => '')
    const late = sleep(LOOKS_WITHIN, '', { ref: false })
    return asksAgain(String(await Promise.race([told, late])))
  }

  async function press(turn: Turn, at: { x: number; y: number }) {
    const isAnswer = await isAsked(turn)
    const task = taskOf(turn)
    const changes = task.sending ? null : approvals.changesSinceApproved(task.id, formOf(task))
    if (!changes) throw new Error(NOT_APPROVED)
    if (changes.length > 0) throw new Error(changedText(changes))
    const onSent = () => {
      if (taskOf(turn).sending === 'pressing') store.tasks.change(task, { sending: 'sent' })
    }
    const { front } = pages.browserOf(task.id)
    const guard = SubmissionGuard.of(pages.front(task.id))
    const errand = { kind: 'application', onSent } as const
    const done = await guard.letOut(errand, async (passage) => {
      const click = await pages.aim(task.id, at)
      const approval = noteSending(task)
      if (!approval) throw new Error(NOT_APPROVED)
      const watched = watchAnswers(front)
      const arrived = front.nextDocument(SENDS_AT_LAST)
      const [clicked] = await Promise.allSettled([click()])
      await whenDone(passage, {
        asks: async () => !isAnswer && isAsked(turn),
        refuses: async () => clicked.status === 'rejected' || passage.hasLeft || guard.hasRefused(),
      })
      return { approval, watched, arrived, clicked, passage }
    })
    const { approval, watched, arrived, clicked } = done
    const { sent } = done.passage
    // Whoever has stopped the turn meanwhile has left it unclear.
    if (taskOf(turn).sending !== 'unclear') {
      store.together(() => {
        if (sent === 'no') approvals.giveBack(approval)
        store.tasks.change(task, { sending: noted[sent] })
      })
    }
    const isOut = clicked.status === 'fulfilled' && sent === 'yes'
    if (isOut) await Promise.race([arrived, sleep(ANSWERS_WITHIN, null, { ref: false })])
    const isAnswered = isOut && (await done.passage.whenAnswered())
    watched.stop()
    const { isLost, notice } = watched.answers
    // The page has held the press back.
    if (clicked.status === 'rejected' && !notice) throw clicked.reason
    if (!isOut || (isAnswered && !isLost)) return { sent, approval, notice }
    // The site may have it all the same, whatever its page says by itself.
    store.tasks.change(taskOf(turn), { sending: 'unclear' })
    return { sent: 'unclear' as const, approval, notice }
  }

  return async function submit(turn: Turn, at: { x: number; y: number }): Promise<SubmitResult> {
    if (taskOf(turn).sending === 'unclear') throw new Error(UNCLEAR)
    await holdForAnswer(turn, at)
    const { url } = pages.browserOf(turn.taskId).front
    const hadFields = (await lookAt(turn)) === ''
    const { approval, ...result } = await press(turn, at)
    if (result.sent === 'yes' && !used.has(turn)) used.set(turn, { approval, url, hadFields })
    return result
  }
}
