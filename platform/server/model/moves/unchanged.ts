import { isFileUnknown, isToBeReplaced, isUploaded } from '@/platform/server/model/page/form-files'
import { answerFor } from '@/platform/server/model/user/form-answers'
import { fieldIn } from '@/platform/server/model/user/meant-fields'
import { namedAnswer } from '@/platform/server/model/user/named-answers'
import { besideAnswers, type Wish, requestsIn, wishesIn } from '@/platform/server/model/user/wishes'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { asksBack, putsOff } from '@/web/model/applications/answers-beside'
import { isRemoved } from './entry-mending'
import type { Work } from './work'

type Asked = Pick<Work, 'turn' | 'page' | 'form' | 'wishes'>

const IS_SENDING = /投(?!资)|提交|[别先]急?着?交/
const WAITS = '还没有投递。你在确认卡片上点击「确认投递」以后才会投。'
const IS_REQUEST = /(?<!只)[改换](?!主意)|(?<!不用)[加删写填勾补调选]|去掉/

/** What somebody asks or says in passing is none that was left undone. */
function answerTo(text: string, { page, form, wishes }: Asked): string | undefined {
  if (IS_SENDING.test(text)) return WAITS
  // Only tells why: "旧的打不开了", "不用写县".
  const isDone = wishes.some((one) => form.failureOf(one) === '')
  const isReason = isDone && !IS_REQUEST.test(text) && !fieldIn(text, form.fields)
  if (putsOff(text) || isReason) return ''
  if (!asksBack(text)) return undefined
  const name = fieldIn(text, form.fields)?.name
  const control = page.controls.find((one) => captionOf(one.name) === name)
  return control?.value
    ? `「${name}」现在填的是「${control.value}」，要改就告诉我改成什么。`
    : `「${text}」我不清楚，请看网页上的说明。`
}

/** What the user wants otherwise and stays as it is. */
export function unchanged(asked: Asked): string {
  const { turn, page, form, wishes } = asked
  const isFileMeant = page.controls.some((one) => isToBeReplaced(one, turn))
  const requests = (
    namedAnswer(turn, form.fields) ? [] : requestsIn(turn.userText, form.fields, turn.said.at(-2))
  )
    .filter((text) => !isRemoved(turn, text) && !isUploaded(turn, text))
    .map((text) => ({ text, answer: answerTo(text, asked) }))
  const undone = requests.flatMap(({ text, answer }) => (answer === undefined ? `「${text}」` : []))
  // What was asked for stood on a page that may be long gone.
  const beside = besideAnswers(turn.userText)
  const isSeen = ({ label }: Wish) =>
    beside === turn.userText || beside.includes(label) || form.isSeen(label)
  return [
    ...wishes.filter(isSeen).map((wish) => form.failureOf(wish)),
    ...new Set(requests.map(({ answer }) => answer)),
    undone.length > 0 &&
      `${undone.join('')}没有做到。可以告诉我哪一栏改成什么，例如「期望月薪改成8000」，也可以直接在网页上改。`,
    isFileMeant && isFileUnknown(turn) && '没有找到你说的文件，附件没有换。可以把它随消息发给我。',
  ]
    .filter(Boolean)
    .join('\n')
}

const LATER = '看到这一栏时再改。'

/** What stays as it is at a stop before the form is whole: a field may stand on a page that is yet to come. */
export function unchangedSoFar(asked: Asked): string {
  const isSeen = ({ label }: Wish) => asked.form.isSeen(label)
  const ahead = asked.wishes.filter((one) => !isSeen(one) && asked.form.failureOf(one) !== '')
  return [
    unchanged({ ...asked, wishes: asked.wishes.filter(isSeen) }),
    ...ahead.map(({ label }) => `「${label}」${LATER}`),
  ]
    .filter(Boolean)
    .join('\n')
}

const UNDONE = /^「.+」(?:没有|指的是)/
const PUT_OFF = new RegExp(`^「(.+)」${LATER}$`)

/** What had to be left at earlier stops, and nobody has said otherwise since: the card tells it once more. */
export function leftBefore({ turn, form, wishes, profile }: Asked & Pick<Work, 'profile'>): string {
  const isNews = (label: string) => wishes.some((one) => one.label === label)
  const lines = turn.remarks.flatMap((text) => text.split('\n'))
  const undone = lines.filter((line) => {
    const [, said = ''] = /^「(.+?)」/.exec(line) ?? []
    // A question has been left behind with what it was about.
    return UNDONE.test(line) && !isNews(said) && !asksBack(said)
  })
  const putOff = lines.flatMap((line) => PUT_OFF.exec(line)?.[1] ?? [])
  const earlier = turn.unshown
    .filter((text) => text !== turn.userText)
    .flatMap((text) => wishesIn(text, form.fields))
    .filter(({ label }) => putOff.includes(label) && !isNews(label))
    // It was filled in from there.
    .filter(({ label, value }) => !value || !answerFor(label, profile).includes(value))
  const open = earlier.map((wish) =>
    form.isSeen(wish.label)
      ? form.failureOf(wish)
      : `「${wish.label}」没有看到这一栏，请在网页上核对。`,
  )
  return [...new Set([...undone, ...open])].filter(Boolean).join('\n')
}
