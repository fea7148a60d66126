import type { Context } from 'hono'
import { streamSSE } from 'hono/streaming'
import type { z } from 'zod'
import type { Session } from '@/platform/server/accounts/kinds'
import type { Push } from '@/web/model/calls/call'
import { DriftedAnswer } from './envelope'

export interface StreamMessage {
  channel: string
  event: string
  payload: unknown
}

interface Listener {
  uid: number
  sessionId: string
  send: (message: StreamMessage) => void
  end: () => void
}

/**
 * Who listens to the event stream, and the way to reach them. `afterwards` holds back what tells of
 * changes until they are kept.
 */
export function createEventStream(afterwards: (tell: () => void) => void) {
  const listeners = new Set<Listener>()

  const endWhere = (chosen: (listener: Listener) => boolean) => {
    for (const listener of listeners) {
      if (!chosen(listener)) continue
      listeners.delete(listener)
      listener.end()
    }
  }

  return {
    /** Tells an account's pages; `id` names the record of a channel that has one for each. */
    push<One extends Push>(
      uid: number,
      one: One,
      payload: z.input<One['payload']>,
      id?: string | number,
    ) {
      const checked = one.payload.safeParse(payload)
      if (!checked.success) throw new DriftedAnswer(`The event ${one.event}`, checked.error)
      this.publish(uid, one.channel.replace('*', String(id)), one.event, checked.data)
    },
    publish(uid: number, channel: string, event: string, payload: unknown = {}) {
      afterwards(() => {
        for (const listener of listeners) {
          if (listener.uid === uid) listener.send({ channel, event, payload })
        }
      })
    },
    /** Ends the streams of an account whose logins, or one of them, are over. */
    endFor: (uid: number, sessionId?: string) =>
      afterwards(() =>
        endWhere((one) => one.uid === uid && (!sessionId || one.sessionId === sessionId)),
      ),
    close: () => endWhere(() => true),
    listenerCount: (uid: number) => [...listeners].filter((one) => one.uid === uid).length,

    /** Holds the answer open until the page leaves or the login ends. */
    serve: (c: Context, { uid, id: sessionId }: Session) =>
      streamSSE(c, async (stream) => {
        // The page counts the stream as open only once something has arrived.
        await stream.write(': open\n\n')
        await new Promise<void>((end) => {
          const listener: Listener = {
            uid,
            sessionId,
            // Written at once, so that a message sent just before the end still arrives.
            send: (message) => void stream.write(`data: ${JSON.stringify(message)}\n\n`),
            end,
          }
          listeners.add(listener)
          stream.onAbort(() => endWhere((other) => other === listener))
        })
      }),
  }
}

export type EventStream = ReturnType<typeof createEventStream>
