import { asksAgain } from '@/platform/agent-pages'
import { advancesBy, plainName } from '@/platform/page-controls/button-words.js'
import { call, say, type Step, type TurnView } from '@/platform/server/model/chat-request'
import { lettersOf } from '@/platform/server/model/page/choosing'
import { complaintsOn, remarksOn } from '@/platform/server/model/page/complaints'
import { fileFor, holdsFile } from '@/platform/server/model/page/form-files'
import {
  type Control,
  isAnswerable,
  hasLinksOnly,
  isField,
} from '@/platform/server/model/page/form-page'
import {
  findWholeFile,
  isOfApplication,
  isUndecided,
  showsAnswers,
} from '@/platform/server/model/page/last-step'
import { type ApprovedCard, isCleared } from '@/platform/server/model/user/approved-card'
import { saidForUser, sentTexts } from '@/web/model/agents/model-texts'
import { placeOf, notTaken, MOST_WAITS } from './answered'
import { awaitForm, goBack, isStuckAt, nextOn, openForm, sendButtonOn } from './form-steps'
import { askForCode, askForNewCode } from './login'
import { askForPromises } from './promises'
import { askForFieldBehind, askForRefused } from './questions'
import { isUnclear, saidTo, isAgainst, isRefusal, hasLedOn } from './site-answer'
import { TO_CORRECT, NO_BUTTON } from './todos'
import { isPhotoKept } from './uploads'
import { lastOutcome, wayOn } from './ways-on'
import {
  isAgreement,
  isCode,
  isDemanded,
  isEmpty,
  isGivenUp,
  MOST_ASKED,
  withoutMarks,
  timesAsked,
  timesTried,
  type Work,
} from './work'

/**
 * Somebody had to stop between the press and the site's answer. Some sites tell whoever begins anew that
 * they have the application; elsewhere nobody presses again but the user.
 */
export function leaveUnclear(work: Work) {
  if (!isUnclear(work.turn)) return undefined
  const wayIn = openForm(work)
  if (wayIn) return wayIn
  const instructions = '点击提交后网页没有显示投递成功，企业可能已经收到。'
  return call('hand_over_submission', { instructions })
}

/** Only a page behind the approved ones asks for it. */
function isLeftOpen(work: Work, control: Control): boolean {
  const { turn, page, answer } = work
  if (!control.required) return false
  if (control.role === 'file') {
    const isThere = holdsFile(control, turn, page.text) || isPhotoKept(work, control)
    const isKnown = fileFor(turn, '', control) !== undefined
    return isKnown && !isThere && timesTried(turn.steps, control) === 0
  }
  const isOpen = isField(control) && !isCode(control) && isEmpty(control)
  return isOpen && !answer(control) && timesAsked(turn, withoutMarks(control.name)) < MOST_ASKED
}

/** What a site has against the form comes before all that it may want besides. */
export function askForCorrection(work: Work) {
  const { page, has } = work
  const complaints = complaintsOn(page)
  const isOfCode = complaints.length > 0 && complaints.every(({ control }) => isCode(control))
  const isRefused = complaints.length > 0 || remarksOn(page).length > 0
  if (isOfCode || !isRefused) return undefined
  const promises = has('ask_user_question') ? [] : askForPromises(work)
  if (promises.length > 0) return call('ask_user_question', { questions: promises })
  return (
    askForRefused(work) ?? call('request_user_action', { kind: 'missing_info', action: TO_CORRECT })
  )
}

/** Whether anything was pressed, and whether that has sent something. */
const isPressed = ({ result }: Step) =>
  Object.values(sentTexts).some((text) => result.startsWith(text))

const hasLeft = (press: Step) => isPressed(press) && !press.result.startsWith(sentTexts.no)

/** Without it no browser sends a form, and some sites let nobody press their button. */
function askToFill({ page }: Work) {
  const open = page.controls.find((one) => isField(one) && isDemanded(page, one) && isEmpty(one))
  const action = open && `填写${lettersOf(withoutMarks(open.name)).slice(0, 16)}`
  return action && call('request_user_action', { kind: 'missing_info', action })
}

const ASKS_FOR = /请(您|你|先|重新)?(填|写|选|输|上传|补)/

/** After a press on the last button. `isNew`: what was pressed is on a card of this turn. */
function afterPress(work: Work, presses: Step[], isNew: boolean) {
  const { turn } = work
  const last = presses.at(-1)!
  const since = turn.steps.slice(turn.steps.indexOf(last))
  // What differs from the card by now has to be approved anew.
  if (!isPressed(last)) return isNew && (askToFill(work) ?? say(`没能提交：${last.result}`))
  const isSent = hasLeft(last)
  const isInDoubt = last.result.startsWith(sentTexts.unclear)
  // What a refused form has been given since stands on no card.
  const isFilled = since.some(({ input }) => /"type":"fill"/.test(JSON.stringify(input)))
  if (isSent && isFilled) return undefined
  const said = saidTo(last, turn)
  const isOpen = isInDoubt || (isSent && said.some(isUndecided))
  if (isSent && !isOpen && isRefusal(said, work) && said.some(isOfApplication)) return notTaken()
  if (!isOpen) {
    const promises = isSent ? [] : askForPromises(work, said)
    if (promises.length > 0) return call('ask_user_question', { questions: promises })
    const refused =
      askForNewCode(work, since) ||
      askForRefused(work, said, isSent) ||
      askForFieldBehind(work, said)
    if (refused) return refused
    if (isSent && isAgainst(said, work)) return notTaken()
    // What the site asks for was asked already, and left open.
    if (isSent && isRefusal(said, work) && said.some((text) => ASKS_FOR.test(text)))
      return call('request_user_action', { kind: 'missing_info', action: TO_CORRECT })
  }
  const unfilled = isSent ? undefined : askToFill(work)
  if (unfilled) return unfilled
  const waits = since.filter(({ name }) => name === 'act')
  if (waits.length < MOST_WAITS) return call('act', { actions: [{ type: 'wait', ms: 2000 }] })
  const told = said.length > 0 ? `，它说「${said.join(' ')}」` : ''
  if (!isSent) {
    const instructions = `点击提交后，网页没有发出申请${told}。请在网页上核对并提交。`
    return call('hand_over_submission', { instructions })
  }
  return say(
    `已点击提交，但网页还没有显示投递成功${told}。请核对官网是否已经收到，在卡片上告诉我。`,
  )
}

/** The user has said so since they approved: nothing goes out before it stands there. */
function isWantedOtherwise(work: Work): boolean {
  const { turn, page, form, isNews, told } = work
  // What a card has shown since is approved as it stands there.
  if (!turn.unshown.includes(turn.userText)) return false
  const isOpen = (one: Control) =>
    isAnswerable(one) && isNews(one) && !['', one.value].includes(told(one)) && !form.isDone(one)
  const isVague = work.wishes.some((one) => one.isUnclear)
  return isVague || page.controls.some(isOpen) || Boolean(goBack(work))
}

const MOST_PRESSES = 8

/** What the user has approved goes its way: declarations, the pages that are left, the last button. */
export function submit(work: Work) {
  const { turn, page, profile, answer, inCloud, approved } = work
  if (!inCloud || !approved || (approved.isLost && !isCleared(turn))) return undefined
  const isUnfilled = (one: Control) =>
    isField(one) && isEmpty(one) && answer(one) !== '' && !isGivenUp(work, one)
  if (isWantedOtherwise(work)) return undefined
  const isLacking = (one: Control) => isLeftOpen(work, one)
  if (page.controls.some((one) => isUnfilled(one) || isLacking(one))) return undefined
  const asked = turn.steps.findLastIndex(({ name }) => name === 'request_submission_confirmation')
  const presses = turn.steps.slice(asked + 1).filter(({ name }) => name === 'submit_application')
  const last = presses.at(-1)
  const isOut = last && hasLeft(last)
  // Some sites have the form checked first: what was approved holds for their question, too.
  const isLastLook = isOut && hasLedOn(work) && showsAnswers(page, profile)
  const said = last && saidTo(last, turn).join(' ')
  const isAsked = presses.length === 1 && (isLastLook || asksAgain(said ?? ''))
  const outcome = lastOutcome(work) ?? ''
  // It may have been the wrong button.
  const way = wayOn(work)
  const isOpen =
    /^(on|back)$/.test(outcome) ||
    (way?.isOver && way.isLast) ||
    (outcome === 'nothing' && !way?.isVain)
  // Some sites want to be sure of who applies before they take anything.
  if (last && page.controls.some((one) => isCode(one) && isEmpty(one))) {
    return askForCode(work)
  }
  // What that has sent was a part of the form: the next one has a card of its own.
  if (isOut && !isAsked && hasLedOn(work)) return undefined
  const goesOn = !last || (isOut ? isAsked : isOpen && presses.length < MOST_PRESSES)
  return goesOn ? pressOn(work, approved) : afterPress(work, presses, asked >= 0)
}

function pressOn(work: Work, approved: ApprovedCard) {
  const { turn, page } = work
  const agreements = page.controls.filter(isAgreement)
  // One that only a later page shows is approved of first.
  if (!agreements.every(({ name }) => approved.names(name))) return undefined
  const open = agreements.filter((one) => timesTried(turn.steps, one) < MOST_READINGS)
  if (open.length > 0) return tick(turn, open)
  const way = wayOn(work)
  const wasPressed = turn.steps.some(({ name }) => name === 'submit_application')
  // Whoever has proved who they are needs one more press to be taken.
  const isProven = !wasPressed && turn.userText.startsWith(saidForUser.codeTyped)
  if (way && (isProven || (way.isOver && wasPressed)))
    return call('submit_application', { ref: way.button.ref })
  const next = nextOn(work)
  // Their card was shown as nothing else led on there.
  if (next && !approved.isLost && !wasPressed && !advancesBy(plainName(next.name)))
    return call('submit_application', { ref: next.ref })
  // What keeps the user here is asked for like anything else.
  if (next && isStuckAt(next, work)) return undefined
  if (next) {
    return call('act', { actions: [{ type: 'click', ref: next.ref }] })
  }
  const button = sendButtonOn(work) ?? findWholeFile(page)
  if (button) return call('submit_application', { ref: button.ref })
  return (
    (hasLinksOnly(page) && awaitForm(work)) ||
    call('hand_over_submission', { instructions: NO_BUTTON })
  )
}

const MOST_READINGS = 3

const READS = 4000

/** Some can only be ticked once there was time to read them. */
function tick({ steps }: TurnView, open: Control[]) {
  const isEarly = open.some((one) => timesTried(steps, one) > 0)
  const wait = isEarly ? [{ type: 'wait', ms: READS }] : []
  return call('act', {
    actions: [...wait, ...open.map(({ ref }) => ({ type: 'fill', ref, value: '是' }))],
  })
}

/** The declarations that stand on the card are approved with it. */
export function declare({ turn, page, approved }: Work) {
  const open = page.controls.filter(
    (one) => isAgreement(one) && approved?.names(one.name) && timesTried(turn.steps, one) === 0,
  )
  const actions = open.map(({ ref }) => ({ type: 'fill', ref, value: '是' }))
  return approved?.isLost && actions.length > 0 && call('act', { actions })
}

export function handOver(work: Work) {
  const { turn, page, inCloud, approved } = work
  if (inCloud || !approved || approved.isLost) return undefined
  const tries = turn.steps.filter(({ name }) => name === 'hand_over_submission')
  // What differs from the card by now has to be approved anew; a server may only have been away for a moment.
  const isRefused = tries.some(({ result }) => result.includes('request_submission_confirmation'))
  if (isRefused || tries.length >= MOST_WAITS) return call('request_submission_confirmation')
  const button = sendButtonOn(work) ?? nextOn(work)
  const target = button ? `点击「${button.name}」` : '提交申请'
  const steps = page.controls.some(isAgreement) ? `勾选承诺，再${target}` : `然后${target}`
  const place = placeOf(page.controls.find(isAgreement) ?? button)
  return call('hand_over_submission', { instructions: `请在网页上核对内容，${steps}。`, ...place })
}
