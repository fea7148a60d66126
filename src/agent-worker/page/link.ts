import { once } from 'node:events'
import { WebSocket } from 'ws'
import { z } from 'zod'
import { createAwaitedAnswers } from '@/web/model/agents/awaited-answers'

const CONNECT_WITHIN = 10_000
const patience = { within: 20_000, late: '网页没有回应' }
const CUT_OFF = '网页连接已断开'
const SAME_TAB_MS = 400
/** A window in which something is chosen comes at a press, and goes at the next. */
const OTHER_TABS = /^Target\.target(Created|Destroyed)$/

const Reply = z.object({
  id: z.number(),
  result: z.unknown().optional(),
  error: z.object({ message: z.string() }).optional(),
})
const Event = z.object({
  method: z.string(),
  params: z.unknown(),
  sessionId: z.string().optional(),
})
const Targets = z.object({
  targetInfos: z.array(z.object({ targetId: z.string(), type: z.string() })),
})
const GuardAnswer = z.object({ refusal: z.string().default(''), notice: z.string().default('') })
const Session = z.object({ sessionId: z.string() })

async function openSocket(endpoint: string, signal: AbortSignal) {
  const socket = new WebSocket(endpoint, { handshakeTimeout: CONNECT_WITHIN })
  const answers = createAwaitedAnswers()
  let last = 0

  const settle = ({ id, result, error }: z.infer<typeof Reply>) =>
    error ? answers.fail(id, error.message) : answers.answer(id, result)

  const listeners = new Set<(event: z.infer<typeof Event>) => void>()
  const end = () => {
    signal.removeEventListener('abort', end)
    socket.terminate()
    answers.failAll(CUT_OFF)
  }
  socket.on('error', end)
  socket.on('close', end)
  signal.addEventListener('abort', end)
  socket.on('message', (data: Buffer) => {
    const message: unknown = JSON.parse(data.toString())
    const reply = Reply.safeParse(message)
    if (reply.success) settle(reply.data)
    const event = Event.safeParse(message)
    if (event.success) for (const listener of listeners) listener(event.data)
  })
  await once(socket, 'open', { signal })

  return {
    /** By tab: what one session has found in a page is unknown to the others. */
    sessions: new Map<string, string>(),
    listeners,
    isOpen: () => socket.readyState === WebSocket.OPEN,
    send: async (method: string, params: object, sessionId?: string): Promise<unknown> => {
      // Otherwise whoever still asks after the end of a run would wait for nobody.
      if (socket.readyState !== WebSocket.OPEN) throw new Error(CUT_OFF)
      const id = ++last
      const answer = answers.wait(id, patience)
      socket.send(JSON.stringify({ id, method, params, sessionId }))
      return answer
    },
  }
}

/**
 * The debugging endpoint of the task's own tabs, for what the page commands cannot do. It stays
 * open for the whole turn: when it closes, the references of the latest observation go with it.
 */
export function createPageLink(findEndpoint: () => Promise<string>, signal: AbortSignal) {
  let socket: ReturnType<typeof openSocket> | undefined
  let last: { tab: ReturnType<typeof findTab>; at: number } | undefined

  // One after the other: the endpoint of a second connection would take the place of the first.
  const connect = () => (socket = reach(socket))

  async function reach(known: typeof socket) {
    const open = await known?.catch(() => undefined)
    if (open?.isOpen()) return open
    const fresh = await openSocket(await findEndpoint(), signal)
    fresh.listeners.add(({ method }) => {
      if (OTHER_TABS.test(method)) last = undefined
    })
    await fresh.send('Target.setDiscoverTargets', { discover: true })
    return fresh
  }

  /** The task's active tab; asking for it each time would double the way of every question. */
  async function openTab() {
    if (!last || performance.now() - last.at > SAME_TAB_MS) {
      const tab = findTab()
      last = { tab, at: performance.now() }
      tab.catch(() => (last = undefined))
    }
    return last.tab
  }

  /** The endpoint names the active tab first. */
  async function findTab() {
    const { send, sessions, listeners } = await connect()
    const { targetInfos } = Targets.parse(await send('Target.getTargets', {}))
    const target = targetInfos.find(({ type }) => type === 'page')
    if (!target) throw new Error('尚未打开网页')
    const { targetId } = target
    const attach = async () => {
      const params = { targetId, flatten: true }
      const { sessionId } = Session.parse(await send('Target.attachToTarget', params))
      sessions.set(targetId, sessionId)
      return sessionId
    }
    return {
      targetId,
      /** Answers how to hear no more. */
      listen(hear: (method: string, params: unknown) => void) {
        const listen = ({ method, params, sessionId }: z.infer<typeof Event>) => {
          if (sessionId === sessions.get(targetId)) hear(method, params)
        }
        listeners.add(listen)
        return () => void listeners.delete(listen)
      },
      /** The next event of a kind; an error when it does not come. */
      hear: <Params extends z.ZodType>(params: Params, method: string, within: number) =>
        new Promise<z.output<Params>>((resolve, reject) => {
          const end = (settle: () => void) => {
            clearTimeout(timer)
            listeners.delete(listen)
            settle()
          }
          const timer = setTimeout(() => end(() => reject(new Error('网页没有回应'))), within)
          const listen = (event: z.infer<typeof Event>) => {
            if (event.method !== method || event.sessionId !== sessions.get(targetId)) return
            end(() => resolve(params.parse(event.params)))
          }
          listeners.add(listen)
        }),
      /** Only a guarded endpoint knows of steps; a browser's own has nothing to say. */
      tellGuard: async (method: 'beginStep' | 'endStep' | 'lookBy', params: object = {}) => {
        const session = sessions.get(targetId) ?? (await attach())
        const told = send(`Agent.${method}`, params, session).catch(() => ({}))
        return GuardAnswer.parse(await told)
      },
      async call<Answer extends z.ZodType>(
        answer: Answer,
        method: string,
        params: object = {},
      ): Promise<z.output<Answer>> {
        try {
          return answer.parse(
            await send(method, params, sessions.get(targetId) ?? (await attach())),
          )
        } catch (error) {
          // It may have been the session that was over.
          sessions.delete(targetId)
          last = undefined
          throw error
        }
      },
    }
  }

  return {
    openTab,
    /** Another tab may be the active one by now. */
    lookAgain: () => void (last = undefined),
  }
}

export type PageLink = ReturnType<typeof createPageLink>
export type PageTab = Awaited<ReturnType<PageLink['openTab']>>
