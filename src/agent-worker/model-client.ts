import { createOpenAICompatible } from '@ai-sdk/openai-compatible'
import {
  jsonSchema,
  streamText,
  ToolChoiceViolationError,
  type ModelMessage,
  type ToolSet,
} from 'ai'
import { z } from 'zod'
import type { ModelRoute } from '@/web/model/agents/agent-messages'
import { modelFailureOf, silentModel } from './model-failure'
import type { AgentTools } from './tools'

export interface ModelRequest {
  route: ModelRoute
  system: string
  messages: ModelMessage[]
  tools: AgentTools
  /** False asks for words only. */
  mayCallTools: boolean
  signal: AbortSignal
  /** How long the model may say nothing before it counts as gone. */
  silence: number
  onPiece: (piece: { text?: string; reasoning?: string }) => void
}

export interface ToolCall {
  name: string
  /** Unchecked: the tool reads it. */
  input: unknown
}

export interface ModelAnswer {
  text: string
  reasoning: string
  calls: ToolCall[]
  finishReason: string
}

/** Descriptions only: the loop runs the tools itself, so that it can stop between two calls. */
function describedTools(tools: AgentTools): ToolSet {
  const entries = Object.entries(tools).map(([name, { description, input }]) => [
    name,
    { description, inputSchema: jsonSchema(z.toJSONSchema(input, { io: 'input' }) as object) },
  ])
  return Object.fromEntries(entries) as ToolSet
}

function languageModel({ provider, baseURL, token, model }: ModelRoute) {
  return createOpenAICompatible({
    name: provider,
    baseURL,
    apiKey: token,
    // A redirect would carry the profile to an address that nobody named.
    fetch: (input, init) => fetch(input, { ...init, redirect: 'error' }),
  })(model)
}

/** Aborts when nothing has come for a while. */
function silenceWatch(after: number) {
  const watch = new AbortController()
  const timer = setTimeout(() => watch.abort(), after)
  return { signal: watch.signal, heard: () => timer.refresh(), end: () => clearTimeout(timer) }
}

/** One request to the model; what goes wrong comes as a `ModelFailure`. */
export async function streamAnswer(request: ModelRequest): Promise<ModelAnswer> {
  const { signal, onPiece } = request
  const silence = silenceWatch(request.silence)
  const answer: ModelAnswer = { text: '', reasoning: '', calls: [], finishReason: '' }
  const tools = describedTools(request.tools)
  try {
    const { fullStream } = streamText({
      model: languageModel(request.route),
      system: request.system,
      messages: request.messages,
      ...(Object.keys(tools).length > 0 && {
        tools,
        toolChoice: request.mayCallTools ? 'auto' : 'none',
      }),
      maxRetries: 0,
      abortSignal: AbortSignal.any([signal, silence.signal]),
      onError: () => {},
    })
    for await (const part of fullStream) {
      silence.heard()
      if (part.type === 'text-delta') {
        answer.text += part.text
        onPiece({ text: part.text })
      } else if (part.type === 'reasoning-delta') {
        answer.reasoning += part.text
        onPiece({ reasoning: part.text })
      } else if (part.type === 'tool-call') {
        answer.calls.push({ name: part.toolName, input: part.input })
      } else if (part.type === 'finish') {
        answer.finishReason = part.finishReason
      } else if (part.type === 'error') {
        // Some models call tools even where they are asked for words only: those calls count for nothing.
        if (!ToolChoiceViolationError.isInstance(part.error)) throw part.error
      }
    }
    signal.throwIfAborted()
    if (silence.signal.aborted) throw silentModel()
    return answer
  } catch (error) {
    signal.throwIfAborted()
    throw silence.signal.aborted ? silentModel() : modelFailureOf(error)
  } finally {
    silence.end()
  }
}
