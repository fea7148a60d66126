import { randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import type { ScriptReply } from './chat-request'

const PIECE = 4
/** About as fast as a person reads. */
const PIECE_EVERY = 25

function toolCalls({ call }: ScriptReply) {
  if (!call) return undefined
  const { name, input } = call
  const id = `call_${randomUUID()}`
  return [{ index: 0, id, type: 'function', function: { name, arguments: JSON.stringify(input) } }]
}

const finishReason = ({ call }: ScriptReply) => (call ? 'tool_calls' : 'stop')

const heading = (model: string, object: string) => ({
  id: `chatcmpl-${randomUUID()}`,
  object,
  created: Math.floor(Date.now() / 1000),
  model,
})

export function wholeAnswer(model: string, reply: ScriptReply) {
  const message = { role: 'assistant', content: reply.text ?? null, tool_calls: toolCalls(reply) }
  return {
    ...heading(model, 'chat.completion'),
    choices: [{ index: 0, message, finish_reason: finishReason(reply) }],
  }
}

async function* deltas(reply: ScriptReply, signal: AbortSignal) {
  yield { role: 'assistant', content: '' }
  const characters = Array.from(reply.text ?? '')
  for (let at = 0; at < characters.length; at += PIECE) {
    await sleep(PIECE_EVERY, undefined, { signal })
    yield { content: characters.slice(at, at + PIECE).join('') }
  }
  const calls = toolCalls(reply)
  if (calls) yield { tool_calls: calls }
}

/** The answer piece by piece, as a model writes it; ends when the reader leaves. */
export function streamedAnswer(model: string, reply: ScriptReply, signal: AbortSignal): Response {
  const head = heading(model, 'chat.completion.chunk')
  const encoder = new TextEncoder()
  const line = (delta: object, finish: string | null) =>
    `data: ${JSON.stringify({ ...head, choices: [{ index: 0, delta, finish_reason: finish }] })}\n\n`

  async function* lines() {
    for await (const delta of deltas(reply, signal)) yield line(delta, null)
    yield line({}, finishReason(reply))
    yield 'data: [DONE]\n\n'
  }

  const pieces = lines()
  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      const piece = await pieces.next().catch(() => null)
      if (!piece || piece.done) controller.close()
      else controller.enqueue(encoder.encode(piece.value))
    },
    async cancel() {
      await pieces.return(undefined)
    },
  })
  return new Response(body, { headers: { 'Content-Type': 'text/event-stream; charset=utf-8' } })
}
