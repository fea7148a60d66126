import { captionOf } from '@/platform/server/profiles/form-captions'
import { isSamePlace } from '@/platform/server/profiles/form-places'
import { HELPED } from '@/platform/server/task-reviews/questions'
import { SKIPPED } from '@/web/model/agents/question'
import { SENT_ALONG } from '@/web/model/agents/said-before'
import { answerAbove, meantBy } from '@/web/model/applications/answers-beside'
import { type AskedField, namedOn } from './field-names'
import { endIn, fitted, type Heard, takenIn } from './meant-fields'
import type { NameOf, Wish } from './spoken-fields'
import { readWishes } from './spoken-wishes'

export type { Wish } from './spoken-fields'

const QUOTED = /[「“"『]([^」”"』]+)[」”"』]/g
const OPEN = '\uE000'
/** Told by the system: files, codes that went to the page alone, and answers to questions of its own. */
const ASIDES = new RegExp(`${SENT_ALONG}[^\\n]*）$|^验证码：•+$|^要.*「.+」.*吗？\\n.*$`, 'gm')
export const withoutAsides = (said: string): string => said.replaceAll(ASIDES, '')

/** A form may call a field by a whole sentence. */
const asOneWord = (said: string, names: readonly string[]): string =>
  names
    .filter((name) => /[\s，,。；;、]/.test(name) && !said.includes(`「${name}」`))
    .reduce((text, name) => text.replace(name, () => `「${name}」`), said)

/** What stands in quotes is one piece, whatever it holds. */
function readSpoken(said: string, names: readonly string[]) {
  const quotes: string[] = []
  const text = asOneWord(withoutAsides(said), names).replaceAll(
    QUOTED,
    (_, quoted: string) => `${OPEN}${quotes.push(quoted) - 1}${OPEN}`,
  )
  const whole = (piece: string) =>
    piece.replaceAll(/\uE000(\d+)\uE000/g, (_, place: string) => quotes[Number(place)] ?? '')
  const nameOf = namedOn(names)
  const { wishes, others } = readWishes(text, (label) => nameOf(whole(label)))
  return {
    others: others.map(whole),
    wishes: wishes.map(({ label, value, part, ...rest }): Wish => {
      return {
        label: captionOf(whole(label)),
        value: whole(value),
        ...(part && { part: whole(part) }),
        ...rest,
      }
    }),
  }
}

/** An answer on a card, whole, up to the next question. */
const ANSWERED =
  /「([^」\n]+)」(?:应该怎么填|是否同意)？\n([^]*?)(?=\n\n「[^」\n]+」(?:应该怎么填|是否同意)？\n|$)/g

/** A field to a line; further lines of one answer stand further in. */
const helpedIn = (text: string): Wish[] =>
  text
    .slice(text.indexOf(HELPED) + HELPED.length)
    .split(/\n(?! {2})/)
    .flatMap((line) => {
      const [, label = '', value] = /^(.+?)：([^]*)$/.exec(line) ?? []
      return value ? [{ label: captionOf(label), value: value.replaceAll('\n  ', '\n') }] : []
    })

/** What somebody has said besides answering a card. */
export const besideAnswers = (text: string): string => text.split(ANSWERED)[0]!

/** Answers of one card: one may refer to another. */
export function asMeant(answers: readonly Wish[]): Wish[] {
  const meant: Wish[] = []
  for (const { label, value } of answers) {
    const other = (name: string) => meant.find((one) => one.label === captionOf(name))?.value
    const above = answerAbove(
      label,
      meant.map((one) => [one.label, one.value]),
    )
    meant.push({ label, value: meantBy(value, above, other) })
  }
  return meant
}

const answersIn = (text: string): Wish[] =>
  [...text.matchAll(ANSWERED)].map(([, label = '', value = '']) => {
    return { label: captionOf(label), value: value === SKIPPED ? '' : value }
  })

/** "不对，是咸阳", "改一下 改成硬笔书法" */
const DENIED = '.{0,4}(?:不对|错了?|[改换]一下)[，,。！\\s]*'
const CORRECTS = new RegExp(
  `^(?:(?:${DENIED})*(?:应该是|[改换]成|改为|写成)|(?:${DENIED})+是?)\\s*(?!不)([^\\s，。！][^，。！\\n]*)$`,
  'u',
)
/** "再加一个书法" */
const ADDS = /^(?:(?:再|还|也|要)*加上?一?个?|还有)(.+)$/su
/** "不是3班，是2班" */
const INSTEAD = /^不是(.+?)[，,\s]*(?:而|应该)?是(.+)$/su

/** What is said right behind an answer is said of it. */
function afterAnswer(text: string, answered: readonly Wish[]): Wish | undefined {
  const [, wrong = '', right = ''] = INSTEAD.exec(text) ?? []
  const meant = answered.find(({ value }) => wrong !== '' && value.includes(wrong))
  if (meant) return { label: meant.label, value: meant.value.replace(wrong, right) }
  const told = CORRECTS.exec(text)?.[1]
  const [last, ...others] = answered
  const [, more] = ADDS.exec(text) ?? []
  const value = more ?? told
  if (!last || others.length > 0 || !value) return undefined
  return { label: last.label, value, ...(more && { change: 'more' }) }
}

/** Half of it at least stands where it stood. */
function isAlike(value: string, before: string): boolean {
  const same = value.split('').filter((letter, at) => letter === before[at])
  return same.length * 2 >= Math.max(value.length, before.length)
}

/** "名字" behind an answer to 紧急联系人姓名 is that person's where it mends what was answered. */
const asAnswered = ({ label, value }: Wish, answered: readonly Wish[]): string =>
  answered.find(
    (one) =>
      (isSamePlace(one.label, label) || isAlike(value, one.value)) &&
      one.label.split('').some((_, at) => {
        const end = one.label.slice(at)
        return end.length > 1 && (end === label || isSamePlace(end, label))
      }),
  )?.label ?? label

/** "学校写错了，不是十五中，是十六中", "没有六级，只有四级": of whichever field says so. */
const ELSEWHERE =
  /(?<=^|[\s，,。])(?:[^\s，,。]*错了?[\s，,。]+)?我?(?:不是|没有)([^\s，,。]{2,12}?)[\s，,]*(?:而是|应该是|是|只有)([^\s，,。]{2,12})/g

/** "六级是521不是512" */
const RIGHT_FIRST = /^([^\s，,。：:]{1,8}?)[是叫]([^\s，,。]{2,12}?)[，,\s]*不是([^\s，,。]{2,12})$/

/** Longer ones may be dictated. */
const LONGEST_REMARK = 40
/** "奶茶打成奶查了", "写成二中了" */
const SWAPPED = /(?<=^|[\s，,])([^\s，,]{0,8}?)[写打填]成了?([^\s，,就]{1,8}?)了(?=$|[\s，,])/g

/** Other ways to say what is to stand in place of what. */
function plainly(text: string, nameOf: NameOf): string {
  if (text.length > LONGEST_REMARK || /[：:]/.test(text)) return text
  return (
    text
      .replaceAll(SWAPPED, (_, part: string, wrong: string) =>
        /^你?$/.test(part) ? '' : nameOf(part) ? `${part}写错了` : `${wrong}改成${part}`,
      )
      .replaceAll(/(里的?[^\s，,]{1,4}?)(?:[写打填]错了?|不对)[\s，,]*(?:应该)?是(?=\S)/g, '$1改成')
      .replaceAll(/(?<![错了]|(?:去掉|不要|删掉?|别)\S*) +(?=[改换]成)|(?<=[改换]成) +/g, '')
      // "自我评价里不要写踏实，改成细心", "获奖那里漏了一个，…", "专业写全 …"
      .replace(/不要?[写填]([^\s，,]{1,12})[\s，,]*(?=[改换]成\S)/, '$1')
      .replace(/漏了?一?[个条项句][\s，,]+/, '加上')
      .replace(/[写填]全[\s，,]+/, '改成')
      .replace(/[写填]的[^\s，,]{1,12}[\s，,]*(?:其实|实际)是?(?=\S)/, '是')
      .replace(RIGHT_FIRST, (whole, label: string, right: string, wrong: string) =>
        nameOf(label) ? whole : `不是${wrong}，是${right}`,
      )
  )
}

function hear(text: string, asked: Asked, before: string): Heard {
  const fields = asked.map((one) => (typeof one === 'string' ? { name: one } : one))
  const names = fields.map(({ name }) => name)
  if (text.includes(HELPED)) return { wishes: helpedIn(text), others: [] }
  const start = text.search(ANSWERED)
  const answered = answersIn(before)
  const nameOf = namedOn(names)
  const own = besideAnswers(text)
  const end = endIn(own, fields)
  if (end) return { wishes: [end], others: [] }
  const said = plainly(own, nameOf)
  const corrected = [...said.matchAll(ELSEWHERE)].map(([, part = '', value = '']): Wish => {
    return { label: part, part, value, change: 'part' }
  })
  const { wishes, others } = readSpoken(said.replaceAll(ELSEWHERE, ''), names)
  // "加班改成否" adds nothing.
  const isOther = wishes.some(
    ({ label }) => nameOf(label) === 'own' || names.some((name) => name.includes(label)),
  )
  const correction = isOther || start > 0 ? undefined : afterAnswer(said, answered)
  if (correction) return { wishes: [correction], others: [] }
  const spoken = wishes.map((one) => ({ ...one, label: asAnswered(one, answered) }))
  const taken = takenIn({ wishes: spoken, others }, fields, nameOf)
  const fit = taken.wishes.map((one) => fitted(one, fields))
  const left = taken.others.filter((one) => one.length > 3 || /^[改换]/.test(one))
  return { wishes: [...corrected, ...fit, ...asMeant(answersIn(text))], others: left }
}

/** What the form calls its fields, with what they offer where that is known. */
export type Asked = readonly (string | AskedField)[]

/**
 * `asked` may have names of the form's own. `before`: what its user has said right before.
 */
export const wishesIn = (text: string, asked: Asked = [], before = ''): Wish[] =>
  hear(text, asked, before).wishes

/** In all that somebody has said, the oldest first; `from` leaves out what came before. */
export const wishesSaid = (said: readonly string[], asked: Asked, from = 0): Wish[] =>
  said.flatMap((text, at) => (at < from ? [] : wishesIn(text, asked, said[at - 1])))

/** Asks for what stands beside it: "帮我改一下". */
const ASKS_ONLY =
  /^(?:请|麻烦|劳烦|你|帮我|给我|帮忙|等一?下|再)*(?:[改换]成?[那这][家个种]|[改换填弄修加]+上?|调整?|更新|处理)(?:一下|下|掉|过来)?[吧呀啊哦哈了]*$/

/** What else is asked for, which takes more than rules. */
export const requestsIn = (text: string, asked: Asked = [], before = ''): string[] =>
  hear(text, asked, before).others.filter((one) => !ASKS_ONLY.test(one))
