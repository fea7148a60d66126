import { randomUUID } from 'node:crypto'
import {
  MOST_ENTRIES,
  type RecordingChunk,
  type RecordingEntry,
  type RecordingFinish,
} from '@/web/model/client/desktop-recording'
import { createAgentTurns } from './agent-turns'

const MOST_LETTERS = 4 * 1024 * 1024
const SEND_EVERY_MS = 4000
/** What waits for a server that cannot be reached. */
const MOST_WAITING_LETTERS = 4 * MOST_LETTERS
/** A refused picture of a page is likely to be refused again. */
const REST_MS = 30_000

/** What became of a chunk; `refused` is final. */
export type Outcome = 'taken' | 'unanswered' | 'refused'

export interface SessionParts {
  send: (chunk: RecordingChunk) => Promise<Outcome>
  now: () => number
}

/** The recording of one application, until it ends or the client does. */
export function createSession({ send, now }: SessionParts) {
  const sessionId = randomUUID()
  const segment = `desktop-${now()}`
  const startedAt = new Date(now()).toISOString()
  let seq = 0
  let sentAt = now()
  let waiting: { entry: RecordingEntry; letters: number }[] = []
  /** Sent without an answer. The server may have it, so it goes out again as it was. */
  let unanswered: RecordingEntry[] | null = null
  let sending: Promise<unknown> = Promise.resolve()
  let resumesAt = 0

  const letters = () => waiting.reduce((sum, one) => sum + one.letters, 0)

  const isDue = () =>
    waiting.length >= MOST_ENTRIES ||
    letters() >= MOST_LETTERS ||
    ((waiting.length > 0 || unanswered !== null) && now() - sentAt >= SEND_EVERY_MS)

  async function sendChunk(): Promise<boolean> {
    const events = unanswered ?? waiting.splice(0, MOST_ENTRIES).map(({ entry }) => entry)
    if (events.length === 0) return false
    unanswered = events
    const endedAt = new Date(now()).toISOString()
    const outcome = await send({ sessionId, segment, seq, startedAt, endedAt, events })
    if (outcome === 'unanswered') return false
    unanswered = null
    sentAt = now()
    if (outcome === 'taken') seq += 1
    else session.tear(REST_MS)
    return outcome === 'taken'
  }

  /** Chunks go out one after another: their numbers have no gaps. */
  function inTurn(run: () => Promise<unknown>): Promise<unknown> {
    sending = sending.then(run)
    return sending
  }

  const session = {
    /** The tab that was recorded last. Another one has to begin with its whole page. */
    tabId: null as string | null,
    agentTurns: createAgentTurns(),
    get rests() {
      return now() < resumesAt
    },

    add(entries: readonly Omit<RecordingEntry, 'receivedAt'>[]): void {
      const receivedAt = now()
      for (const one of entries) {
        const entry = { ...one, receivedAt }
        waiting.push({ entry, letters: JSON.stringify(entry).length })
      }
      if (letters() > MOST_WAITING_LETTERS) session.tear(0)
    },

    /** Something is lost: what comes can be played again from the next whole page on. */
    tear(rest: number): void {
      waiting = []
      session.tabId = null
      resumesAt = now() + rest
    },

    sendWhenDue: () => inTurn(async () => isDue() && sendChunk()),
    sendNow: () => inTurn(sendChunk),
    sendAll: () =>
      inTurn(async () => {
        while (await sendChunk());
      }),

    /** What tells the server of the end; nothing when it knows of no beginning. */
    finish: (): RecordingFinish | null =>
      seq > 0 ? { sessionId, segment, status: 'completed' } : null,
  }
  return session
}

export type Session = ReturnType<typeof createSession>
