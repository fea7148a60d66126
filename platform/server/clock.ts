/** What the routes know of time. */
export interface Clock {
  now(): number
  /** Runs once after the given time; the answer takes it back. */
  after(ms: number, run: () => void): () => void
}

/** The clock with the handles for whoever owns the server. */
export interface ServerClock extends Clock {
  /** Moves forward and runs everything that falls due on the way, in order. */
  advance(ms: number): void
  /** Jumps to a moment; what is waiting keeps its distance. */
  set(time: number): void
  close(): void
}

interface Waiting {
  due: number
  run: () => void
}

// The longest delay that the platform's timers hold.
const LONGEST_TIMER = 2 ** 31 - 1

/** A clock that stands still (`runs: false`) moves only by `advance` and `set`. */
export function createClock({ startAt = Date.now(), runs = true } = {}): ServerClock {
  let shown = startAt
  let setAt = Date.now()
  let timer: NodeJS.Timeout | undefined
  const waiting = new Set<Waiting>()

  const now = () => (runs ? shown + Date.now() - setAt : shown)
  const show = (time: number) => {
    shown = time
    setAt = Date.now()
  }
  const next = () => [...waiting].toSorted((a, b) => a.due - b.due)[0]

  function runUntil(time: number) {
    for (let first = next(); first && first.due <= time; first = next()) {
      waiting.delete(first)
      if (first.due > now()) show(first.due)
      first.run()
    }
  }

  function arm() {
    clearTimeout(timer)
    const first = next()
    if (!runs || !first) return
    timer = setTimeout(
      () => {
        runUntil(now())
        arm()
      },
      Math.min(Math.max(0, first.due - now()), LONGEST_TIMER),
    )
    timer.unref()
  }

  return {
    now,
    after(ms, run) {
      const entry = { due: now() + ms, run }
      waiting.add(entry)
      arm()
      return () => void waiting.delete(entry)
    },
    advance(ms) {
      const target = now() + ms
      runUntil(target)
      if (target > now()) show(target)
      arm()
    },
    set(time) {
      const moved = time - now()
      for (const entry of waiting) entry.due += moved
      show(time)
      arm()
    },
    close() {
      waiting.clear()
      clearTimeout(timer)
    },
  }
}
