import type { MiddlewareHandler } from 'hono'
import { Refusal } from './envelope'

/** What shall happen to the next call that matches. */
export interface CallSwitch {
  /** Below the API's base: '/user/info'; a final `*` stands for anything. */
  path: string
  method?: string
  /** How many calls it catches; one when not said. */
  times?: number
  delayMs?: number
  /** The connection breaks off without an answer. */
  drop?: boolean
  refuse?: {
    status: number
    message?: string
    code?: string | number
    more?: Record<string, unknown>
  }
}

interface NodeBindings {
  incoming?: { socket: { destroy(): void } }
}

function catches(entry: CallSwitch, method: string, path: string) {
  if (entry.method && entry.method.toUpperCase() !== method) return false
  return entry.path.endsWith('*') ? path.startsWith(entry.path.slice(0, -1)) : path === entry.path
}

/** Lets tests refuse, delay or drop the calls to come. */
export function createCallSwitches() {
  let set: { entry: CallSwitch; left: number }[] = []

  function take(method: string, path: string): CallSwitch | undefined {
    const found = set.find(({ entry }) => catches(entry, method, path))
    if (found && --found.left <= 0) set = set.filter((one) => one !== found)
    return found?.entry
  }

  const middleware: MiddlewareHandler<{ Bindings: NodeBindings }> = async (c, next) => {
    const entry = take(c.req.method, c.req.path.replace(/^\/api(?=\/)/, ''))
    if (entry?.delayMs) await new Promise((resolve) => setTimeout(resolve, entry.delayMs))
    if (entry?.drop) {
      c.env.incoming?.socket.destroy()
      return c.body(null, 502)
    }
    if (entry?.refuse) {
      const { status, message = '', code, more } = entry.refuse
      throw new Refusal(status, message, { code, more })
    }
    return next()
  }

  return {
    middleware,
    next: (entry: CallSwitch) => void set.push({ entry, left: entry.times ?? 1 }),
    clear: () => void (set = []),
  }
}

export type CallSwitches = ReturnType<typeof createCallSwitches>
