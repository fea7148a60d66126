import { z } from 'zod'

/** Calls that one process answers for another, declared once: both sides derive from it. */
export type CallMap = Record<string, { input: z.ZodType; output: z.ZodType }>

export type Calls<M extends CallMap> = {
  [K in keyof M]: (input: z.input<M[K]['input']>) => Promise<z.output<M[K]['output']>>
}

export type Handlers<M extends CallMap, Sender = void> = {
  [K in keyof M]: (
    input: z.output<M[K]['input']>,
    sender: Sender,
  ) => z.input<M[K]['output']> | Promise<z.input<M[K]['output']>>
}

export type Request = (name: string, input: unknown) => Promise<unknown>

/** The asking side, over anything that can carry one request and its answer. */
export function callsThrough<M extends CallMap>(map: M, request: Request): Calls<M> {
  const entries = Object.entries(map).map(([name, call]) => [
    name,
    async (input: unknown) => call.output.parse(await request(name, input)),
  ])
  return Object.fromEntries(entries) as Calls<M>
}

/** The answering side: what arrives is parsed before a handler sees it. */
export function answerCalls<M extends CallMap, Sender = void>(
  map: M,
  handlers: Handlers<M, Sender>,
): (name: string, input: unknown, sender: Sender) => Promise<unknown> {
  return async (name, input, sender) => {
    if (!Object.hasOwn(map, name)) throw new Error(`Unknown call: ${name}`)
    const handle = handlers[name as keyof M] as (input: unknown, sender: Sender) => unknown
    return handle(map[name]!.input.parse(input), sender)
  }
}

/** A message port, a child process, a worker: whatever posts messages and may close. */
export interface MessageLine {
  post: (message: unknown) => void
  onMessage: (listener: (message: unknown) => void) => void
  onClose: (listener: () => void) => void
}

const Ask = z.object({ ask: z.number(), name: z.string(), input: z.unknown().optional() })
const Answer = z.object({
  answer: z.number(),
  value: z.unknown().optional(),
  error: z.string().optional(),
})

/** Requests over a line of messages. Waiting ones fail when the line closes. */
export function requestOver(line: MessageLine, closedText = '连接已断开'): Request {
  const waiting = new Map<
    number,
    { resolve: (value: unknown) => void; reject: (e: Error) => void }
  >()
  let last = 0
  let closed = false

  line.onMessage((message) => {
    const reply = Answer.safeParse(message)
    if (!reply.success) return
    const call = waiting.get(reply.data.answer)
    waiting.delete(reply.data.answer)
    if (reply.data.error === undefined) call?.resolve(reply.data.value)
    else call?.reject(new Error(reply.data.error))
  })
  line.onClose(() => {
    closed = true
    for (const call of waiting.values()) call.reject(new Error(closedText))
    waiting.clear()
  })

  return (name, input) =>
    new Promise((resolve, reject) => {
      if (closed) throw new Error(closedText)
      const ask = ++last
      line.post({ ask, name, input })
      waiting.set(ask, { resolve, reject })
    })
}

export function answerOver(
  line: MessageLine,
  answer: (name: string, input: unknown) => Promise<unknown>,
): void {
  line.onMessage(async (message) => {
    const call = Ask.safeParse(message)
    if (!call.success) return
    const reply = await answer(call.data.name, call.data.input).then(
      (value) => ({ value }),
      (error: unknown) => ({ error: error instanceof Error ? error.message : String(error) }),
    )
    line.post({ answer: call.data.ask, ...reply })
  })
}
