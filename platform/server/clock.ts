/** What the routes know of time. */
export interface Clock {
  now(): number
  /** Milliseconds since some moment. They only grow, also when the computer's clock is set anew. */
  passed(): number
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
  const begun = performance.now()
  let ahead = startAt - Date.now()
  const standing = Date.now()
  /** By whoever sets this clock. */
  let skipped = 0
  let timer: NodeJS.Timeout | undefined
  const waiting = new Set<Waiting>()

  const now = () => (runs ? Date.now() : standing) + ahead
  const passed = () => skipped + (runs ? performance.now() - begun : 0)
  const skip = (ms: number) => {
    if (ms <= 0) return
    skipped += ms
    ahead += ms
  }
  const next = () => [...waiting].toSorted((a, b) => a.due - b.due)[0]

  function runUntil(time: number) {
    for (let first = next(); first && first.due <= time; first = next()) {
      waiting.delete(first)
      skip(first.due - passed())
      first.run()
    }
  }

  function arm() {
    clearTimeout(timer)
    const first = next()
    if (!runs || !first) return
    timer = setTimeout(
      () => {
        runUntil(passed())
        arm()
      },
      Math.min(Math.max(0, first.due - passed()), LONGEST_TIMER),
    )
    timer.unref()
  }

  return {
    now,
    passed,
    after(ms, run) {
      const entry = { due: passed() + ms, run }
      waiting.add(entry)
      arm()
      return () => void waiting.delete(entry)
    },
    advance(ms) {
      const target = passed() + ms
      runUntil(target)
      skip(target - passed())
      arm()
    },
    set(time) {
      ahead += time - now()
    },
    close() {
      waiting.clear()
      clearTimeout(timer)
    },
  }
}
