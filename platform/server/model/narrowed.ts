import { isLeftOpen } from '@/platform/server/profiles/open-answers'
import { plain, type Work } from './application-work'
import type { TurnView } from './chat-request'
import { answerFor } from './form-answers'
import type { Control } from './form-page'

const saidFor = (control: Control, { told, profile }: Work) =>
  told(control) || answerFor(control.name, profile)

const isIn = (value: string, wishes: string[]) =>
  value !== '' && wishes.some((wish) => wish.includes(value) || value.includes(wish))

/** A list for one answer was given several, and has taken another than the first. */
export function holdsLaterWish(control: Control, work: Work): boolean {
  const [first = '', ...others] = saidFor(control, work).split('、')
  return work.answer(control) === first && isIn(control.value, others)
}

/** What its user has left open, and the agent has decided. */
export function remarkOn(control: Control, value: string, work: Work): string {
  const said = saidFor(control, work)
  const wishes = said.split('、')
  const isOne = wishes.length > 1 && !value.includes('、') && isIn(value, wishes)
  if (value === said || !(isOne || isLeftOpen(said))) return ''
  const remark = `「${plain(control.name)}」你说「${said}」，我选了「${value}」。`
  return work.turn.remarks.some((one) => one.includes(remark)) ? '' : remark
}

const REMARK = /「[^」\n]+」你说「[^」\n]+」，我选了「[^」\n]+」。/g

export const remarksIn = ({ remarks }: TurnView): string =>
  [...new Set(remarks.flatMap((one) => one.match(REMARK) ?? []))].join('')
