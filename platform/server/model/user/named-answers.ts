import type { TurnView } from '@/platform/server/model/chat-request'
import { taskTexts } from '@/web/model/agents/model-texts'
import { isWholeAnswer } from '@/web/model/agents/spoken-answers'
import { type Asked, requestsIn, type Wish, wishesIn, withoutAsides } from './wishes'

/** A code goes from its user into the page, past the agent. */
const TODO = new RegExp(`^${taskTexts.todo}(?:选择|填写|输入)((?!.*验证码)[^，\\n]{2,20})`, 'm')
const REFUSED = /^- 「(.+?)」：/gm

/** The one field that the user was asked to see to. */
function fieldAsked({ system, heard }: TurnView): string | undefined {
  const [refused, ...others] = (heard[0] ?? '').matchAll(REFUSED)
  if (others.length > 0) return undefined
  return (refused ?? TODO.exec(system))?.[1]
}

/** "北京" after "需要你来完成：选择意向工作城市": an answer without the name of its field. */
export function namedAnswer(turn: TurnView, asked: Asked = []): Wish | undefined {
  const label = fieldAsked(turn)
  const value = withoutAsides(turn.userText).trim()
  const isOther = () => wishesIn(value, asked).length > 0 && requestsIn(value, asked).length === 0
  return label && isWholeAnswer(value) && !isOther() ? { label, value } : undefined
}
