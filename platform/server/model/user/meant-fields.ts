import { captionOf } from '@/platform/server/profiles/form-captions'
import { isSamePlace } from '@/platform/server/profiles/form-places'
import { asksBack, lookFor, refersToOther, withKin } from '@/web/model/applications/answers-beside'
import { choiceFor, isYesOrNo, sharedRun } from '@/web/model/applications/spoken-choice'
import { type AskedField, isOwnedAlike, isPartOf, namedOn, plainNames } from './field-names'
import { offeredIn, WRONG } from './said-of-fields'
import { namedIn, type NameOf, type Wish } from './spoken-fields'

export interface Heard {
  wishes: Wish[]
  /** What takes more than rules, in their words. */
  others: string[]
}

const ASKS_DAY = /日期|时间|哪天|生日/
const DAY =
  /(?:(?:\d\d|\d{4})[年./-])?\d{1,2}(?:月\d{1,2}[日号]?|[./-]\d{1,2}(?:[./-]\d{1,2})?)(?!\d)(?=[^到至~-]*$)|\d{4}年\d{1,2}月/
const ASKS_PERSON = /姓名$|^称呼|^名字/
const PERSON = /^(?!.*(?:[的了不没写错]|关系))[\p{Script=Han}·]{2,8}$|^[a-z][a-z .·]+$/iu
/** "就是吉克阿呷", "现在叫何静雯" */
const CALLED = /(?:叫|(?<!不)是)(?!.*[的了不没写错])([\p{Script=Han}·]{2,5}?)(?:就[好行])?$/u
/** "证刚拿到了" */
const isDone = (said: string) => /(?:[到好过]|下来)了$/.test(said) && !/[不没]/.test(said)

/** What a field takes out of what is said of it; nothing where that isn't sure. */
function valueIn({ name, options = [] }: AskedField, said: string): string | undefined {
  if (options.length > 0) {
    const done = isDone(said) ? options.filter((one) => one.startsWith('已')) : []
    const word = offeredIn(said)[0]?.value ?? said
    const choice = done.length === 1 ? done[0] : choiceFor(options, word, name)
    // "党员" is enough where a list calls it 中共党员.
    return choice?.includes(word) ? word : choice
  }
  const look = lookFor(name)
  if (look) return look.exec(said)?.[0]
  if (ASKS_DAY.test(name)) return DAY.exec(said)?.[0]
  return ASKS_PERSON.test(name) ? CALLED.exec(said)?.[1] : undefined
}

/** The one that somebody calls so. */
export function fieldNamed(called: string, fields: readonly AskedField[]): AskedField | undefined {
  const label = withKin(called)
  const ways: ((name: string) => boolean)[] = [
    (name) => name === label,
    (name) => isSamePlace(name, label),
    (name) => isPartOf(name, label) || isOwnedAlike(label, name),
  ]
  const isMeant = ways.find((way) => fields.some(({ name }) => way(captionOf(name))))
  const [field, ...others] = isMeant ? fields.filter(({ name }) => isMeant(captionOf(name))) : []
  // A field of several schools has a name for each.
  return field && others.every(({ name }) => name.endsWith(field.name)) ? field : undefined
}

/** The one field that a text speaks of, and what it says of it. */
function spokenOf(text: string, fields: readonly AskedField[], nameOf: NameOf) {
  const { labels: [label] = [], rest = '' } = namedIn(text, nameOf, ({ isOwn }) => isOwn) ?? {}
  // "你填的学校"
  const field = label && fieldNamed(label.replace(/^.*的/, ''), fields)
  return field ? { field, rest } : undefined
}

/** The field that a question is about: "学校填的对吗". */
export const fieldIn = (text: string, fields: readonly AskedField[]): AskedField | undefined =>
  spokenOf(text, fields, namedOn(fields.map(({ name }) => name)))?.field

/** "电话打错了一位 最后是6不是8", "手机号最后四位是8863" */
const ENDS =
  /^(.*?)(?:最后|末尾|尾号|后(?=.位))(?:[一两二三四五六\d]位)?(?:[写打填]?错了?)?[，,\s]*(?:应该)?(?:是|改成)?([\w.]+)(?:[，,\s]*不是([\w.]+))?$/su
export function endIn(said: string, fields: readonly AskedField[]): Wish | undefined {
  const [, before = '', value, part] = ENDS.exec(said) ?? []
  const field = value ? fieldIn(before, fields) : undefined
  return value && field && lookFor(field.name)
    ? { label: field.name, value, change: 'end', ...(part && { part }) }
    : undefined
}

const NUMERALS = '零一二三四五六七'

/** "中班也能上", "一周四天": names what one field alone offers. */
function offeredBy(text: string, fields: readonly AskedField[]): Wish | undefined {
  const [last = ''] = text.split(/[改换]/).slice(-1)
  const said = last
    .replaceAll(/(?<![a-z\d])\d+(?![\d天个])/gi, ' ')
    .replaceAll(/[一二三四五六七](?=[天个])/g, (one) => String(NUMERALS.indexOf(one)))
  const found = fields.flatMap(({ name, options = [] }) => {
    const words = options.filter((one) => {
      const [word = ''] = one.split(/[\s（(]/)
      return word.length > 1 && !isYesOrNo(word) && said.includes(word)
    })
    const isAlike = options.some((one) => !isYesOrNo(one) && sharedRun(said, one) > 1)
    const value = words.join('、') || (isAlike && choiceFor(options, said, name))
    return value ? [{ label: name, value }] : []
  })
  const [wish, ...others] = found
  return others.length === 0 && wish && !/[不没别]/.test(said)
    ? { ...wish, ...(/[也还]/.test(said) && { change: 'more' }) }
    : undefined
}

/**
 * "夜班不上了", "教资选错了 我考的是初中的": what is said of a field, or beside its name, tells an answer where the
 * field takes one like it.
 */
export function takenIn(
  { wishes, others }: Heard,
  asked: readonly AskedField[],
  nameOf: NameOf,
): Heard {
  const plain = plainNames(asked.map(({ name }) => name))
  const fields = asked.filter(({ name }) => plain.includes(name))
  let found = [...wishes]
  let left = [...others]
  const take = (wish: Wish, ...from: string[]) => {
    found = [...found.filter(({ label }) => !from.includes(label)), wish]
    left = left.filter((one) => !from.includes(one))
  }
  for (const wish of wishes.filter((one) => one.label === one.value)) {
    const { label, value } = wish
    const choices = fields.flatMap((field) => {
      const choice = field.options && valueIn(field, value)
      return choice ? [{ ...wish, label: field.name, value: choice }] : []
    })
    if (choices.length === 1) take(choices[0]!, label)
  }
  for (const [at, text] of others.entries()) {
    if (asksBack(text) || !left.includes(text)) continue
    const { field, rest = '' } = spokenOf(text, fields, nameOf) ?? {}
    const isSaid = field && (lookFor(field.name) || !WRONG.test(rest))
    const own = isSaid ? valueIn(field, rest) : undefined
    const offered = wishes.flatMap((one) => (one.label === one.value ? one.value : []))
    const beside = [others[at + 1], others[at - 1], ...offered].filter((one) => one !== undefined)
    const said = field && beside.find((one) => valueIn(field, one))
    const wish = offeredBy(text, fields)
    if (own) take({ label: field!.name, value: own }, text)
    else if (said) take({ label: field.name, value: valueIn(field, said)! }, text, said)
    else if (wish) take(wish, text)
  }
  return { wishes: found, others: left }
}

/** A value as its field takes it, and no wish that can't be one: nobody is called 朋友的朋. */
export function fitted(wish: Wish, fields: readonly AskedField[]): Wish {
  const { label, value, change } = wish
  if (change || !value || refersToOther(value)) return wish
  // "紧急联系人的是13880001111"
  const owner = label.replace(/的$/, '')
  const alike = fields.filter(({ name }) => isPartOf(name, owner) && lookFor(name)?.test(value))
  if (owner !== label && alike.length === 1) return { ...wish, label: alike[0]!.name }
  const field = fieldNamed(label, fields) ?? { name: label }
  const { name, options = [] } = field
  if (ASKS_PERSON.test(name) && !PERSON.test(value)) {
    const [first = ''] = value.split(/[\s，,]/)
    const called = CALLED.exec(value)?.[1] ?? (PERSON.test(first) && first)
    return called ? { ...wish, value: called } : { ...wish, isUnclear: true }
  }
  // Nobody can be called at "5679".
  const isOdd = options.length > 0 ? /以外|除了/.test(value) : !(lookFor(name)?.test(value) ?? true)
  if (isOdd) return { ...wish, isUnclear: true }
  const isOne = options.length > 0 ? !/[、和与跟]/.test(value) : ASKS_DAY.test(name)
  return isOne ? { ...wish, value: valueIn(field, value) ?? value } : wish
}
