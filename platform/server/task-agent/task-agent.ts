import type { ServerParts } from '@/platform/server/parts'
import { moveToApplied } from '@/platform/server/positions/timeline'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import { NoBrowser } from '@/platform/server/task-browsers/browser-owners'
import { isInvented } from '@/platform/server/task-browsers/first-page'
import { photograph, type Photo } from '@/platform/server/task-browsers/photograph'
import type { StoredTask, TurnInput } from '@/platform/server/tasks/kinds'
import { hasEnded } from '@/platform/server/tasks/tasks'
import { saidForUser } from '@/web/model/agents/model-texts'
import { askUserQuestionTool } from '@/web/model/agents/question'
import { collectQuestionCards } from '@/web/model/agents/question-cards'
import { attentionResumeText } from '@/web/model/applications/attention'
import { createAgentCommands, type Turn } from './agent-commands'
import { type AgentReport, type Heard, STOPPED } from './agent-runs'
import { createApprovals } from './approvals'
import { createApprovedCards } from './approved-cards'
import { createFormAlbum } from './form-album'
import { createFreshPictures } from './fresh-pictures'
import { nameAfterPage } from './name-after-page'
import { askIfReceived } from './received-card'
import { createSharedLogins } from './shared-logins'
import { createSiteCodes } from './site-codes'
import { createTaskFiles } from './task-files'
import { createTaskPages, saidIn } from './task-pages'
import { turnMessage } from './turn-message'
import { createWaitingTurns, inputOf } from './waiting-turns'

const CODE_TOO_LATE = '验证码没有及时填写，已经过期。请让网站重新发送一次，再问我。'

interface Running extends Turn {
  /** Ends the login that the turn has. */
  endLogin: () => void
  /** What the user has said meanwhile and the agent has not taken in yet. */
  mail: TurnInput[]
}

/** Comes before the agent, who is told what it has made of the turn. */
type Preparation = (turn: Running, browser: TaskBrowser) => Promise<void>

type Parts = Pick<
  ServerParts,
  | 'store'
  | 'clock'
  | 'later'
  | 'tasks'
  | 'browsers'
  | 'accounts'
  | 'events'
  | 'log'
  | 'address'
  | 'mayOpen'
  | 'runs'
> &
  Pick<ServerParts, 'realModel'>

interface Options {
  /** The sample recruiting site. */
  site: string | undefined
}

/** The agents of the cloud tasks: the same program as in the desktop client, on pages of the server's. */
const FOUND_WITHIN = 10_000

export function createTaskAgent(parts: Parts, { site }: Options) {
  const { store, clock, later, tasks, browsers, accounts, runs, log } = parts
  const turns = new Map<string, Running>()
  const files = createTaskFiles(parts)
  const album = createFormAlbum(parts)
  const approvals = createApprovals(parts)
  const cards = createApprovedCards(parts, approvals)
  const logins = createSharedLogins(parts)
  const renewPicture = createFreshPictures(parts)
  const waiting = createWaitingTurns(parts, approvals)
  let isClosed = false

  const pages = createTaskPages({
    ...parts,
    placesKnownTo(taskId) {
      const task = store.tasks.find(taskId)
      const profile = store.profiles.find(task?.profileId ?? 0)
      return {
        addresses: [task?.url ?? '', task?.activePageUrl ?? ''],
        said: saidIn(store.taskMessages.under(taskId)),
        profile: JSON.stringify(profile?.record ?? {}),
      }
    },
    assertActive({ taskId, epoch }) {
      if (turns.get(taskId)?.epoch !== epoch) throw new Error(STOPPED)
    },
    onWrite(taskId) {
      const task = isClosed || turns.has(taskId) ? undefined : store.tasks.find(taskId)
      if (task && !task.hasUserSent) store.tasks.change(task, { hasUserSent: true })
    },
    onWarded(taskId, notice) {
      const task = store.tasks.find(taskId)
      if (task) tasks.keep(task, notice)
    },
  })

  const codes = createSiteCodes(() => new Date(clock.now()).toISOString(), pages.guardOf)
  const planCodeEnd = later.deed('agent.codeEnd', (id) => {
    const task = store.tasks.find(id)
    const isOpen = task?.attention?.smsCode ?? task?.attention?.emailCode
    if (task?.status === 'IDLE' && isOpen) begin(task, { text: CODE_TOO_LATE })
  })
  const commands = createAgentCommands({
    ...parts,
    site,
    pages,
    album,
    approvals,
    codes,
    onCodeAsked: (task) => planCodeEnd(10 * 60_000, task),
    onInside: (task) => logins.pass(task),
    onLetIn: (task) => void shareLogin(task).catch((error: unknown) => log(String(error))),
  })

  function report(turn: Running, message: AgentReport): void {
    const task = store.tasks.find(turn.taskId)
    if (!task) return
    if (message.type === 'chat-message') writeDown(task, message.message)
    else if (message.type === 'chat-delta') {
      if (message.delta.done !== true) tasks.tellDelta(task, message.delta)
    } else if (message.type === 'error') fail(turn, message.message)
    else finish(turn, message)
  }

  function writeDown(task: StoredTask, { content, ...message }: Heard<'chat-message'>['message']) {
    const isOpenQuestion =
      content.type === 'tool_result' && content.name === askUserQuestionTool && !content.isError
    // Its card stays open until the user answers.
    if (isOpenQuestion) return
    tasks.keep(task, { ...message, content })
  }

  function begin(
    task: StoredTask,
    given: Partial<TurnInput> & { text: string },
    prepare: Preparation = async () => {},
  ): StoredTask {
    const input = inputOf(given)
    const { attention } = task
    const approvedCard = cards.take(task, input)
    const running = turns.get(task.id)
    if (running) {
      void offer(running, input)
      return approvedCard ? tasks.update(task, { submissionConfirmation: approvedCard }) : task
    }
    later.callOff(task)
    const started = tasks.update(task, {
      status: 'RUNNING',
      queueReason: null,
      browserId: task.browserId ?? task.id,
      attention: null,
      pendingSubmission: null,
      submissionConfirmation: approvedCard,
      turn: task.turn + 1,
      turnInput: input,
    })
    const { token, end } = accounts.lend(task.uid)
    const turn: Running = {
      taskId: task.id,
      epoch: crypto.randomUUID(),
      input,
      waitsForLogin: logins.asksForLogin(task),
      token,
      endLogin: end,
      mail: [],
    }
    turns.set(task.id, turn)
    logins.begin(task)
    store.afterwards(() => void start(started, turn, attention, prepare))
    return started
  }

  async function start(
    task: StoredTask,
    turn: Running,
    attention: StoredTask['attention'],
    prepare: Preparation,
  ): Promise<void> {
    const isOver = () => isClosed || turns.get(task.id) !== turn
    try {
      const browser = await browsers.reach(task)
      await browser.front.findAgain(FOUND_WITHIN)
      if (isOver()) return
      await prepare(turn, browser)
      await nameAfterPage(parts, task, browser)
      const now = store.tasks.find(task.id)
      if (isOver() || !now) return
      const { epoch, input, token } = turn
      const approval = approvals.standing(task.id)
      const form = album.formIn(task.id, browser)
      const known = {
        task: now,
        epoch,
        input,
        attention,
        token,
        approval,
        form: { ...form, kept: album.keptOf(task.id) },
        missed: pages.takeMissed(browser),
      }
      runs.begin(turnMessage(parts, files, known), {
        carryOut: (command) => commands.carryOut(turn, command),
        hear: (message) => report(turn, message),
      })
    } catch (error) {
      if (isOver()) return
      if (error instanceof NoBrowser && !error.isFinal) requeue(turn)
      else {
        log(`The agent of task ${task.id} could not begin: ${String(error)}`)
        fail(
          turn,
          error instanceof NoBrowser ? error.message : '任务的浏览器没能打开，请稍后再试。',
        )
      }
    }
  }

  async function offer(turn: Running, input: TurnInput): Promise<void> {
    turn.mail.push(input)
    // The approval is for the turn after the one that has asked for it.
    if (input.approved) return
    const isTaken = await runs.splice(turn.taskId, input.text)
    if (isTaken) turn.mail = turn.mail.filter((one) => one !== input)
  }

  /** Takes the agent's hands off the page; what was pressed and not seen to its end stays in doubt. */
  function release(
    { taskId, endLogin, isRefused }: Running,
    isSettled: boolean,
  ): StoredTask | undefined {
    turns.delete(taskId)
    endLogin()
    pages.handBack(taskId)
    const task = store.tasks.find(taskId)
    if (!task || hasEnded(task)) return undefined
    const asked = task.pendingSubmission ? null : task.attention
    // Whoever asks for another answer has seen the site refuse the first. Thanks may stand beside a form, too.
    const isAsking = isAskedInWords(task) || (asked && asked.kind !== 'blocked')
    const isOpen = task.sending === 'sent' && isRefused === true && isAsking
    // With a new code the same form is another try; without one it would be a second application.
    const isForCode = asked?.kind === 'verification' || asked?.smsCode || asked?.emailCode
    if (isOpen && isForCode) approvals.giveBackLast(taskId)
    const isInDoubt = task.sending !== null && !isSettled
    return store.tasks.change(task, {
      turnInput: null,
      ...(isInDoubt && { sending: isOpen ? null : ('unclear' as const) }),
    })
  }

  /** Every browser is in use: the turn waits for its place. */
  function requeue(turn: Running): void {
    const task = release(turn, false)
    if (task) waiting.postpone(task, turn.input, 'busy')
  }

  function fail(turn: Running, reason: string): void {
    const task = release(turn, false)
    if (!task) return
    tasks.say(task, 'assistant', { type: 'text', text: reason })
    const card = cards.giveBack(task)
    const attention = card ? null : todo(attentionResumeText)
    tasks.update(task, { status: 'IDLE', attention, submissionConfirmation: card })
  }

  const isAskedInWords = ({ id }: StoredTask) =>
    collectQuestionCards(store.taskMessages.under(id)).some(({ state }) => state === 'open')

  const todo = (action: string) => ({
    id: crypto.randomUUID(),
    kind: 'action' as const,
    action,
    createdAt: new Date(clock.now()).toISOString(),
  })

  function finish(turn: Running, end: Heard<'result'>): void {
    const { submission } = end
    const task = release(turn, Boolean(submission))
    if (!task) return
    if (submission) {
      succeed(task, submission)
      return
    }
    const { submissionConfirmation: card } = task
    const approved = turn.mail.findLast((one) => one.approved)?.approved ?? null
    const isAsking = card?.status === 'pending' || approved !== null
    const attention = isAsking ? null : (task.attention ?? end.attention ?? null)
    if (!approved) approvals.endTurn(task.id)
    // Whoever is asked for something else has approved all the same.
    const isHeld = isAsking || attention !== null || isAskedInWords(task) || turn.mail.length > 0
    // Only its user can find out whether a site has got what it hasn't answered.
    const left = () => (task.sending === 'unclear' ? askIfReceived() : cards.giveBack(task))
    const submissionConfirmation = isAsking ? card : isHeld ? null : left()
    const rested = tasks.update(task, { status: 'IDLE', submissionConfirmation, attention })
    const [first, ...more] = turn.mail
    if (!first && logins.isOpenTo(rested)) waiting.enterAnew(rested)
    if (!first) return
    const text = [first, ...more]
      .map((one) => one.text)
      .filter(Boolean)
      .join('\n\n')
    const newFiles = turn.mail.flatMap((one) => one.newFiles)
    begin(rested, { text, isUsers: true, newFiles, approved })
  }

  async function shareLogin(task: StoredTask): Promise<void> {
    const others = await logins.open(task)
    if (isClosed) return
    for (const other of others.filter(worksOn)) waiting.enterAnew(other)
  }

  function succeed(
    task: StoredTask,
    { submittedUrl, note }: NonNullable<Heard<'result'>['submission']>,
  ): StoredTask {
    const sent = tasks.update(task, {
      status: 'SUCCEEDED',
      submittedUrl,
      submissionNote: note,
      attention: null,
      submissionConfirmation: null,
    })
    moveToApplied(parts, task)
    return sent
  }

  tasks.onUpdate((task) => {
    if (!hasEnded(task)) return
    const turn = turns.get(task.id)
    if (turn) {
      runs.stop(task.id)
      release(turn, true)
    }
    approvals.end(task.id)
    for (const one of [files, album, codes, logins]) one.forget(task.id)
  })

  browsers.whenWatched((id) => {
    renewPicture(id).catch((error: unknown) => log(String(error)))
  })

  /** Whether an agent works on the task; the others only tell their story. */
  function worksOn({ url, browserProvider }: StoredTask): boolean {
    const leadsSomewhere = site !== undefined || !isInvented(url)
    return runs.exist && browsers.exist && browserProvider !== 'desktop' && leadsSomewhere
  }

  return {
    worksOn,
    hasToWait: (task: StoredTask) => worksOn(task) && logins.hasToWait(task),
    begin,
    stop({ id }: StoredTask): void {
      const turn = turns.get(id)
      if (!turn) return
      runs.stop(id)
      const task = release(turn, false)
      if (!task) return
      tasks.update(task, { status: 'IDLE', submissionConfirmation: cards.giveBack(task) })
    },
    /** Fills in a form anew that the user has approved, once it is its turn. */
    sendLater(task: StoredTask, approved: string): StoredTask {
      const input = inputOf({ approved })
      const submissionConfirmation = cards.take(task, input)
      return waiting.postpone(tasks.update(task, { submissionConfirmation }), input, 'earlier')
    },
    /** The user knows whether the site has got what was sent. Where it hasn't, what they have approved holds. */
    settleSending(task: StoredTask, isThere: boolean): StoredTask {
      if (isThere) {
        const submittedUrl = task.activePageUrl ?? task.url ?? ''
        return succeed(task, { submittedUrl, note: '你已确认官网收到申请' })
      }
      approvals.giveBackLast(task.id)
      const free = { sending: null, submissionConfirmation: null }
      return waiting.postpone(tasks.update(task, free), inputOf(), 'earlier')
    },
    /** The user has said something that nobody has asked for: they may want it otherwise by now. */
    holdBack(task: StoredTask): StoredTask {
      if (task.attention || isAskedInWords(task) || !approvals.end(task.id)) return task
      return tasks.update(task, { submissionConfirmation: null })
    },
    typeCode: (task: StoredTask, code: string, said: string): StoredTask => {
      const textAfter = (text: string) => [text, said].filter(Boolean).join('\n')
      return begin(task, { text: textAfter(saidForUser.codeTyped) }, async (turn, browser) => {
        const isTyped = await codes.type(task.id, code, browser)
        if (!isTyped) turn.input = { ...turn.input, text: textAfter(CODE_TOO_LATE) }
      })
    },
    whenWaiting: waiting.whenWaiting,
    resume: () => waiting.resume(worksOn),
    filesOf: files.filesFor,
    fieldsOf: album.fieldsOf,
    /** The whole form as far as it is filled in, page by page. */
    async photograph(task: StoredTask): Promise<Photo[]> {
      const known = album.photosOf(task.id)
      if (known.length > 0 || !browsers.exist || task.browserProvider === 'desktop') return known
      try {
        return [await photograph(await browsers.reach(task), clock.now())]
      } catch (error) {
        log(`The form of task ${task.id} could not be photographed: ${String(error)}`)
        return []
      }
    },
    close(): void {
      isClosed = true
      pages.close()
      files.close()
    },
  }
}
export type TaskAgent = ReturnType<typeof createTaskAgent>
