import { z } from 'zod'
import { clientBriefs, systemTimeMarker } from '@/web/model/agents/message-texts'
import { saidForUser } from '@/web/model/agents/model-texts'
import { readJson } from '@/web/model/read-json'

const TextPart = z.looseObject({ type: z.string(), text: z.string().optional() })
const Content = z.union([z.string(), z.array(TextPart)]).nullish()

const ToolCall = z.object({
  id: z.string(),
  function: z.object({ name: z.string(), arguments: z.string() }),
})

/** The part of the common chat protocol that the scripts read. */
export const ChatRequest = z.looseObject({
  model: z.string(),
  messages: z.array(
    z.object({
      role: z.enum(['system', 'developer', 'user', 'assistant', 'tool']),
      content: Content,
      tool_calls: z.array(ToolCall).nullish(),
      tool_call_id: z.string().nullish(),
    }),
  ),
  tools: z.array(z.object({ function: z.object({ name: z.string() }) })).default([]),
  tool_choice: z.unknown().optional(),
  stream: z.boolean().nullish(),
})
export type ChatRequest = z.infer<typeof ChatRequest>

/** More than anybody writes, helpers' answers included; patterns take time by the square of what has no end. */
const MOST_SAID = 20_000

export interface Step {
  name: string
  input: Record<string, unknown>
  result: string
}

/** The agent's words above a card with the whole form. */
export const cardWords = {
  first: '申请表已经按档案填好，请核对后在确认卡片上选择。我不会自动提交。',
  again: '有内容和你上次确认的不同，还没有提交。不同之处标在卡片上，请再核对一次。',
}
const isCardWord = (text: string) =>
  Object.values(cardWords).some((words) => text.trim().endsWith(words))

/** A request as a script sees it: what the user wants, and what has been done about it since. */
export interface TurnView {
  system: string
  userText: string
  /** What the agent's program has told with it: the time, and what a page has said meanwhile. */
  told: string
  /** What the assistant had said before that, the latest first. */
  heard: string[]
  steps: Step[]
  /** All that the user has said, the oldest first. */
  said: string[]
  /** What of it no card has answered yet, by showing the form as it is since. */
  unshown: string[]
  /** What the agent has said since that card. */
  remarks: string[]
  /** When the user said it, in epoch milliseconds. */
  now: number
  tools: ReadonlySet<string>
  /** False when only words are wanted. */
  mayCall: boolean
}

export interface ScriptReply {
  text?: string
  call?: { name: string; input: object }
}

export const say = (text: string): ScriptReply => ({ text })
export const call = (name: string, input: object = {}, text?: string): ScriptReply => ({
  ...(text && { text }),
  call: { name, input },
})

function textOf(content: z.infer<typeof Content>): string {
  if (typeof content === 'string') return content
  return (content ?? []).map(({ text }) => text ?? '').join('')
}

/** A client's own words for the same beginning ask for nothing of their own. */
const plainly = (text: string) =>
  Object.values(clientBriefs).reduce((said, brief) => said.replace(brief, saidForUser.begin), text)

const saidIn = (content: z.infer<typeof Content>): string =>
  plainly(textOf(content).trim().slice(0, MOST_SAID))

const JsonRecord = z.record(z.string(), z.unknown())
export const readRecord = (text: string) => JsonRecord.safeParse(readJson(text)).data ?? {}

const SystemTime = z.object({ now: z.coerce.date() })

function toldTime(told: string): number {
  const [time = ''] = told.slice(systemTimeMarker.length).split('\n')
  return (SystemTime.safeParse(readJson(time)).data?.now ?? new Date()).getTime()
}

type Message = ChatRequest['messages'][number]

/** Stands in a message of its own. */
const isTold = ({ role, content }: Message) =>
  role === 'user' && textOf(content).startsWith(systemTimeMarker)

export function readTurn({ messages: all, tools, tool_choice: choice }: ChatRequest): TurnView {
  const told = textOf(all.findLast(isTold)?.content)
  const messages = all.filter((message) => !isTold(message))
  const start = messages.findLastIndex(
    ({ role, content }) => role === 'user' && textOf(content).trim() !== '',
  )
  const since = messages.slice(start + 1)
  const card = messages.findLastIndex(
    ({ role, content }) => role === 'assistant' && isCardWord(textOf(content)),
  )
  const saidSince = (place: number, by = 'user') =>
    messages.slice(place).flatMap(({ role, content }) => (role === by ? saidIn(content) : []))
  const results = new Map(
    since.map((message) => [message.tool_call_id ?? '', textOf(message.content)]),
  )
  return {
    system: messages
      .filter(({ role }) => role === 'system' || role === 'developer')
      .map(({ content }) => textOf(content))
      .join('\n'),
    userText: saidIn(messages[start]?.content),
    told,
    heard: messages
      .slice(0, Math.max(0, start))
      .filter(({ role }) => role === 'assistant')
      .map(({ content }) => textOf(content).trim())
      .toReversed(),
    steps: since.flatMap(({ tool_calls: calls }) =>
      (calls ?? []).map(({ id, function: { name, arguments: input } }) => ({
        name,
        input: readRecord(input),
        result: results.get(id) ?? '',
      })),
    ),
    said: saidSince(0),
    unshown: saidSince(card + 1),
    remarks: saidSince(card + 1, 'assistant'),
    now: toldTime(told),
    tools: new Set(tools.map((tool) => tool.function.name)),
    mayCall: tools.length > 0 && choice !== 'none',
  }
}
