import { z } from 'zod'
import { type AgentAsk, AskFirst } from '@/web/model/agents/agent-commands'
import type { RunMessage } from '@/web/model/agents/agent-messages'
import { askedFirstPrefix } from '@/web/model/agents/message-texts'
import type { AskUserQuestion, QuestionAnswer } from '@/web/model/agents/question'

/** What a tool tells the model, and what of it the conversation shows besides the text. */
export interface ToolOutcome {
  text: string
  isError?: boolean
  /** Base64; the size where it is known. */
  image?: { data: string; mediaType: string; width?: number; height?: number }
  questionAnswers?: QuestionAnswer[]
  /** Something on the page is done that was not before. */
  movesOn?: boolean
  /** The next step is the user's: the agent may only say so and end its turn. */
  handsOver?: boolean
  /** Not the agent's questions: what it wanted needs the user's word first. */
  asks?: AskUserQuestion[]
}

export interface AgentTool {
  description: string
  input: z.ZodType
  /** Progress line while it works. */
  trace: string
  run: (input: unknown, callId: string) => Promise<ToolOutcome>
}

export type AgentTools = Record<string, AgentTool>

/** What tools stand on: the run they belong to, and the main process. */
export interface ToolParts {
  run: RunMessage
  signal: AbortSignal
  ask: (command: AgentAsk) => Promise<unknown>
}

/** For what models also write as a number, such as the number of an element. */
export const ModelText = z.preprocess(
  (given) => (typeof given === 'number' ? String(given) : given),
  z.string(),
)

interface ToolPlan<Input extends z.ZodType> {
  description: string
  input: Input
  trace: string
  run: (input: z.output<Input>, callId: string) => Promise<ToolOutcome | string>
}

/** A call that its schema refuses is answered with the reason, so that the model can mend it. */
export function agentTool<Input extends z.ZodType>(plan: ToolPlan<Input>): AgentTool {
  return {
    ...plan,
    async run(given, callId) {
      const input = plan.input.safeParse(given)
      if (!input.success) {
        return { text: `参数不正确：${z.prettifyError(input.error)}`, isError: true }
      }
      const outcome = await plan.run(input.data, callId)
      return typeof outcome === 'string' ? { text: outcome } : outcome
    },
  }
}

/** Many operations answer nothing but that they are done. */
export function asText(value: unknown): string {
  if (value === null || value === undefined) return '完成'
  return typeof value === 'string' ? value : JSON.stringify(value)
}

const ASKED = `${askedFirstPrefix}这不是用户自己提出的，已用卡片请用户决定。用一句话告诉用户，然后结束本轮；用户同意后再调用一次。`

/** An answer of the main process, or what it has the user asked first. */
export function outcomeOf(answer: unknown): ToolOutcome {
  const { askFirst: asks, declined = [], ...rest } = AskFirst.safeParse(answer).data ?? {}
  if (!asks) return { text: asText(answer) }
  const isAsked = asks.length > 0
  const lines = [
    isAsked && ASKED,
    declined.length > 0 &&
      `用户已经拒绝过，没有执行，不要再试：${declined.join('')}同一次调用里用户同意的其他修改，去掉这些后再调用一次；没有就继续其他工作。`,
    Object.keys(rest).length > 0 && `其余的结果：${asText(rest)}`,
  ]
  const text = lines.filter(Boolean).join('\n')
  return { text, isError: true, ...(isAsked && { asks, handsOver: true }) }
}
