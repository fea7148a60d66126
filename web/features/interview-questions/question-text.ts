// What a collector takes for a question is often a heading, a greeting or three questions in one.

// Within a text a point before a digit belongs to a version: "HTTP 1.1".
const NUMBER = String.raw`(?<![\d.])\d{1,2}(?:[、．)]|\.(?!\d))`
const CHINESE_NUMBER = '[一二三四五六七八九十]+[、.．)]'
const marker = new RegExp(
  String.raw`^\s*(?:Q\d+\s*[:：]|第?\d+\s*[问题]?\s*[、.．)]|[一二三四五六七八九十]+\s*[、.．)]|[（(【[]\s*\d+\s*[)）】\]])\s*`,
  'i',
)
const nextItem = new RegExp(
  String.raw`\s+(?=${NUMBER}|\d{1,2}\.\d{1,2}\s*(?:更新|进度)|${CHINESE_NUMBER})`,
)
const numbers = new RegExp(NUMBER, 'g')

const pairs = ['“”', '‘’', '""', "''", '（）', '()', '【】', '[]'] as const

/** Without brackets and quotes around the whole or without a partner; those inside stay whole. */
function unwrap(text: string): string {
  const bare = text.trim()
  for (const [open, close] of pairs as unknown as [string, string][]) {
    const hasPartner = bare.indexOf(close, 1)
    if (bare.startsWith(open)) {
      if (hasPartner < 0) return unwrap(bare.slice(1))
      if (hasPartner === bare.length - 1) return unwrap(bare.slice(1, -1))
    } else if (bare.endsWith(close) && !bare.slice(0, -1).includes(open)) {
      return unwrap(bare.slice(0, -1))
    }
  }
  return bare
}

/** Without its number, the brackets around it and runs of blanks. */
export const cleanQuestionText = (text: string | null | undefined): string =>
  unwrap((text ?? '').replace(marker, ''))
    .replaceAll(/\s+/g, ' ')
    .trim()

/** The first of the questions that stand in one text. */
export const firstQuestionText = (text: string | null | undefined): string =>
  cleanQuestionText(cleanQuestionText(text).split(nextItem).find(Boolean))

const chatter =
  /更新进度|已发意向书|等待约HR面|timeline|内推码|投递链接|发面经|私信|冲冲冲|bg是|本人情况|笔试|凉经|牛客|小红书约|分享|记录下昨天|流程状态/i
const heading = /^(?:\d{1,2}\s*)?(?:电话面试|一面|二面|三面|四面|hr面|技术面|秋招|春招|实习)/i

const isAsked = (text: string): boolean =>
  text.length >= 4 && text.length <= 90 && !chatter.test(text)

const topics =
  /为什么|怎么|如何|什么|哪些|介绍一下|谈谈|说说|区别|项目|实习|经历|职业规划|自我介绍/g
const signs =
  /[?？]|为什么|怎么|如何|是否|区别|介绍一下|谈谈|说说|什么|多少|哪些|项目|实习|经历|职业规划|自我介绍|Agent|大模型|全栈|前端|后端|数据库|网络|操作系统|算法|缓存|架构|LangGraph|RAG|LLM|HTTP|Redis|React|Vue/i

const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0

/** Whether the question bank takes it. */
export function isRealQuestion(text: string | null | undefined): boolean {
  const question = firstQuestionText(text)
  return (
    isAsked(question) &&
    !heading.test(question) &&
    count(question, numbers) < 2 &&
    count(question, topics) < 3 &&
    signs.test(question)
  )
}

interface Asked {
  question: string
  questionType?: string | undefined
  category?: string | undefined
  answer?: string | undefined
}

const MOST_REVIEWED = 10

/** A write-up's questions to go over quickly. It shows more than the bank: headings help to follow. */
export function quickReview(asked: readonly Asked[] | null | undefined): Asked[] {
  const known = new Map<string, Asked>()
  for (const one of asked ?? []) {
    const question = firstQuestionText(one.question)
    const answer = (one.answer ?? '').replaceAll(/\s+/g, ' ').trim()
    if (isAsked(question) && !known.has(question)) known.set(question, { ...one, question, answer })
  }
  return [...known.values()].slice(0, MOST_REVIEWED)
}

/** One for each sentence, as write-ups are often a single block. */
export const writeUpParagraphs = (content: string | null | undefined): string[] =>
  (content ?? '')
    .replaceAll(/\r\n?/g, '\n')
    .replaceAll(/([。！？；;])(?!\n)/g, '$1\n')
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
