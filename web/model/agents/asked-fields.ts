import {
  asksBack,
  KIN,
  lookFor,
  looks,
  isUnknown,
  putsOff,
  skipsIt,
} from '@/web/model/applications/answers-beside'
import { choiceFor } from '@/web/model/applications/spoken-choice'
import { type AskUserQuestion, isConsent, type QuestionAnswer, questionSubject } from './question'

/** A question of a card, by what its field is called and offers. */
export interface Asked {
  question: AskUserQuestion
  name: string
  labels: string[]
}

export const askedBy = (question: AskUserQuestion): Asked => ({
  question,
  name: questionSubject(question)
    .replaceAll(/[（(].*?[）)]/g, '')
    .toLowerCase(),
  labels: (question.options ?? []).map(({ label }) => label),
})

/** By what a word is, it answers only such questions. */
const signs: readonly [asks: RegExp, value: RegExp][] = [
  ...looks,
  [/关系$/, new RegExp(`^${KIN}$`)],
  [/民族/, /^(?!民族)\p{Script=Han}{1,5}族的?$/u],
  [/籍贯|家乡/, /^\p{Script=Han}{2,9}人$/u],
  [/薪|工资|待遇/, /^(?:工资|[日月时年]?薪[资酬水]?|待遇)[\d面按]|^面[议谈]/],
  [/[住地]址|居/, /^(?:我|家|现在|目前)*住(?!址)/],
  [/外语|英语/, /^(?:英语)?(?:[四六]级|专[四八])/],
  [/爱好|特长|兴趣/, /^(?:平时|业余)?(?:喜欢|爱(?!好))./],
  [/为什么|原因|理由/, /^(?:因为|想|喜欢|觉得|希望).{4,}/],
  [/家庭.*成员/, new RegExp(`^(?:我?家里?就?)?${KIN}\\p{Script=Han}{2}`, 'u')],
]
export const hasSign = ({ name }: Asked, text: string): boolean =>
  signs.some(([asks, value]) => asks.test(name) && value.test(text))

export const isList = ({ labels }: Asked): boolean => labels.length > 0
export const asksDay = ({ name }: Asked): boolean =>
  /日期|时间|年月|生日|哪天|几号|什么时候|(?:开始|结束)$/.test(name)
/** Told in a word or two. */
export const asksName = ({ name }: Asked): boolean => /姓名|城市|籍贯|民族|关系|联系人$/.test(name)

/** What is said there may be of any kind, and of any length. */
export const asksText = (asked: Asked): boolean =>
  !isList(asked) && !asksDay(asked) && !asksName(asked) && !lookFor(asked.name)

/** Whether a word that names no question can be what this one asks for: no wage is a town. */
export const mayHold = ({ name }: Asked, text: string): boolean =>
  /\d|[一二两三四五六七八九十]/.test(text) || !/薪|工资|身高|体重|绩点|分数?$|排名|人数/.test(name)

/** Wants something else, or time to think. */
const IS_OTHER =
  /^(?:请|帮|麻烦|.{0,6}这[个题项栏]$)|不投了|[，,。；;\s]请?继续[填写吧。！]*$|帮我[^，。]{1,6}$/
export const isNoAnswer = (text: string): boolean =>
  asksBack(text) || putsOff(text) || isUnknown(text) || IS_OTHER.test(text)

/** "邮箱改成…" */
export const CHANGES = /^.{0,20}(?:改[成为到]|换[成为])/

/** The option that is meant. Among other answers "好的" agrees to no statement. */
export function chosen({ question, name, labels }: Asked, text: string): string | undefined {
  const isPromise = isConsent(question) || question.question.endsWith('是否同意？')
  return isPromise && !labels.includes(text) ? undefined : choiceFor(labels, text, name)
}

/** Nothing where it can be no answer to the question. */
export function valueFor(asked: Asked, text: string): string | undefined {
  if (skipsIt(text)) return text
  if (!text || isNoAnswer(text)) return undefined
  if (isList(asked)) return chosen(asked, text)
  const look = lookFor(asked.name)
  if (look) return look.exec(text)?.[0] ?? (/^[没无]/.test(text) ? text : undefined)
  return asksName(asked) && /\d/.test(text) ? undefined : text
}

export function answerTo({ question: { id }, labels }: Asked, value: string): QuestionAnswer {
  if (skipsIt(value)) return { id, selected: [] }
  return labels.includes(value) ? { id, selected: [value] } : { id, selected: [], custom: value }
}
