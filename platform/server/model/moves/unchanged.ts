import { isFileUnknown, isToBeReplaced, isUploaded } from '@/platform/server/model/page/form-files'
import { answerFor } from '@/platform/server/model/user/form-answers'
import { namedAnswer } from '@/platform/server/model/user/named-answers'
import { besideAnswers, type Wish, requestsIn, wishesIn } from '@/platform/server/model/user/wishes'
import { asksBack } from '@/web/model/applications/answers-beside'
import { isRemoved } from './entry-mending'
import type { Work } from './work'

type Asked = Pick<Work, 'turn' | 'page' | 'form' | 'wishes'>

/** What the user wants otherwise and stays as it is. */
export function unchanged({ turn, page, form, wishes }: Asked): string {
  const isFileMeant = page.controls.some((one) => isToBeReplaced(one, turn))
  const requests = (
    namedAnswer(turn, form.names) ? [] : requestsIn(turn.userText, form.names, turn.said.at(-2))
  )
    .filter((text) => !isRemoved(turn, text) && !isUploaded(turn, text))
    .map((text) => `「${text}」`)
  // What was asked for stood on a page that may be long gone.
  const beside = besideAnswers(turn.userText)
  const isSeen = ({ label }: Wish) =>
    beside === turn.userText || beside.includes(label) || form.isSeen(label)
  return [
    ...wishes.filter(isSeen).map((wish) => form.failureOf(wish)),
    requests.length > 0 &&
      `${requests.join('')}没有做到。可以告诉我哪一栏改成什么，例如「期望月薪改成8000」，也可以直接在网页上改。`,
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
    .flatMap((text) => wishesIn(text, form.names))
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
