import { pressOfUser } from '@/platform/page-controls/users-part.js'
import { call } from '@/platform/server/model/chat-request'
import { type Control, isField } from '@/platform/server/model/page/form-page'
import { findWholeFile } from '@/platform/server/model/page/last-step'
import { isCleared } from '@/platform/server/model/user/approved-card'
import { toldByHand } from '@/platform/server/model/user/by-hand'
import { cardHead, taskTexts } from '@/web/model/agents/model-texts'
import { leftOut } from './entry-mending'
import { sendButtonOn } from './form-steps'
import { misfitsOn } from './missing-answers'
import { remarkOnPresets, remarksIn } from './narrowed'
import { isBeforeForm } from './openings'
import { TO_CORRECT, NO_BUTTON } from './todos'
import { leftBefore, unchanged } from './unchanged'
import { type Work, isAgreement, isEmpty, isFilledBefore, isLocked } from './work'

const MOST_LOCKED = 4

/** The page shows nothing any more that the earlier to-do asked for. */
export function resolved({ turn, has }: Work) {
  const wasAsked =
    turn.system.includes(taskTexts.todo) && !turn.system.includes(cardHead({ status: 'pending' }))
  return wasAsked && !has('resolve_user_action') && call('resolve_user_action')
}

/** What can't be ticked before it was read stands on no card until then. */
export function awaitReading({ turn, page }: Work) {
  const waits = turn.steps.filter(({ input }) => JSON.stringify(input).includes('"type":"wait"'))
  const isEarly =
    waits.length < MOST_LOCKED &&
    page.controls.some((one) => isAgreement(one) && isLocked(one, page))
  return isEarly && call('act', { actions: [{ type: 'wait', ms: 3000 }] })
}

const UNPRESSED = /填好了，但后面的 \[(\d+)\]「.+?」还没点/

/** What was filled in reaches its site only by a button of its own. */
export function pressOwn({ turn }: Work) {
  const [, ref] = UNPRESSED.exec(turn.steps.at(-1)?.result ?? '') ?? []
  return ref && call('act', { actions: [{ type: 'click', ref }] })
}

const namesOf = (controls: Control[]) =>
  controls.map(({ name }) => name.replaceAll(/[*\s]/g, '')).join('、')

/** Approved already: what they have said since fits nowhere, or no way on could be found. */
function leaveToUser(work: Work) {
  const { page, form, wishes } = work
  const failed = wishes.find((wish) => form.failureOf(wish))
  if (!failed || !sendButtonOn(work)) {
    const open = page.controls.filter((one) => isField(one) && one.required && isEmpty(one))
    const instructions =
      open.length > 0 ? `「${namesOf(open)}」还空着，网页必须填写。请补上，再提交。` : NO_BUTTON
    return call('hand_over_submission', { instructions })
  }
  const isName = /^\p{L}{1,16}$/u.test(failed.label)
  const action = isName ? `填写${failed.label}` : TO_CORRECT
  return call('request_user_action', { kind: 'missing_info', action })
}

export function confirm(work: Work) {
  const { turn, page, has, inCloud, approved } = work
  const fields = page.controls.filter(isField)
  const filled = fields.filter((control) => !isEmpty(control))
  // The last of several pages often lists the answers and offers nothing but to send them.
  const file = findWholeFile(page)
  const isHeld = file && turn.steps.some(({ result }) => result.includes(pressOfUser(file.name)))
  const isEnd =
    sendButtonOn(work) !== undefined ||
    (inCloud && (page.controls.some(isAgreement) || isHeld === true))
  if (filled.length === 0 && (!isEnd || isBeforeForm(work))) return undefined
  const names = namesOf(filled) || '申请表各页'
  if (!has('report_application_service_completed') && !isFilledBefore(turn)) {
    const input = { url: page.url, note: `已填写：${names}`.slice(0, 500) }
    return call('report_application_service_completed', input)
  }
  if (approved && isCleared(turn)) return leaveToUser(work)
  const summary = [
    unchanged(work),
    leftBefore(work),
    toldByHand(turn),
    misfitsOn(page),
    leftOut(work),
    remarksIn(turn),
    remarkOnPresets(work),
  ]
    .filter(Boolean)
    .join('\n')
  return call('request_submission_confirmation', summary ? { summary } : {})
}
