import { advancesBy, plainName } from '@/platform/page-controls/button-words.js'
import { askForRefused } from './application-questions'
import {
  MOST_TRIES,
  type Work,
  buttonOn,
  isAgreement,
  isFilledBefore,
  timesTried,
} from './application-work'
import { type TurnView, call } from './chat-request'
import { lettersOf } from './choosing'
import { isSamePart, saidToUser } from './complaints'
import { type Control, hasLinksOnly, isField, readForm } from './form-page'
import { findNext, findSendButton } from './last-step'
import { remarkOnPresets } from './narrowed'
import { type Opening, openingsAt, WANTED_OPENING, wantedOf } from './openings'
import { type Wish } from './wishes'

/** The guard over the page has kept an agent from it: whatever it is called, it may send the form. */
const isKept = ({ name }: Control, { steps }: TurnView) =>
  steps.some(({ result }) => result.includes(`请用户点击网页上的「${name}」`))

/** What leads to the next page of the form. */
export function nextOn({ page, turn }: Pick<Work, 'page' | 'turn'>): Control | undefined {
  const next = findNext(page)
  return next && !isKept(next, turn) ? next : undefined
}

/** What sends the form, as far as its page and the guard tell. */
export const sendButtonOn = ({ page, turn, profile }: Work): Control | undefined =>
  findSendButton(page, profile) ?? page.controls.find((one) => isKept(one, turn))

/** Each page of some sites has a button of its own for it. */
const hasGoneOn = ({ steps }: TurnView) =>
  steps.some(({ result }) =>
    [...result.matchAll(/点击「(.+?)」/g)].some(([, name]) => advancesBy(plainName(name))),
  )

/** What the user now wants otherwise may stand on a page that lies behind the agent. */
export function goBack({ turn, page, form, wishes }: Work) {
  const isDecision = ({ value }: Wish) => /^不?(同意|接受)/.test(value)
  const isMissing = (wish: Wish) =>
    !form.isOnPage(wish.label) && !form.hasComeTrue(wish) && !isDecision(wish)
  const back = buttonOn(page, '上一步') ?? buttonOn(page, '返回修改')
  if (!back || hasGoneOn(turn) || !wishes.some(isMissing)) return undefined
  return call('act', { actions: [{ type: 'click', ref: back.ref }] })
}

const MOST_IN_VAIN = 3

/** Messages that a press brings up may look like fields, too. */
const MOST_MESSAGES = 3

/** Whether a press has led to another part of the form, as one that is filled in already lets pass at once. */
function bringsOthers(result: string): boolean {
  const names = [...result.matchAll(/^\[\d+\] \w+ "([^"]+)"/gm)].map(([, name]) => name)
  return result.includes('\n网址：') || new Set(names).size > MOST_MESSAGES
}

const noticeIn = (result: string) => /网页提示：(.+)/.exec(result)?.[1]

/** The button was pressed last, and the same fields are there, or the page has spoken up. */
export function isStuckAt({ name }: Control, { turn: { steps }, page }: Work): boolean {
  const acts = steps.filter((step) => step.name === 'act').map(({ result }) => result)
  const wasTaken = (result: string) => result.includes(`点击「${name}」`)
  const last = acts.at(-1) ?? ''
  // Some pages come back drawn anew, so that there is something to fill in again.
  const [notice, earlier] = acts.filter(wasTaken).map(noticeIn).toReversed()
  if (notice && notice === earlier) return true
  if (!wasTaken(last)) return false
  // Pages that were seen long ago are no longer told.
  const isIdle = (result: string) => wasTaken(result) && !bringsOthers(result)
  const isVain = acts.length >= MOST_IN_VAIN && acts.slice(-MOST_IN_VAIN).every(isIdle)
  const before = steps
    .slice(
      0,
      steps.findLastIndex((step) => step.name === 'act'),
    )
    .map(({ result }) => readForm(result))
    .findLast(Boolean)
  return isVain || last.includes('网页提示：') || (before !== undefined && isSamePart(before, page))
}

/** Some sites open a form where it was left: a card tells all of it only if its first pages were seen, too. */
export function toStart(work: Work) {
  const { turn, page, approved } = work
  const isNew = approved?.isLost || turn.userText.includes('请打开网页并填写申请表')
  const back = buttonOn(page, '上一步')
  if (!isNew || !back || hasGoneOn(turn) || isStuckAt(back, work)) return undefined
  return call('act', { actions: [{ type: 'click', ref: back.ref }] })
}

/** A to-do has no marks. */
export const TICK_FIRST = '勾选承诺再点击下一步'

/** What has been asked once already, and answered in vain. */
export const TO_CORRECT = '改正网页没有接受的内容'

/** The site has let its user go no further, and nothing has been put right since. */
function answerToPress(work: Work) {
  const { steps } = work.turn
  const isFilled = steps.some(({ input }) => /"type":"(fill|upload)"/.test(JSON.stringify(input)))
  if (isFilled || saidToUser(work.turn).length === 0) return undefined
  return (
    askForRefused(work) ?? call('request_user_action', { kind: 'missing_info', action: TO_CORRECT })
  )
}

export function nextPage(work: Work) {
  const { page, inCloud } = work
  const next = nextOn(work)
  if (!next) return undefined
  const promise = page.controls.find(isAgreement)
  if (promise) {
    const { ref } = promise
    // The user agrees to them by approving of the form; beside their own page they tick them.
    return !inCloud && call('request_user_action', { kind: 'press', action: TICK_FIRST, ref })
  }
  const refused = answerToPress(work)
  if (refused) return refused
  if (!isStuckAt(next, work)) {
    return call('act', { actions: [{ type: 'click', ref: next.ref }] }, remarkOnPresets(work))
  }
  return (
    askForRefused(work) ?? call('request_user_action', { kind: 'missing_info', action: TO_CORRECT })
  )
}

const TELLS_OF_JOB =
  /(岗位|工作|职位)(职责|描述|介绍|内容|要求)|(任职|应聘|报名|招聘|基本)(要求|资格|条件)/

const ENTRY =
  /^(?:(我要|立即|马上|在线|点击)(申请|报名|投递|应聘)|(申请|报名|投递|应聘)(这个|该|此|本)?(职位|岗位))$/

const openingOf = ({ system }: TurnView) => /^岗位页面：(\S+)$/m.exec(system)?.[1]

/** Asks for nothing yet, and nothing has been filled in: what is called 投递 there leads to the form. */
export function findEntry({ turn, page }: Work): Control | undefined {
  const hasFilled = turn.steps.some(({ input }) =>
    /"type":"(?!click|wait)/.test(JSON.stringify(input)),
  )
  // Behind a form that was filled in before, it may be the last button; not where the task began.
  const isKnown = isFilledBefore(turn) && page.url !== openingOf(turn)
  if (hasFilled || isKnown || page.controls.some(isField)) return undefined
  const isBare = (name: string) => /^(申请|报名|投递)$/.test(name) && TELLS_OF_JOB.test(page.text)
  return page.controls.find(({ name }) => ENTRY.test(name.trim()) || isBare(name.trim()))
}

const wayIn = (work: Work): Control | undefined =>
  work.page.controls.find(({ role, name }) => role === 'link' && /申请/.test(name)) ??
  findEntry(work)

/** An opening's own page has no form yet, only the way to it. */
export function openForm(work: Work) {
  const { turn, page } = work
  if (page.controls.some(({ role }) => role === 'textbox')) return undefined
  const way = wayIn(work)
  const openings = way ? openingsAt(page, way) : []
  const link = openings.length > 0 ? wantedOf(openings, work)?.entry : way
  if (!link && openings.length > 0) return askWhich(openings, work)
  // A press may have come to nothing while the page was still on its way.
  const isOpen = link && timesTried(turn.steps, link) < MOST_TRIES
  return isOpen && call('act', { actions: [{ type: 'click', ref: link.ref }] })
}

function askWhich(openings: Opening[], { has }: Work) {
  if (has('ask_user_question')) return undefined
  const question = {
    id: WANTED_OPENING,
    question: `「${WANTED_OPENING}」应该怎么填？`,
    detail: '这个公告里有几个岗位，要分别报名。',
    options: openings.map(({ name }) => ({ label: name })),
  }
  return call('ask_user_question', { questions: [question] })
}

/** A form's own buttons are its user's in the client; in the cloud only one that may be all there is to apply. */
export function leavePress(work: Work) {
  const { turn, inCloud } = work
  const last = turn.steps.findLast(({ name }) => name !== 'observe')
  const [, caption = ''] = /请用户点击网页上的「(.+?)」/.exec(last?.result ?? '') ?? []
  const action = `点击${lettersOf(caption)}`.slice(0, 20)
  const isLeft = last?.name === 'act' && caption !== '' && (!inCloud || findEntry(work))
  return isLeft && call('request_user_action', { kind: 'press', action })
}

/** A page that was opened anew may have lost which opening it was for. */
export function backToOpening({ turn, page, has }: Work) {
  const url = openingOf(turn)
  const isElsewhere = url !== undefined && url !== page.url && !page.controls.some(isField)
  return isElsewhere && !has('tabs') && call('tabs', { operation: 'new', url })
}

const MOST_LATE = 3

/** What a press has led to may have its form in a frame that is still on its way. */
export function awaitForm(work: Work) {
  const acts = work.turn.steps.filter(({ name }) => name === 'act')
  const waits = acts.filter(({ input }) => JSON.stringify(input).includes('"type":"wait"'))
  const mayCome =
    (acts.length > 0 || hasLinksOnly(work.page)) && !wayIn(work) && waits.length < MOST_LATE
  return mayCome && call('act', { actions: [{ type: 'wait', ms: 2000 }] })
}
