import { withKin } from '@/web/model/applications/answers-beside'
import { type Asked, asksDay, asksName, chosen, hasSign, isList } from './asked-fields'
import type { Piece } from './spoken-pieces'

/** A piece of a message with the questions that it names, and what it says to them. */
export interface Part extends Piece {
  asks: Asked[]
  /** Behind a colon, where a text goes on until something else is named. */
  isDictated?: boolean
}

/** What only leads up to the name of a field, or from it to what it is to say. */
const LEAD = /^(?:(?:我的?|是|还有|然后|另外|不对|哦|嗯|那个)[，,\s]*)+(?=\S)/
const SAYS =
  /^(?:.{0,2}错了?)?[\s，,]*(?:的话|应该是|就(?=[是写填叫选])|[也还]?在|也|是|为|叫|[填选]|写(?=..)|[改换](?:成|一下吧?)|改为)*\s*[：:]?\s*/
/** People leave it out: 户籍 for 户籍所在地. */
const KIND = /(?:所在地|情况|名称|号码?)$/

/** Letters with which a text begins, and a name has in their order: 薪资 of 期望薪资, 邮编 of 邮政编码. */
function namedAtStart(text: string, name: string): number {
  let [end, from] = [0, 0]
  while (end < text.length) {
    const at = name.indexOf(text[end]!, from)
    if (at < 0) break
    from = at + 1
    end += 1
  }
  return end > 1 ? end : 0
}

/** Those for which there is most of something. */
export function mostOf<T>(all: readonly T[], count: (one: T) => number): T[] {
  const most = Math.max(...all.map(count))
  return most > 0 ? all.filter((one) => count(one) === most) : []
}

/** Whether a text begins with what a field is called: "自我要求高" is said by somebody who was asked for 自我评价. */
function isCalled(asked: Asked, head: string, rest: string): boolean {
  const own = asked.name.replace(KIND, '')
  return (
    own.endsWith(head.at(-1)!.toLowerCase()) ||
    head.startsWith(own) ||
    /^(?:$|[没无\w@])/.test(rest) ||
    asksName(asked) ||
    // "喜欢原研哉" to 最喜欢的设计师
    asked.name.includes(`${head}的`) ||
    isList(asked) ||
    SAYS.exec(rest)?.[0] !== ''
  )
}

function named(piece: Piece, card: readonly Asked[]): Part {
  const said = piece.text.replace(LEAD, '')
  const text = withKin(said)
  // By what it looks like.
  const byLook = card.filter((one) => hasSign(one, said))
  const isNamed = card.some(({ name }) => text.startsWith(name))
  if (byLook.length === 1 && !isNamed && !/[\s，,。；;]/.test(text)) {
    return { ...piece, asks: byLook, text: piece.text.replace(/^我是/, '') }
  }
  const lengthFor = ({ name }: Asked) => namedAtStart(text.toLowerCase(), name)
  const asks = mostOf(card, lengthFor)
  const [first] = asks
  if (first && !asks.every((one) => isList(one) && chosen(one, text))) {
    const [head, rest] = [text.slice(0, lengthFor(first)), text.slice(lengthFor(first))]
    const isName = asks.length > 1 || isCalled(first, head, rest)
    const value = isName ? rest.replace(SAYS, '') : text
    return { ...piece, asks, text: value, isDictated: /^\s*[：:]/.test(rest) }
  }
  return { ...piece, asks: [] }
}

/** "7.1-8.31", "7月10号开始到8月30" */
const FROM_TO =
  /^(.*?)(\d{1,2})[月./](\d{0,2}[日号初中底]?)\s*(?:开始|起)?\s*[-~～—–至到]+\s*(\d{1,2})[月./](\d{0,2}.*)$/su
/** "我爸叫刘卫东在国网当班长" */
const AT_WORK =
  /^(我?(?:爸爸?|妈妈?|父亲|母亲)(?:叫|是)?\p{Script=Han}{2,3}?)([在做当开没退务种卖是].+)$/su
/** "籍贯和户口都是江苏南通" */
const BOTH = /^(.{2,8})[和跟与](.{2,8}?)(?:都是?|一样是?|[是：:])(.+)$/su

/** What a piece says to two questions at once. */
function apart(text: string, card: readonly Asked[]): string[] {
  const [, before = '', month, day = '', last = '', rest = ''] = FROM_TO.exec(text) ?? []
  if (month && card.filter(asksDay).length > 1)
    return [`${before}${month}月${day}`, `${last}月${rest}`]
  const [, who = '', work = ''] = AT_WORK.exec(text) ?? []
  if (who && card.some(({ name }) => /^[父母]亲.*(?:单位|工作|职)/.test(name))) return [who, work]
  const [, first = '', second = '', value] = BOTH.exec(text) ?? []
  const isName = (one: string) => card.some(({ name }) => namedAtStart(one, name) === one.length)
  return value && isName(first) && isName(second)
    ? [`${first}：${value}`, `${second}：${value}`]
    : [text]
}

/** Whether a piece that names nothing belongs to the part before it. */
const goesOn = (last: Part, text: string): boolean =>
  // "城市：武汉", and on the next line what the form calls otherwise.
  (last.isDictated || last.text === '') &&
  !(/^\p{Script=Han}{2,6}[：:]/u.test(text) && last.asks.some(asksName))

/** The pieces with what they name; a text that is dictated goes on up to the next name. */
export function partsOf(pieces: readonly Piece[], card: readonly Asked[]): Part[] {
  const isNumbered =
    pieces.length === card.length && pieces.every(({ place }) => place !== undefined)
  if (isNumbered) return pieces.map((piece) => ({ ...piece, asks: [card[piece.place!]!] }))
  const parts: Part[] = []
  for (const piece of pieces) {
    for (const text of apart(piece.text, card)) {
      const part = named({ ...piece, text }, card)
      const last = parts.at(-1)
      if (part.asks.length > 0 || !last || !goesOn(last, part.text)) parts.push(part)
      else {
        last.text += last.text ? part.mark + part.text : part.text
        last.said += part.mark + part.said
      }
    }
  }
  return parts
}
