import { tellsContact } from '@/platform/agent-pages'
import type { ServerParts } from '@/platform/server/parts'
import { type AgentReport, STOPPED } from '@/platform/server/task-agent/agent-runs'
import { createTaskPages, saidIn } from '@/platform/server/task-agent/task-pages'
import type { BrowserHost } from '@/platform/server/task-browsers/browser-host'
import type { QuestionReply } from '@/web/model/agents/question'
import { createCoachBrowsers } from './coach-browsers'
import { type CoachTurn, createCoachCommands } from './coach-commands'
import type { StoredCoachSession } from './kinds'
import { createCoachSessions } from './sessions'
import { turnMessage } from './turn-message'

const NO_PROGRAM = '助手的程序还没有构建，请用 npm start 重新启动本地服务。'
const INTERRUPTED = '本地服务重新启动过，上一条消息没有处理完。请重新发送。'
const NOT_HERE = '用户的资料由投递 Agent 填写，求职助手不在网页上填写'
const STOPPED_EARLY = '已按你的要求停止。'

interface Said {
  id: string
  text: string
  questionReply?: QuestionReply
}

/** A turn of the assistant under way. */
interface Turn extends CoachTurn {
  endLogin: () => void
  /** What the user has said meanwhile and the assistant has not taken in yet. */
  mail: Said[]
  /** The reply that streams in, by its attempt. */
  writing: { attemptId: string; text: string } | null
}

type Parts = Pick<
  ServerParts,
  | 'store'
  | 'clock'
  | 'events'
  | 'accounts'
  | 'runs'
  | 'realModel'
  | 'state'
  | 'address'
  | 'mayOpen'
  | 'log'
>

/** The job assistant of the web workbench: the same program as in the desktop client. */
export function createCoach(parts: Parts, host: BrowserHost) {
  const { store, clock, accounts, runs } = parts
  const sessions = createCoachSessions(parts)
  const turns = new Map<string, Turn>()
  let isClosed = false
  const browsers = createCoachBrowsers(parts, sessions, host)
  const profilesOf = (sessionId: string) => {
    const uid = store.coachSessions.find(sessionId)?.uid ?? 0
    return store.profiles.of(uid).map(({ record }) => record)
  }
  const pages = createTaskPages({
    ...parts,
    browsers,
    assertMayTell(text, id) {
      const profiles = profilesOf(id)
      const isNamed = profiles.some((profile) => {
        const { name = '' } = profile?.basic_info ?? {}
        return name.length > 1 && text.includes(name)
      })
      if (isNamed || tellsContact(text, JSON.stringify(profiles))) throw new Error(NOT_HERE)
    },
    placesKnownTo(id) {
      const session = store.coachSessions.find(id)
      const positions = store.positions.of(session?.uid ?? 0)
      const jobs = parts.state.jobs.values()
      return {
        addresses: [],
        said: [
          ...saidIn(store.coachMessages.under(id)),
          ...[...positions, ...jobs].flatMap(({ url }) => url ?? []),
        ],
        profile: JSON.stringify(profilesOf(id)),
      }
    },
    assertActive({ taskId, epoch }) {
      if (turns.get(taskId)?.epoch !== epoch) throw new Error(STOPPED)
    },
    onWrite: () => {},
    onWarded(id, notice) {
      const session = store.coachSessions.find(id)
      if (session) sessions.keep(session, notice)
    },
  })
  const commands = createCoachCommands(parts, pages, sessions)

  for (const session of store.coachSessions.all()) {
    if (session.status === 'RUNNING') sessions.end(session, INTERRUPTED)
  }

  const find = ({ sessionId }: Turn) => store.coachSessions.find(sessionId)

  function keepText(
    session: StoredCoachSession,
    { id, ...said }: Said,
    delivery: 'queued' | 'consumed',
  ): void {
    const createdAt = store.coachMessages.find(id)?.createdAt ?? new Date(clock.now())
    const content = { type: 'text', ...said, delivery } as const
    sessions.keep(session, { id, role: 'user', content, createdAt })
  }

  function begin(session: StoredCoachSession, said: Said[]): StoredCoachSession {
    const text = said.map((one) => one.text).join('\n\n')
    const started = sessions.begin(session, text)
    for (const one of said) keepText(started, one, 'consumed')
    if (!runs.exist) return sessions.end(started, NO_PROGRAM)
    const { token, end: endLogin } = accounts.lend(session.uid)
    const epoch = crypto.randomUUID()
    const turn: Turn = { sessionId: session.id, epoch, token, endLogin, mail: [], writing: null }
    turns.set(session.id, turn)
    store.afterwards(() => {
      if (turns.get(session.id) !== turn) return
      runs.begin(turnMessage(parts, { session: started, epoch, text, token }), {
        carryOut: (command) => commands.carryOut(turn, command),
        hear: (report) => store.together(() => hear(turn, report)),
      })
    })
    return started
  }

  function hear(turn: Turn, report: AgentReport): void {
    const session = isClosed ? undefined : find(turn)
    if (!session || turns.get(turn.sessionId) !== turn) return
    if (report.type === 'chat-message') {
      turn.writing = null
      sessions.keep(session, report.message)
    } else if (report.type === 'chat-delta') {
      if (report.delta.done !== true) write(turn, session, report.delta)
    } else finish(turn, session, report.type === 'error' ? report.message : null)
  }

  function write(
    turn: Turn,
    session: StoredCoachSession,
    piece: { attemptId: string; text: string; reasoning: string },
  ): void {
    const { attemptId, text } = piece
    const before = turn.writing?.attemptId === attemptId ? turn.writing.text : ''
    turn.writing = { attemptId, text: before + text }
    sessions.tellPiece(session, piece)
  }

  function release({ sessionId, endLogin }: Turn): void {
    turns.delete(sessionId)
    endLogin()
    pages.handBack(sessionId)
  }

  function finish(turn: Turn, session: StoredCoachSession, error: string | null): void {
    release(turn)
    if (turn.mail.length > 0) begin(session, turn.mail)
    else sessions.end(session, error)
  }

  /** The assistant hears it within its turn, or else in the next one. */
  function offer(turn: Turn, session: StoredCoachSession, said: Said): void {
    turn.mail.push(said)
    keepText(session, said, 'queued')
    store.afterwards(() => void pass(turn, session, said))
  }

  async function pass(turn: Turn, session: StoredCoachSession, said: Said): Promise<void> {
    const isTaken = await runs.splice(session.id, said.text)
    if (!isTaken || !turn.mail.includes(said)) return
    turn.mail = turn.mail.filter((one) => one !== said)
    store.together(() => keepText(session, said, 'consumed'))
  }

  /** What has been written by then stays. */
  function stop(session: StoredCoachSession): StoredCoachSession {
    const turn = turns.get(session.id)
    if (!turn) return session
    runs.stop(session.id)
    release(turn)
    for (const said of turn.mail) keepText(session, said, 'consumed')
    const { attemptId: id = crypto.randomUUID(), text = '' } = turn.writing ?? {}
    const content = { type: 'text', text: text.trim() ? text : STOPPED_EARLY } as const
    const createdAt = new Date(clock.now())
    sessions.keep(session, { id, role: 'assistant', content, createdAt })
    return sessions.end(session)
  }

  return {
    sessions,
    browsers,
    stop,
    /** The user takes the browser, and with it the assistant's turn ends. */
    async takeOver(session: StoredCoachSession): Promise<void> {
      stop(session)
      await browsers.reach(session)
      sessions.noteBrowser(session.id, { status: 'READY', mode: 'human', reason: null })
    },
    async closeBrowser(session: StoredCoachSession): Promise<void> {
      stop(session)
      await browsers.release(session.id)
    },
    async close(): Promise<void> {
      isClosed = true
      pages.close()
      await browsers.close()
    },
    /** Answers the conversation that took it. What comes twice is said once. */
    say(shown: StoredCoachSession, said: Said): StoredCoachSession {
      const known = store.coachMessages.find(said.id)
      if (known) return store.coachSessions.own(shown.uid, known.taskId)
      const session = sessions.isOver(shown) ? sessions.open(shown.uid) : shown
      const turn = turns.get(session.id)
      if (!turn) return begin(session, [said])
      offer(turn, session, said)
      return session
    },
  }
}

export type Coach = ReturnType<typeof createCoach>
