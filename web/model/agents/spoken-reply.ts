import { spokenChoice } from '@/web/model/applications/spoken-choice'
import type { TaskMessage } from '@/web/model/applications/task-message'
import { askUserQuestionTool, type QuestionReply, questionSubject } from './question'
import { collectQuestionCards } from './question-cards'

/** Of nothing but these is made what only tells that somebody is done, or that it is to go on. */
const GOES_ON =
  /[我你都请再就在上里后并且好了完成过吧啊呢哦嗯的行\s\p{P}]|已经?|现在|当前|网[页站]|页面|继续|填写?|改|选择?|上?传|登录|提交|投递|报名|验证|检查|核对|刷新|处理|搞定|确认|没问题|可以|一下/gu
/** Asks back, wants something else, or time to think. */
const ASKS =
  /(?:[？?吗呢]|怎么样?|什么|多少)\s*$|^.{0,20}(?:改[成为到]|换[成为])|^(?:请|帮|麻烦|等[一下会]|稍等|晚点|不知道|不清楚|我?[再先]?想想)|不投了/u

/** Whether what somebody writes while one field waits is what that is to say: then all of it is. */
export const isWholeAnswer = (text: string): boolean =>
  text.replaceAll(GOES_ON, '') !== '' && !ASKS.test(text)

type Said = Pick<TaskMessage, 'role' | 'content'>

/** Nothing else has been spoken of since. */
const isLastAsked = (messages: readonly Said[]) => {
  const isAsked = ({ content }: Said) =>
    content.type === 'tool_call' && content.name === askUserQuestionTool
  const isUsers = ({ role, content }: Said) => role === 'user' && content.type === 'text'
  return messages.findLastIndex(isAsked) > messages.findLastIndex(isUsers)
}

/** What is written beside a card with one question answers it. */
export function spokenReply(messages: readonly Said[], said: string): QuestionReply | undefined {
  if (!isLastAsked(messages)) return undefined
  const card = collectQuestionCards(messages).findLast(({ state }) => state === 'open')
  const [question, ...others] = card?.questions ?? []
  if (!card || !question || others.length > 0) return undefined
  const [custom, labels] = [said.trim(), (question.options ?? []).map(({ label }) => label)]
  const chosen = labels.includes(custom)
    ? custom
    : spokenChoice(labels, custom, questionSubject(question))
  if (!chosen && !isWholeAnswer(custom)) return undefined
  // What a list may not take is no fact yet.
  const isFit = chosen || labels.length === 0 || labels.some((label) => custom.includes(label))
  const keep = question.keepAs !== undefined && isFit && { keep: true }
  const answer = chosen ? { selected: [chosen] } : { selected: [], custom }
  return { callId: card.callId, answers: [{ id: question.id, ...answer, ...keep }] }
}
