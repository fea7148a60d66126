import type { ServerParts } from '@/platform/server/parts'
import { COACH_IDLE_MS, type CoachBrowserState } from '@/web/model/agents/coach'
import type { MessageDelta, TaskMessageInput } from '@/web/model/applications/task-message'
import { coachPushes } from '@/web/model/calls/coach'
import type { StoredCoachSession } from './kinds'

export const NO_BROWSER: CoachBrowserState = { status: 'CLOSED', mode: 'agent' }
const UNNAMED = '新对话'
const TITLE_LENGTH = 30

type NewMessage = Omit<TaskMessageInput, 'taskId' | 'turn' | 'seq' | 'type'>
type Piece = Pick<MessageDelta, 'attemptId' | 'text' | 'reasoning'>

/** The users' conversations with the job assistant; every change goes out on the event stream. */
export function createCoachSessions({
  store,
  clock,
  events,
}: Pick<ServerParts, 'store' | 'clock' | 'events'>) {
  const { coachSessions: sessions, coachMessages: messages } = store
  const now = () => new Date(clock.now())
  const listeners = new Set<(session: StoredCoachSession) => void>()

  /** Something is said or done in it, so that it lasts. */
  function lively() {
    const at = now()
    const expiresAt = new Date(clock.now() + COACH_IDLE_MS)
    return { lastActivityAt: at, updatedAt: at, expiresAt }
  }

  function update(
    session: StoredCoachSession,
    changes: Partial<StoredCoachSession>,
  ): StoredCoachSession {
    const changed = sessions.change(session, { updatedAt: now(), ...changes })
    events.push(changed.uid, coachPushes.update, changed, changed.id)
    for (const listener of listeners) store.afterwards(() => listener(changed))
    return changed
  }

  const isOver = ({ status, lastActivityAt }: StoredCoachSession) =>
    status !== 'RUNNING' && clock.now() - lastActivityAt.getTime() >= COACH_IDLE_MS

  /** The account's conversations, the latest first. */
  const listed = (uid: number) =>
    sessions.of(uid).toSorted((a, b) => b.lastActivityAt.getTime() - a.lastActivityAt.getTime())

  /** At most one conversation has nothing in it. */
  function open(uid: number): StoredCoachSession {
    const empty = sessions.of(uid).find(({ turn }) => turn === 0)
    if (empty) return sessions.change(empty, lively())
    const id = crypto.randomUUID()
    return sessions.put({
      id,
      uid,
      title: UNNAMED,
      status: 'IDLE',
      createdAt: now(),
      ...lively(),
    })
  }

  return {
    update,
    /** For what goes on beside a conversation, such as its browser. */
    onUpdate: (listener: (session: StoredCoachSession) => void) => void listeners.add(listener),
    /** What becomes of the assistant's browser; it counts as no step of the conversation. */
    noteBrowser(id: string, news: Partial<CoachBrowserState>): StoredCoachSession | undefined {
      const session = sessions.find(id)
      if (!session) return undefined
      const browser = { ...(session.browser ?? NO_BROWSER), ...news }
      const changed = sessions.change(session, { browser })
      events.push(changed.uid, coachPushes.browser, browser, id)
      for (const listener of listeners) store.afterwards(() => listener(changed))
      return changed
    },
    isOver,
    open,
    /** Those in which something was said. */
    history: (uid: number) => listed(uid).filter(({ turn }) => turn > 0),
    current(uid: number): StoredCoachSession {
      const [latest] = listed(uid)
      return latest && !isOver(latest) ? latest : open(uid)
    },
    messagesOf: ({ id }: StoredCoachSession) => messages.under(id),
    /** Adds a message, or replaces the one with the same id. */
    keep({ id: taskId, uid, turn }: StoredCoachSession, message: NewMessage): void {
      const known = messages.find(message.id)
      const seq = known?.seq ?? messages.under(taskId).length + 1
      const place = { taskId, turn: known?.turn ?? turn, seq, type: message.content.type }
      events.push(uid, coachPushes.message, messages.put({ uid, ...message, ...place }), taskId)
    },
    tellPiece({ id: taskId, uid, turn }: StoredCoachSession, piece: Piece): void {
      const delta = { ...piece, taskId, turn, step: 1, done: false, createdAt: now() }
      events.push(uid, coachPushes.messageDelta, delta, taskId)
    },
    /** A turn begins. What was said first names the conversation until its user does. */
    begin(session: StoredCoachSession, text: string): StoredCoachSession {
      const { turn, isRenamed } = session
      const firstLine = text.trim().split('\n')[0]!
      const title = Array.from(firstLine).slice(0, TITLE_LENGTH).join('')
      return update(session, {
        ...lively(),
        status: 'RUNNING',
        error: null,
        turn: turn + 1,
        ...(turn === 0 && !isRenamed && { title }),
      })
    },
    end: (session: StoredCoachSession, error: string | null = null) =>
      update(session, { ...lively(), status: 'IDLE', error }),
  }
}

export type CoachSessions = ReturnType<typeof createCoachSessions>
