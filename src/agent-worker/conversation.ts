import { randomUUID } from 'node:crypto'
import type { AgentAsk } from '@/web/model/agents/agent-commands'
import type { AgentChatMessage, RunMessage } from '@/web/model/agents/agent-messages'
import type { JsonObject } from '@/web/model/field-types'
import { callServer } from './business'
import type { MainLine } from './main-line'
import type { ModelAnswer } from './model-client'
import type { ToolOutcome } from './tools'

/** A fast model sends a hundred pieces a second, and each one redraws the client's pages. */
const PIECE_INTERVAL = 60
/** Of a tool's result, as the conversation shows it. */
const SHOWN_RESULT = 4000

type Content = AgentChatMessage['content']

const isJsonObject = (value: unknown): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function resultContent(callId: string, name: string, outcome: ToolOutcome): Content {
  const { text, isError = false, asks, image, questionAnswers } = outcome
  const isCut = text.length > SHOWN_RESULT
  return {
    type: 'tool_result',
    callId,
    name,
    isError: isError && !asks,
    text: isCut ? text.slice(0, SHOWN_RESULT) : text,
    ...(isCut && { truncated: true }),
    ...(image?.width && image.height && { image: { width: image.width, height: image.height } }),
    ...(questionAnswers && { questionAnswers }),
  }
}

/** What the user sees of a turn, as it happens. */
export function createConversation(line: MainLine, run: RunMessage, signal: AbortSignal) {
  const { taskId, epoch, kind } = run
  let lastTime = 0
  let unsaved: AgentChatMessage[] = []
  let saving = Promise.resolve()

  /** Later items have later times: the server orders an application's conversation by them. */
  function stamp() {
    lastTime = Math.max(Date.now(), lastTime + 1)
    return new Date(lastTime).toISOString()
  }

  function show(role: AgentChatMessage['role'], content: Content, id: string = randomUUID()) {
    const message = { id, role, content, createdAt: stamp() }
    line.send({ type: 'chat-message', taskId, epoch, message })
    if (content.type !== 'retry') unsaved.push(message)
  }

  /** Collects the pieces of one attempt and passes them on a few times a second. */
  function stream() {
    const attemptId = randomUUID()
    const createdAt = stamp()
    let text = ''
    let reasoning = ''
    let timer: NodeJS.Timeout | undefined
    const flush = () => {
      clearTimeout(timer)
      timer = undefined
      if (!text && !reasoning) return
      const delta = { attemptId, text, reasoning, createdAt }
      line.send({ type: 'chat-delta', taskId, epoch, delta })
      text = ''
      reasoning = ''
    }
    return {
      add(piece: { text?: string; reasoning?: string }) {
        text += piece.text ?? ''
        reasoning += piece.reasoning ?? ''
        timer ??= setTimeout(flush, PIECE_INTERVAL)
      },
      flush,
    }
  }

  return {
    stream,
    progress: (name: string) => line.send({ type: 'trace', taskId, epoch, name }),
    answer({ text, reasoning }: Pick<ModelAnswer, 'text' | 'reasoning'>) {
      if (text.trim() || reasoning.trim()) {
        show('assistant', { type: 'text', text, ...(reasoning && { reasoning }) })
      }
      line.send({ type: 'chat-delta', taskId, epoch, delta: { done: true } })
    },
    call(callId: string, name: string, input: unknown) {
      const known = isJsonObject(input) && { arguments: input }
      show('assistant', { type: 'tool_call', callId, name, ...known })
    },
    result: (callId: string, name: string, outcome: ToolOutcome) =>
      show('tool', resultContent(callId, name, outcome)),
    /** One notice per request: the later retry takes the place of the earlier one. */
    retry: (id: string, content: Omit<Extract<Content, { type: 'retry' }>, 'type'>) =>
      show('system', { type: 'retry', ...content }, id),
    /**
     * Puts an application's conversation on the server, where the workbench reads it. The user's
     * messages stand there in turn 0, so that these do too and the time orders them.
     */
    save(): Promise<void> {
      if (kind !== 'application' || unsaved.length === 0) return saving
      const rows = unsaved.map((message) => ({
        ...message,
        type: message.content.type,
        turn: 0,
        step: 0,
        seq: 0,
      }))
      unsaved = []
      const ask = (command: AgentAsk) => line.ask(run, command, signal)
      const earlier = saving
      saving = (async () => {
        await earlier
        // The client has them all the same.
        await callServer({ ask }, 'messages.save', { rows }).catch(() => {})
      })()
      return saving
    },
  }
}

export type Conversation = ReturnType<typeof createConversation>
