import { advancesBy, plainName, saysEnd, saysSend } from '@/platform/page-controls/button-words.js'
import { call } from '@/platform/server/model/chat-request'
import { type Control, isField } from '@/platform/server/model/page/form-page'
import {
  closesOpening,
  isSorry,
  refusalOfSecond,
  saysThanks,
  showsAnswers,
  successOn,
} from '@/platform/server/model/page/last-step'
import { WHERE_TO_LOOK } from '@/platform/server/task-agent/received-card'
import { sendButtonOn } from './form-steps'
import { refusesCode } from './login'
import { jobOf } from './openings'
import {
  REFUSED,
  LEFT_TO_USER,
  hasSent,
  hasSentEarly,
  textsToUser,
  answeredToUser,
  MOST_HEADLINES,
  linesIn,
  takenOn,
  isUnclear,
  answerAfter,
  isForEverybody,
  isRefusal,
  thanksOnButton,
  thanksToUser,
} from './site-answer'
import { GIVEN_UP, NOT_TAKEN } from './todos'
import { wayOn } from './ways-on'
import { isAgreement, isCode, isEmpty, type Work } from './work'

/** What a page scrolls to for its user. */
export const placeOf = (control: Control | undefined) => control && { ref: control.ref }

const SENT_ONCE = `你提交过一次，网页没有说明是否收到。${WHERE_TO_LOOK}`

const askWhetherReceived = (summary = '') =>
  call('request_operation_confirmation', { operation: 'received', summary: summary || SENT_ONCE })

const reportSuccess = (evidence: string) =>
  call('report_submission_success', { evidence, note: '网页显示投递成功' })

export const notTaken = () => call('request_user_action', { kind: 'blocked', action: NOT_TAKEN })

/** What its user was told to press is the last button, whatever it is called. */
const leftToPress = ({ turn, page }: Work) =>
  page.controls.find(({ name }) => turn.heard[0]?.includes(`「${name}」`))

/** What has come in place of the form is the site's answer, in words that only its user can judge. */
export function leaveAnswered(work: Work) {
  const { turn, page, profile, inCloud } = work
  const isSent = hasSent(turn) && (LEFT_TO_USER.test(turn.system) || hasSentEarly(turn))
  // The list of one's applications has much to press that leads nowhere.
  const way = plainName(wayOn(work)?.button.name)
  const isOpen =
    page.controls.some(isField) ||
    advancesBy(way) ||
    saysSend(way) ||
    leftToPress(work) !== undefined
  if (inCloud || !isSent || isOpen || showsAnswers(page, profile)) return undefined
  const evidence = takenOn(page, jobOf(turn))
  if (evidence) return reportSuccess(evidence)
  const acts = turn.steps.filter(({ name }) => name === 'act')
  if (acts.length < MOST_WAITS) return call('act', { actions: [{ type: 'wait', ms: 1000 }] })
  const said = linesIn(page.text).slice(0, MOST_HEADLINES)
  if (said.some((text) => closesOpening(text) || isSorry(text))) return notTaken()
  const answer = said.join(' ')
  return askWhetherReceived(answer && `你提交以后，网页显示「${answer}」。${WHERE_TO_LOOK}`)
}

/** While its user is at work in the page, nothing else is filled in or asked. */
export function leaveRefused(work: Work) {
  const { turn, page, inCloud } = work
  const answer = answeredToUser(turn)
  if (answer === undefined) return undefined
  // Pressing again would change nothing.
  if (textsToUser(turn).some(closesOpening)) return notTaken()
  if (inCloud || !refusesCode(answer) || !LEFT_TO_USER.test(turn.system)) {
    return call('request_user_action', { kind: 'missing_info', action: REFUSED })
  }
  const button = sendButtonOn(work)?.name ?? '提交'
  const instructions = `网页提示${answer}。请重新获取验证码，填好后再点击「${button}」。`
  return call('hand_over_submission', { instructions, ...placeOf(page.controls.find(isCode)) })
}

/** Whatever its page says by then, the site may have taken what its user has sent. */
export const leaveLost = ({ turn, inCloud }: Pick<Work, 'turn' | 'inCloud'>) =>
  !inCloud && isUnclear(turn) && askWhetherReceived()

/** The site has said nothing yet to a press that the user tells of: what they have approved stays so. */
export function leaveUnanswered(work: Work) {
  const { turn, page, profile, inCloud } = work
  const isTold = LEFT_TO_USER.test(turn.system) && hasSent(turn)
  const named = leftToPress(work)
  const button = named ?? sendButtonOn(work)
  if (inCloud || !isTold || !button) return undefined
  const fields = page.controls.filter(isField)
  if (!named && fields.length === 0) {
    // A promise is something new to approve of.
    const isKnown = showsAnswers(page, profile) && !page.controls.some(isAgreement)
    const instructions = `网页请你再核对一遍。没有问题就点击「${button.name}」。`
    const isLastLook = isKnown && saysEnd(plainName(button.name))
    return isLastLook && call('hand_over_submission', { instructions, ...placeOf(button) })
  }
  const acts = turn.steps.filter(({ name }) => name === 'act')
  if (acts.length < MOST_WAITS) return call('act', { actions: [{ type: 'wait', ms: 1000 }] })
  if (fields.length > 0 && fields.every(isEmpty)) return askWhetherReceived()
  const instructions = `网页还没有显示投递成功。请看看网页上的提示，再点击「${button.name}」。`
  return call('hand_over_submission', { instructions })
}

const GIVES_UP =
  /^[^「\n]{0,30}((?<!先)不(想|用|再)?投(递|简历)?了|放弃(投递|申请|这个岗位))[^「\n]{0,10}(\n|$)/

/** Nothing is filled in or sent any more for whoever has thought better of it. */
export const leaveGivenUp = ({ turn }: Work) =>
  GIVES_UP.test(turn.userText) && call('request_user_action', { kind: 'blocked', action: GIVEN_UP })

/** Its server knows whether anything has left the page that may have been an application. */
export function succeeded(work: Work) {
  const { page, has } = work
  if (has('report_submission_success')) return undefined
  const said = answerAfter(work)
  const isTold = !isRefusal(said, work)
  const evidence =
    successOn(page) ??
    thanksToUser(work.turn) ??
    thanksOnButton(work) ??
    (isTold ? said.find(saysThanks) : undefined) ??
    (isTold && !isForEverybody(work) ? said[0] : undefined)
  if (evidence) return reportSuccess(evidence)
  const refusal = refusalOfSecond(page)
  return (
    refusal && call('report_submission_success', { evidence: refusal, note: '网页显示已经投递过' })
  )
}

/** For the answer of a slow site. */
export const MOST_WAITS = 3
