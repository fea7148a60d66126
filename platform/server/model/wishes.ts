import { captionOf } from '@/platform/server/profiles/form-captions'
import { HELPED } from '@/platform/server/task-reviews/questions'
import { SKIPPED } from '@/web/model/agents/question'
import { SENT_ALONG } from '@/web/model/agents/said-before'
import { answerAbove, meantBy } from '@/web/model/applications/answers-beside'
import { namedOn } from './field-names'
import type { Wish } from './said-of-fields'
import { readWishes } from './spoken-wishes'

export type { Wish } from './said-of-fields'

const QUOTED = /[「“"『]([^」”"』]+)[」”"』]/g
const OPEN = '\uE000'
/** Told by the system: files, and codes that went to the page alone. */
const ASIDES = new RegExp(`${SENT_ALONG}[^\\n]*）$|^验证码：•+$`, 'gm')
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
      const [, quoted] = /^\uE000(\d+)\uE000/.exec(value) ?? []
      return {
        label: captionOf(whole(label)),
        value: quoted ? quotes[Number(quoted)]! : whole(value),
        ...(part && { part: whole(part) }),
        ...rest,
      }
    }),
  }
}

/** An answer on a card, whole, up to the next question. */
const ANSWERED =
  /「([^」\n]+)」(?:应该怎么填|是否同意)？\n([^]*?)(?=\n\n「[^」\n]+」(?:应该怎么填|是否同意)？\n|$)/g
const isAnswer = (text: string) => text.search(ANSWERED) >= 0

/** A field to a line; further lines of one answer stand further in. */
const helpedIn = (text: string): Wish[] =>
  text
    .slice(text.indexOf(HELPED) + HELPED.length)
    .split(/\n(?! {2})/)
    .flatMap((line) => {
      const [, label = '', value] = /^(.+?)：([^]*)$/.exec(line) ?? []
      return value ? [{ label: captionOf(label), value: value.replaceAll('\n  ', '\n') }] : []
    })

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

/** `names`: what the form calls its fields, which may have names of its own. */
export function wishesIn(text: string, names: readonly string[] = []): Wish[] {
  if (text.includes(HELPED)) return helpedIn(text)
  const answers = [...text.matchAll(ANSWERED)].map(([, label = '', value = '']) => {
    return { label: captionOf(label), value: value === SKIPPED ? '' : value }
  })
  return answers.length > 0 ? asMeant(answers) : readSpoken(text, names).wishes
}

/** Asks for what stands beside it: "帮我改一下". */
const ASKS_ONLY =
  /^(?:请|麻烦|劳烦|你|帮我|给我|帮忙|等一?下|再)*(?:[改换填弄修]+|调整?|更新|处理)(?:一下|下|掉|过来)?[吧呀啊哦哈了]*$/

/** What else is asked for, which takes more than rules. */
export const requestsIn = (text: string, names: readonly string[] = []): string[] =>
  isAnswer(text) || text.includes(HELPED)
    ? []
    : readSpoken(text, names).others.filter((one) => !ASKS_ONLY.test(one))
