import type { Line, LineEvents } from './line'

type Note =
  | { is: 'opened' }
  | { is: 'failed'; isRefused: boolean }
  | { is: 'received'; data: unknown }
  /** A tab that has just come asks how things stand; `open` is the answer. */
  | { is: 'asking' }
  | { is: 'open' }

/**
 * One line for all tabs that name it alike: a browser has six connections to a server, and a line
 * takes one for good. The tab that holds the lock opens it and passes on what comes; when that tab
 * closes, the next one takes over and opens it anew.
 */
export function shareLine(
  name: string,
  events: LineEvents,
  open: (events: LineEvents) => Line,
): Line {
  // Not every page may use locks: one without them has a line of its own.
  if (!navigator.locks) return open(events)

  const tabs = new BroadcastChannel(name)
  const end = new AbortController()
  let own: Line | undefined
  let isOpen = false

  // oxlint-disable-next-line unicorn/require-post-message-target-origin -- Not a window's.
  const tellOthers = (note: Note) => tabs.postMessage(note)

  function take(note: Note): void {
    if (note.is === 'received') events.received(note.data)
    else if (note.is === 'failed') {
      isOpen = false
      events.failed(note.isRefused)
    } else if (note.is === 'asking') {
      if (own?.isOpen()) tellOthers({ is: 'open' })
    } else if (note.is === 'opened' || !isOpen) {
      isOpen = true
      events.opened()
    }
  }
  function tell(note: Note): void {
    tellOthers(note)
    take(note)
  }

  function hold(): Promise<void> {
    own = open({
      opened: () => tell({ is: 'opened' }),
      failed: (isRefused) => tell({ is: 'failed', isRefused }),
      received: (data) => tell({ is: 'received', data }),
    })
    return new Promise((release) => end.signal.addEventListener('abort', () => release()))
  }

  tabs.addEventListener('message', ({ data }) => take(data as Note))
  tellOthers({ is: 'asking' })
  navigator.locks.request(name, { signal: end.signal }, hold).catch(() => {
    if (!end.signal.aborted) own = open(events)
  })

  return {
    isOpen: () => own?.isOpen() ?? isOpen,
    close(): void {
      own?.close()
      tabs.close()
      end.abort()
    },
  }
}
