import type { ModelMessage } from 'ai'
import { pageTexts } from '@/web/model/agents/model-texts'

const OMITTED = '（较早的结果已省略，需要时重新读取）'
/** In characters; a Chinese one is about one token. */
const CONTEXT_LENGTH = 90_000
const SHORT_RESULT = 400
/** Tools whose results may show the whole page; others after it tell only what has changed. */
const PAGE_TOOLS = ['observe', 'act']
const WHOLE_PAGE = new RegExp(`^${pageTexts.url}`, 'm')

type ToolMessage = Extract<ModelMessage, { role: 'tool' }>

const isPageView = ({ content }: ToolMessage) =>
  content.some(
    (part) =>
      part.type === 'tool-result' &&
      PAGE_TOOLS.includes(part.toolName) &&
      part.output.type === 'text' &&
      WHOLE_PAGE.test(part.output.value),
  )

function shortened(message: ToolMessage): ToolMessage {
  const content = message.content.map((part) => {
    if (part.type !== 'tool-result' || part.output.type !== 'text') return part
    const { value } = part.output
    if (value.length <= SHORT_RESULT + OMITTED.length) return part
    return { ...part, output: { ...part.output, value: value.slice(0, SHORT_RESULT) + OMITTED } }
  })
  return { ...message, content }
}

export const hasImage = ({ role, content }: ModelMessage) =>
  role === 'user' && Array.isArray(content) && content.some(({ type }) => type === 'image')

const withoutImage: ModelMessage = { role: 'user', content: '（截图已省略）' }

/** For a model that reads no pictures. */
export const withoutImages = (messages: ModelMessage[]) =>
  messages.map((message) => (hasImage(message) ? withoutImage : message))

const lengthOf = (messages: ModelMessage[]) =>
  JSON.stringify(messages, (key, value: unknown) => (key === 'image' ? '' : value)).length

function withShortResults(messages: ModelMessage[], limit: number): ModelMessage[] {
  const last = messages.findLastIndex(({ role }) => role === 'tool')
  let kept = messages
  for (const [at, message] of messages.entries()) {
    if (at >= last || lengthOf(kept) <= limit) break
    if (message.role === 'tool') kept = kept.with(at, shortened(message))
  }
  return kept
}

/** Drops whole steps, an answer with its results, but never what the user wrote. */
function withoutOldestSteps(messages: ModelMessage[], limit: number): ModelMessage[] {
  let kept = messages
  while (lengthOf(kept) > limit) {
    const start = kept.findIndex(({ role }) => role === 'assistant')
    if (start === kept.findLastIndex(({ role }) => role === 'assistant')) break
    const next = kept.findIndex(({ role }, at) => at > start && role !== 'tool')
    kept = kept.toSpliced(start, next - start)
  }
  return kept
}

/**
 * What goes to the model. Only the newest view of the page is whole: the references in older ones
 * no longer work. Everything else is shortened from the oldest on when the context is full.
 */
export function fitContext(messages: ModelMessage[], limit = CONTEXT_LENGTH): ModelMessage[] {
  const lastView = messages.findLastIndex((one) => one.role === 'tool' && isPageView(one))
  const lastImage = messages.findLastIndex(hasImage)
  const recent = messages.map((message, at) => {
    if (message.role === 'tool' && isPageView(message) && at < lastView) return shortened(message)
    return hasImage(message) && at < lastImage ? withoutImage : message
  })
  return withoutOldestSteps(withShortResults(recent, limit), limit)
}
