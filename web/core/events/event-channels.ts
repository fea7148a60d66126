import { z } from 'zod'

export const SseMessage = z.object({
  /** A kind word, or a kind word, a colon and a record's id. */
  channel: z.string(),
  event: z.string(),
  /** Left out when there is nothing to add. */
  payload: z.unknown().optional(),
})
export type SseMessage = z.infer<typeof SseMessage>

export type Unsubscribe = () => void

const matches = (pattern: string, channel: string) =>
  pattern === channel || (pattern.endsWith(':*') && channel.startsWith(pattern.slice(0, -1)))

/** Who wants to hear of what. `onListen` is called for each new subscription. */
export function createEventChannels(onListen: () => void) {
  const listeners = new Set<(message: SseMessage) => void>()
  const heardAt = new Map<string, number>()

  function listen(listener: (message: SseMessage) => void): Unsubscribe {
    listeners.add(listener)
    onListen()
    return () => void listeners.delete(listener)
  }

  return {
    deliver: (message: SseMessage): void => {
      heardAt.set(message.channel, Date.now())
      tellAll(listeners, message)
    },
    isHeard: () => listeners.size > 0,
    forgetTimes: () => heardAt.clear(),
    forgetListeners: () => listeners.clear(),
    /** When a channel last spoke (ms since the epoch), 0 for never. */
    lastEventAt: (channel: string) => heardAt.get(channel) ?? 0,
    subscribe: (channel: string, event: string, listener: (payload: unknown) => void) =>
      listen((message) => {
        if (message.channel === channel && message.event === event) listener(message.payload)
      }),
    subscribeChannel: (channel: string, listener: (message: SseMessage) => void) =>
      listen((message) => {
        if (message.channel === channel) listener(message)
      }),
    /** The pattern is a channel or a prefix ending in `:*`. */
    subscribeWildcard: (
      pattern: string,
      event: string,
      listener: (channel: string, payload: unknown) => void,
    ) =>
      listen((message) => {
        if (message.event !== event || !matches(pattern, message.channel)) return
        listener(message.channel, message.payload)
      }),
  }
}

/** One listener's fault must not cost the others their message. */
export function tellAll<Value>(listeners: Set<(value: Value) => void>, value: Value): void {
  for (const listener of Array.from(listeners)) {
    try {
      listener(value)
    } catch (error) {
      console.error('[SseService] Error in listener:', error)
    }
  }
}
