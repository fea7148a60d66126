import { once } from 'node:events'
import { basename } from 'node:path'
import { WebSocket } from 'ws'
import { z } from 'zod'

const CONNECT_WITHIN = 10_000

const Reply = z.object({
  id: z.number(),
  result: z.unknown().optional(),
  error: z.object({ message: z.string() }).optional(),
})
const Targets = z.object({
  targetInfos: z.array(z.object({ targetId: z.string(), type: z.string() })),
})
const Session = z.object({ sessionId: z.string() })
const Value = z.object({ result: z.object({ value: z.unknown() }) })
const Handle = z.object({ result: z.object({ objectId: z.string() }) })

/** The file fields of a page with what a person reads beside them. */
const FIELDS = `[...document.querySelectorAll('input[type=file]')].map((input) => {
  let around = input
  while (around && !around.innerText?.trim()) around = around.parentElement
  const own = [...(input.labels ?? [])].map((label) => label.innerText)
  const texts = [...own, input.getAttribute('aria-label'), input.name, around?.innerText]
  return { label: texts.filter(Boolean).join(' ').slice(0, 200), disabled: input.disabled }
})`
const Fields = z.array(z.object({ label: z.string(), disabled: z.boolean() }))

/** Commands to the one page that the endpoint shows first: the task's active tab. */
async function openPage(endpoint: string, signal: AbortSignal) {
  const socket = new WebSocket(endpoint, { handshakeTimeout: CONNECT_WITHIN })
  const waiting = new Map<number, (reply: z.infer<typeof Reply>) => void>()
  let last = 0
  const end = () => {
    socket.terminate()
    for (const [id, settle] of waiting) settle({ id, error: { message: '网页连接已断开' } })
  }
  socket.on('error', end)
  socket.on('close', end)
  signal.addEventListener('abort', end, { once: true })
  socket.on('message', (data: Buffer) => {
    const reply = Reply.safeParse(JSON.parse(data.toString()))
    if (!reply.success) return
    waiting.get(reply.data.id)?.(reply.data)
    waiting.delete(reply.data.id)
  })
  await once(socket, 'open', { signal })

  const send = <Answer extends z.ZodType>(
    answer: Answer,
    method: string,
    params: object = {},
    sessionId?: string,
  ) =>
    new Promise<z.output<Answer>>((resolve, reject) => {
      const id = ++last
      waiting.set(id, ({ result, error }) => {
        if (error) reject(new Error(error.message))
        else resolve(answer.parse(result))
      })
      socket.send(JSON.stringify({ id, method, params, sessionId }))
    })

  const { targetInfos } = await send(Targets, 'Target.getTargets')
  const target = targetInfos.find(({ type }) => type === 'page')
  if (!target) throw new Error('尚未打开网页')
  const { sessionId } = await send(Session, 'Target.attachToTarget', {
    targetId: target.targetId,
    flatten: true,
  })
  return {
    evaluate: <Answer extends z.ZodType>(answer: Answer, expression: string, byValue: boolean) =>
      send(answer, 'Runtime.evaluate', { expression, returnByValue: byValue }, sessionId),
    call: (method: string, params: object) => send(z.unknown(), method, params, sessionId),
    close: () => {
      signal.removeEventListener('abort', end)
      end()
    },
  }
}

function pickField(fields: z.infer<typeof Fields>, wanted: string): number {
  const usable = fields.flatMap((field, at) => (field.disabled ? [] : [{ ...field, at }]))
  const named = wanted ? usable.filter(({ label }) => label.includes(wanted)) : usable
  const [only, ...others] = named
  if (only && others.length === 0) return only.at
  const known = usable.map(({ label }) => `「${label.replaceAll(/\s+/g, ' ')}」`).join('、')
  throw new Error(known ? `请指明上传项，页面上有：${known}` : '页面上没有可用的上传项')
}

/** Puts local files into a file field, as choosing them in the dialog would. Answers their names. */
export async function chooseFiles(
  endpoint: string,
  field: string,
  paths: string[],
  signal: AbortSignal,
): Promise<string> {
  const page = await openPage(endpoint, signal)
  try {
    const { result } = await page.evaluate(Value, FIELDS, true)
    const at = pickField(Fields.parse(result.value), field)
    const input = `document.querySelectorAll('input[type=file]')[${at}]`
    const handle = await page.evaluate(Handle, input, false)
    await page.call('DOM.setFileInputFiles', { files: paths, objectId: handle.result.objectId })
    return paths.map((path) => basename(path)).join('、')
  } finally {
    page.close()
  }
}
