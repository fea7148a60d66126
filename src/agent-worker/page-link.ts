import { once } from 'node:events'
import { WebSocket } from 'ws'
import { z } from 'zod'

const CONNECT_WITHIN = 10_000
const ANSWER_WITHIN = 20_000

const Reply = z.object({
  id: z.number(),
  result: z.unknown().optional(),
  error: z.object({ message: z.string() }).optional(),
})
const Targets = z.object({
  targetInfos: z.array(z.object({ targetId: z.string(), type: z.string() })),
})
const Session = z.object({ sessionId: z.string() })
const Evaluated = z.object({ result: z.object({ value: z.unknown() }) })

async function openSocket(endpoint: string, signal: AbortSignal) {
  const socket = new WebSocket(endpoint, { handshakeTimeout: CONNECT_WITHIN })
  const waiting = new Map<number, (reply: z.infer<typeof Reply>) => void>()
  let last = 0

  const end = () => {
    signal.removeEventListener('abort', end)
    socket.terminate()
    for (const [id, settle] of waiting) settle({ id, error: { message: '网页连接已断开' } })
    waiting.clear()
  }
  socket.on('error', end)
  socket.on('close', end)
  signal.addEventListener('abort', end)
  socket.on('message', (data: Buffer) => {
    const reply = Reply.safeParse(JSON.parse(data.toString()))
    if (reply.success) waiting.get(reply.data.id)?.(reply.data)
  })
  await once(socket, 'open', { signal })

  return {
    /** By tab: what one session has found in a page is unknown to the others. */
    sessions: new Map<string, string>(),
    isOpen: () => socket.readyState === WebSocket.OPEN,
    send: (method: string, params: object, sessionId?: string) =>
      new Promise<unknown>((resolve, reject) => {
        const id = ++last
        const settle = ({ result, error }: z.infer<typeof Reply>) => {
          clearTimeout(timer)
          waiting.delete(id)
          if (error) reject(new Error(error.message))
          else resolve(result)
        }
        const timer = setTimeout(() => {
          settle({ id, error: { message: '网页没有回应' } })
        }, ANSWER_WITHIN)
        waiting.set(id, settle)
        socket.send(JSON.stringify({ id, method, params, sessionId }))
      }),
  }
}

/**
 * The debugging endpoint of the task's own tabs, for what the page commands cannot do. It stays
 * open for the whole turn: when it closes, the references of the latest observation go with it.
 */
export function createPageLink(findEndpoint: () => Promise<string>, signal: AbortSignal) {
  let socket: ReturnType<typeof openSocket> | undefined

  async function connect() {
    const open = await socket?.catch(() => undefined)
    if (open?.isOpen()) return open
    socket = findEndpoint().then((endpoint) => openSocket(endpoint, signal))
    return socket
  }

  /** Reaches the task's active tab, which the endpoint names first. */
  async function call<Answer extends z.ZodType>(
    answer: Answer,
    method: string,
    params: object = {},
  ): Promise<z.output<Answer>> {
    const { send, sessions } = await connect()
    const { targetInfos } = Targets.parse(await send('Target.getTargets', {}))
    const target = targetInfos.find(({ type }) => type === 'page')
    if (!target) throw new Error('尚未打开网页')
    const { targetId } = target
    try {
      const session =
        sessions.get(targetId) ??
        Session.parse(await send('Target.attachToTarget', { targetId, flatten: true })).sessionId
      sessions.set(targetId, session)
      return answer.parse(await send(method, params, session))
    } catch (error) {
      // It may have been the session that was over.
      sessions.delete(targetId)
      throw error
    }
  }

  return {
    async open() {
      await connect()
    },
    call,
    /** The value of an expression in the page. */
    async evaluate<Value extends z.ZodType>(
      value: Value,
      expression: string,
    ): Promise<z.output<Value>> {
      const params = { expression, returnByValue: true }
      return value.parse((await call(Evaluated, 'Runtime.evaluate', params)).result.value)
    },
  }
}

export type PageLink = ReturnType<typeof createPageLink>
