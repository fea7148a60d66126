import type { TurnView } from '@/platform/server/model/chat-request'
import { type Control, isPreset } from '@/platform/server/model/page/form-page'
import { leastOf } from '@/platform/server/model/page/option-for'
import { answerFor, likelyAnswerFor } from '@/platform/server/model/user/form-answers'
import { sparesFor } from '@/platform/server/profiles/facts'
import { AFTER_SCHOOL, isLeftOpen } from '@/platform/server/profiles/open-answers'
import { withoutMarks, timesTried, type Work } from './work'

const saidFor = (control: Control, { told, profile }: Work) =>
  told(control) || answerFor(control.name, profile)

const isIn = (value: string, wishes: string[]) =>
  value !== '' && wishes.some((wish) => wish.includes(value) || value.includes(wish))

/** A list for one answer was given several, and has taken another than the first. */
export function holdsLaterWish(control: Control, work: Work): boolean {
  const [first = '', ...others] = saidFor(control, work).split('、')
  return work.answer(control) === first && isIn(control.value, others)
}

/** What its user has left open or never said, and the agent has decided. */
export function remarkOn(control: Control, value: string, work: Work): string {
  const said = saidFor(control, work)
  const name = withoutMarks(control.name)
  const likely = said ? '' : likelyAnswerFor(control.name, work.profile)
  // Of a place its lists take a part each.
  if (value && likely.includes(value))
    return `「${name}」你没有说过，我按相近的内容填了「${likely}」。`
  const wishes = said.split('、')
  const isOne = wishes.length > 1 && !value.includes('、') && isIn(value, wishes)
  // What was said where another list lacked the first answer.
  const isSpare = said !== '' && sparesFor(work.profile, control.name).includes(value)
  if (
    value === said ||
    !(isOne || isSpare || isLeftOpen(said) || AFTER_SCHOOL.test(said) || leastOf(control, said))
  )
    return ''
  const source = work.told(control) ? '你说' : '档案里是'
  return `「${name}」${source}「${said}」，我选了「${value}」。`
}

/** What a page has set by itself, and nobody has told, looks on a card like an answer. */
export function remarkOnPresets({ page, turn, answer }: Work): string {
  const isPages = (one: Control) =>
    isPreset(one) && one.value !== '' && answer(one) === '' && timesTried(turn.steps, one) === 0
  const names = page.controls.filter(isPages).map(({ name }) => `「${withoutMarks(name)}」`)
  const remark = names.length > 0 ? `${names.join('')}是网页预设的值，你没有说过。` : ''
  return turn.remarks.some((one) => one.includes(remark)) ? '' : remark
}

const REMARK =
  /「[^」\n]+」(?:(?:你说|档案里是)「[^」\n]+」，我选了|你没有说过，我按相近的内容填了)「[^」\n]+」。|(?:「[^」\n]+」)+是网页预设的值，你没有说过。/g

export const remarksIn = ({ remarks }: TurnView): string =>
  [...new Set(remarks.flatMap((one) => one.match(REMARK) ?? []))].join('')
