import { asksAgain } from '@/platform/agent-pages'
import { advancesBy, plainName, saysEnd, saysSend } from '@/platform/page-controls/button-words.js'
import { call, say, type Step, type TurnView } from '@/platform/server/model/chat-request'
import { lettersOf } from '@/platform/server/model/page/choosing'
import {
  complaintsOn,
  passedBy,
  remarksOn,
  saidToUser,
} from '@/platform/server/model/page/complaints'
import { fileFor, holdsFile } from '@/platform/server/model/page/form-files'
import {
  answerIn,
  type Control,
  isAnswerable,
  hasLinksOnly,
  isField,
  readForm,
} from '@/platform/server/model/page/form-page'
import {
  closesOpening,
  findWholeFile,
  isOfApplication,
  refusalOfSecond,
  saysTaken,
  saysThanks,
  showsAnswers,
  speaksAgainst,
  successOn,
} from '@/platform/server/model/page/last-step'
import { type ApprovedCard, isCleared } from '@/platform/server/model/user/approved-card'
import { WHERE_TO_LOOK } from '@/platform/server/task-agent/received-card'
import {
  IN_DOUBT,
  pageTexts,
  saidForUser,
  sentTexts,
  taskTexts,
} from '@/web/model/agents/model-texts'
import { todoActions } from '@/web/model/applications/attention'
import { awaitForm, goBack, isStuckAt, nextOn, openForm, sendButtonOn } from './form-steps'
import { askForCode, askForNewCode, refusesCode } from './login'
import { jobOf } from './openings'
import { askForPromises } from './promises'
import { askForFieldBehind, askForRefused } from './questions'
import { TO_CORRECT, GIVEN_UP, NOT_TAKEN, NO_BUTTON } from './todos'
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

const REFUSED = '自行处理网页上的提示'
const LEFT_TO_USER = new RegExp(`${taskTexts.todo}(${todoActions.send}|${REFUSED})`)
const ANSWERED = new RegExp(`^${pageTexts.toUser}(「.+」)$`, 'm')
/** As a button says it, and whoever writes it. */
const DONE = '已完成'
const hasSent = ({ userText }: TurnView) =>
  [saidForUser.sent, DONE].some((text) => userText.startsWith(text))

/** Some press before they have approved of anything. */
const hasSentEarly = (turn: TurnView) =>
  turn.system.includes(taskTexts.todo + todoActions.approve) && hasSent(turn)

const isLeftToUser = (turn: TurnView) => hasSentEarly(turn) || LEFT_TO_USER.test(turn.system)

/** What a site has said to its user's own press on the last button, which it didn't take for an application. */
function textsToUser(turn: TurnView): string[] {
  const { steps, told } = turn
  if (!isLeftToUser(turn)) return []
  const seen = steps.flatMap(
    ({ result }) => ANSWERED.exec(result)?.[1]?.match(/(?<=「)[^」]+/g) ?? [],
  )
  // What has passed over the page may stand there still.
  const passed = saidToUser({ told }).filter((text) => !seen.some((one) => text.includes(one)))
  return [...passed, ...new Set(seen)]
}

export const answeredToUser = (turn: TurnView): string | undefined =>
  textsToUser(turn)
    .map((text) => `「${text}」`)
    .join('') || undefined

/** What a page scrolls to for its user. */
const placeOf = (control: Control | undefined) => control && { ref: control.ref }

const SENT_ONCE = `你提交过一次，网页没有说明是否收到。${WHERE_TO_LOOK}`

const askWhetherReceived = (summary = '') =>
  call('request_operation_confirmation', { operation: 'received', summary: summary || SENT_ONCE })

const reportSuccess = (evidence: string) =>
  call('report_submission_success', { evidence, note: '网页显示投递成功' })

const notTaken = () => call('request_user_action', { kind: 'blocked', action: NOT_TAKEN })

const MOST_HEADLINES = 3
const linesIn = (text: string) =>
  [...text.matchAll(/^- (?:\[\w+\] )?(.{2,200})$/gm)].map(([, line = '']) => line)

/** A list of one's applications tells it beside the job. */
const ROW = 5

function takenOn({ text }: Work['page'], job: string): string | undefined {
  const lines = linesIn(text)
  const head = lines.slice(0, MOST_HEADLINES)
  const at = lines.findIndex((line) => job !== '' && line.includes(job))
  const row = at < 0 ? [] : lines.slice(at, at + ROW)
  return head.some(speaksAgainst) ? undefined : [...head, ...row].find(saysTaken)
}

/** What has come in place of the form is the site's answer, in words that only its user can judge. */
export function leaveAnswered(work: Work) {
  const { turn, page, profile, inCloud } = work
  const isSent = hasSent(turn) && (LEFT_TO_USER.test(turn.system) || hasSentEarly(turn))
  // The list of one's applications has much to press that leads nowhere.
  const way = plainName(wayOn(work)?.button.name)
  const isOpen = page.controls.some(isField) || advancesBy(way) || saysSend(way)
  if (inCloud || !isSent || isOpen || showsAnswers(page, profile)) return undefined
  const evidence = takenOn(page, jobOf(turn))
  if (evidence) return reportSuccess(evidence)
  const acts = turn.steps.filter(({ name }) => name === 'act')
  if (acts.length < MOST_WAITS) return call('act', { actions: [{ type: 'wait', ms: 1000 }] })
  const said = linesIn(page.text).slice(0, MOST_HEADLINES)
  if (said.some(closesOpening)) return notTaken()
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

const isUnclear = ({ told }: TurnView) => told.includes(IN_DOUBT)

/** Whatever its page says by then, the site may have taken what its user has sent. */
export const leaveLost = ({ turn, inCloud }: Pick<Work, 'turn' | 'inCloud'>) =>
  !inCloud && isUnclear(turn) && askWhetherReceived()

/** The site has said nothing yet to a press that the user tells of: what they have approved stays so. */
export function leaveUnanswered(work: Work) {
  const { turn, page, profile, inCloud } = work
  const isTold = LEFT_TO_USER.test(turn.system) && hasSent(turn)
  // What they were told to press is theirs, whatever it is called.
  const named = page.controls.find(({ name }) => turn.heard[0]?.includes(`「${name}」`))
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
  /^[^「\n]{0,30}(不(想|用|再)?投(递|简历)?了|放弃(投递|申请|这个岗位))[^「\n]{0,10}(\n|$)/

/** Nothing is filled in or sent any more for whoever has thought better of it. */
export const leaveGivenUp = ({ turn }: Work) =>
  GIVES_UP.test(turn.userText) && call('request_user_action', { kind: 'blocked', action: GIVEN_UP })

const WORKS = /^正在|中[.…。]*$|^请稍[候等]|保存|草稿|(load|send|sav)ing/i
/** Not only that the page is at work, or keeps what stands there. */
const isTelling = (text: string) => speaksAgainst(text) || !WORKS.test(text)

/** What a site has said to a press: for a moment, beside its form, or on the page that has come in its place. */
function saidTo(press: Step, { steps }: TurnView): string[] {
  const [, gone = ''] = press.result.split(pageTexts.passed)
  const told = linesIn(gone.split('\n\n', 1)[0]!).filter(isTelling)
  if (told.length > 0) return told
  const { answer } = answerIn(press.result)
  const at = steps.indexOf(press)
  const after = steps.slice(at + 1).flatMap(({ result }) => linesIn(result))
  const before = steps.slice(0, at).flatMap(({ result }) => linesIn(result))
  const news = [...new Set(linesIn(press.result))].filter(
    (line) => !before.includes(line) && isTelling(line),
  )
  const passing = after.length > 0 ? news.filter((line) => !after.includes(line)) : []
  if (passing.length > 0) return passing
  const says = answer?.says.map(({ text }) => text) ?? []
  return says.length > 0 ? says : news.slice(0, MOST_HEADLINES)
}

/** What the site has answered to an application that has left its page; nothing where that has led on. */
function answerAfter(work: Work): string[] {
  const { turn } = work
  const press = turn.steps.findLast(({ name }) => name === 'submit_application')
  return press?.result.startsWith(sentTexts.yes) && !hasLedOn(work) ? saidTo(press, turn) : []
}

/** What was sent stands there still. */
function isFormThere(work: Work): boolean {
  const { turn, page, profile, approved } = work
  const isSent = (one: Control) =>
    isField(one) && !isEmpty(one) && approved?.valueOf(one.name) === one.value
  const at = turn.steps.findLastIndex(({ name }) => name === 'submit_application')
  const before = turn.steps.slice(0, at).map(({ result }) => readForm(result))
  // Thanks may stand above the answers, too, though not where these stood before.
  const isLastLook = [page, before.findLast(Boolean)].every(
    (one) => one && showsAnswers(one, profile),
  )
  return page.controls.some(isSent) || (isLastLook && wayOn(work) !== undefined)
}

/** What was sent may be shown once more: only who says more of a field has something against it. */
function isOfField(text: string, { approved }: Work): boolean {
  const { label, value } = approved?.fieldIn(text) ?? { label: text, value: '' }
  return withoutMarks(label) !== withoutMarks(text) && !(value && text.includes(value))
}

const isAgainst = (said: string[], work: Work): boolean =>
  said.some((text) => speaksAgainst(text) || isOfField(text, work))

/** No site thanks for a single field, and beside a form that stands there still only its own words tell thanks. */
const isRefusal = (said: string[], work: Work): boolean =>
  isAgainst(said, work) || (said.length > 0 && isFormThere(work) && !said.some(saysThanks))

/** Some sites say it on the very button that has sent the form: 已申请. */
function thanksOnButton({ turn, page }: Work): string | undefined {
  const press = turn.steps.findLast(({ name }) => name === 'submit_application')
  const name = page.controls.find(({ ref }) => ref === press?.input['ref'])?.name ?? ''
  return press?.result.startsWith(sentTexts.yes) && saysThanks(name) ? name : undefined
}

/** Once the last press was left to them. */
function thanksToUser(turn: TurnView): string | undefined {
  const said = isLeftToUser(turn) ? [...passedBy(turn), ...textsToUser(turn)] : []
  return said.some(speaksAgainst) ? undefined : said.filter(isTelling).find(saysTaken)
}

/** Its server knows whether anything has left the page that may have been an application. */
export function succeeded(work: Work) {
  const { page, has } = work
  if (has('report_submission_success')) return undefined
  const said = answerAfter(work)
  const evidence =
    successOn(page) ??
    thanksToUser(work.turn) ??
    thanksOnButton(work) ??
    (isRefusal(said, work) ? undefined : (said.find(saysThanks) ?? said[0]))
  if (evidence) return reportSuccess(evidence)
  const refusal = refusalOfSecond(page)
  return (
    refusal && call('report_submission_success', { evidence: refusal, note: '网页显示已经投递过' })
  )
}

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

/** For the answer of a slow site. */
const MOST_WAITS = 3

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

/** What a site has said in place of taking the application that has just been sent. */
export function refusalIn(turn: TurnView): string | undefined {
  if (turn.steps.at(-1)?.input['action'] !== NOT_TAKEN) return undefined
  const press = turn.steps.findLast(({ name }) => name === 'submit_application')
  const views = turn.steps.map(({ result }) => readForm(result)?.text ?? '')
  const toUser = textsToUser(turn)
  const shown = toUser.length > 0 ? toUser : linesIn(views.findLast(Boolean) ?? '')
  const said = press ? saidTo(press, turn) : shown
  return said.slice(0, MOST_HEADLINES).join(' ')
}

/** What was pressed has led to another part of the form, or to its last look. */
function hasLedOn(work: Work): boolean {
  const { page, profile, approved } = work
  if (lastOutcome(work) !== 'on' || isFormThere(work)) return false
  // Some sites go back to where it all began, and a site may show the answers beside its thanks, too.
  const isNew = (one: Control) => isField(one) && approved?.valueOf(one.name) === undefined
  const isLastLook = showsAnswers(page, profile) && saysEnd(plainName(wayOn(work)?.button.name))
  return page.controls.some(isNew) || isLastLook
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
  if (isSent && isRefusal(said, work) && said.some(isOfApplication)) return notTaken()
  if (!isInDoubt) {
    const promises = isSent ? [] : askForPromises(work, said)
    if (promises.length > 0) return call('ask_user_question', { questions: promises })
    const refused =
      askForNewCode(work, since) || askForRefused(work, said) || askForFieldBehind(work, said)
    if (refused) return refused
    if (isSent && isAgainst(said, work)) return notTaken()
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
  return page.controls.some(isOpen) || Boolean(goBack(work))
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
  const said = isLastLook ? page.text : last && saidTo(last, turn).join(' ')
  const isAsked = presses.length === 1 && asksAgain(said ?? '')
  const outcome = lastOutcome(work) ?? ''
  // It may have been the wrong button.
  const isOpen = /^(on|back)$/.test(outcome) || (outcome === 'nothing' && !wayOn(work)?.isVain)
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
