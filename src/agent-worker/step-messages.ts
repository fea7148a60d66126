import type { ModelMessage } from 'ai'
import type { ModelAnswer, ToolCall } from './model-client'
import type { ToolOutcome } from './tools'

/** A tool call that has its result. */
export interface CallDone {
  callId: string
  call: ToolCall
  outcome: ToolOutcome
}

export function assistantMessage({ text, reasoning }: ModelAnswer, done: CallDone[]): ModelMessage {
  return {
    role: 'assistant',
    content: [
      ...(reasoning ? [{ type: 'reasoning' as const, text: reasoning }] : []),
      ...(text ? [{ type: 'text' as const, text }] : []),
      ...done.map(({ callId, call }) => ({
        type: 'tool-call' as const,
        toolCallId: callId,
        toolName: call.name,
        input: typeof call.input === 'object' ? call.input : {},
      })),
    ],
  }
}

export function resultMessages(done: CallDone[]): ModelMessage[] {
  const content = done.map(({ callId, call, outcome }) => ({
    type: 'tool-result' as const,
    toolCallId: callId,
    toolName: call.name,
    output: { type: 'text' as const, value: outcome.text },
  }))
  const images = done.flatMap(({ outcome }) => outcome.image ?? [])
  return [
    { role: 'tool', content },
    ...images.map(({ data, mediaType }): ModelMessage => ({
      role: 'user',
      content: [{ type: 'image', image: data, mediaType }],
    })),
  ]
}
