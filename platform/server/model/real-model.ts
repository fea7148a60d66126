import { z } from 'zod'

/** A model to use in place of the scripts, behind any address of the common chat protocol. */
export interface RealModel {
  /** As its provider names it, up to and with the version: http://localhost:11434/v1 */
  url: string
  key?: string | undefined
  name: string
}

/** As the person who starts the server sets it; the address alone is enough for many. */
export function realModelFrom(env: Record<string, string | undefined>): RealModel | undefined {
  const { LANZHOU_MODEL_URL: url, LANZHOU_MODEL_KEY: key, LANZHOU_MODEL_NAME: name } = env
  return url ? { url, key, name: name ?? 'default' } : undefined
}

const Part = z.looseObject({ type: z.string(), text: z.string().optional() })
const Message = z.looseObject({
  role: z.string(),
  content: z.union([z.string(), z.array(Part)]).nullish(),
  tool_calls: z.unknown().optional(),
})
type Message = z.infer<typeof Message>
const Conversation = z.looseObject({ messages: z.array(Message) })

const partsOf = ({ content }: Message) =>
  typeof content === 'string' ? [{ type: 'text', text: content }] : (content ?? [])
/** What goes with a call, or answers one, is a message of its own. */
const isSaid = ({ role, tool_calls: calls }: Message) => role !== 'tool' && !calls

/** Some providers refuse two messages in a row from the same side, and texts in parts. */
function inTurns(messages: readonly Message[]): Message[] {
  const turns: Message[] = []
  for (const message of messages) {
    const last = turns.at(-1)
    const isSame = last?.role === message.role && isSaid(last) && isSaid(message)
    const parts = [...(isSame ? partsOf(last) : []), ...partsOf(message)]
    const isText = parts.length > 0 && parts.every(({ type }) => type === 'text')
    const content = isText ? parts.map(({ text }) => text).join('\n\n') : parts
    if (isSame) turns[turns.length - 1] = { ...last, content }
    else turns.push(isSaid(message) ? { ...message, content } : message)
  }
  return turns
}

/** What a provider refuses by itself, whatever it is asked, and the setting that it means. */
const settings: Record<number, string> = {
  401: 'LANZHOU_MODEL_KEY',
  403: 'LANZHOU_MODEL_KEY',
  404: 'LANZHOU_MODEL_URL 或 LANZHOU_MODEL_NAME',
}
const MOST_TOLD = 300

/** For whoever runs the server; another try would end the same. */
export class WrongSetting extends Error {}

/** The key stays on the server: agents come with the user's login and never see it. */
export async function askRealModel(
  { url, key, name }: RealModel,
  request: object,
  signal: AbortSignal,
): Promise<Response> {
  const { data } = Conversation.safeParse(request)
  const asked = data ? { ...data, messages: inTurns(data.messages) } : request
  const response = await fetch(`${url.replace(/\/+$/, '')}/chat/completions`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      ...(key && { Authorization: `Bearer ${key}` }),
    },
    body: JSON.stringify({ ...asked, model: name }),
    signal,
  })
  const headers = new Headers()
  for (const header of ['content-type', 'retry-after']) {
    const value = response.headers.get(header)
    if (value) headers.set(header, value)
  }
  const setting = settings[response.status]
  if (setting) {
    const said = (await response.text()).replaceAll(/\s+/g, ' ').slice(0, MOST_TOLD)
    throw new WrongSetting(`模型服务拒绝了请求（${response.status}），请检查 ${setting}：${said}`)
  }
  return new Response(response.body, { status: response.status, headers })
}
