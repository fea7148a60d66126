import {
  advancesBy,
  leadsOnBy,
  plainName,
  saysAdding,
  saysBeginning,
  saysEnd,
} from '@/platform/page-controls/button-words.js'
import { call, type TurnView } from '@/platform/server/model/chat-request'
import { lettersOf } from '@/platform/server/model/page/choosing'
import { isSaved, saidToUser, saysSaved } from '@/platform/server/model/page/complaints'
import {
  type Control,
  hasLinksOnly,
  isField,
  readForm,
} from '@/platform/server/model/page/form-page'
import { requestsIn, type Wish } from '@/platform/server/model/user/wishes'
import { saidForUser, stepHead } from '@/web/model/agents/model-texts'
import { remarkOnPresets } from './narrowed'
import {
  isBeforeForm,
  type Opening,
  openingOf,
  openingsAt,
  WANTED_OPENING,
  wantedOf,
} from './openings'
import { askForRefused } from './questions'
import { linesIn } from './site-answer'
import { OPEN_JOB, TICK_FIRST, TO_CORRECT } from './todos'
import { hasGoneOn, isLeftWaiting, isWay, LEFT, wasLeftBy, wayOn } from './ways-on'
import {
  MOST_TRIES,
  type Work,
  buttonOn,
  isAgreement,
  isFilledBefore,
  isLocked,
  isPledge,
  timesTried,
} from './work'

/** What leads to the next page of the form: tried, unless it says what it is for. */
export function nextOn(work: Work): Control | undefined {
  const isAsked = !isBeforeForm(work) || work.page.controls.some(isPledge)
  const way = isAsked ? wayOn(work) : undefined
  return way?.isLast ? undefined : way?.button
}

/** What sends the form, as far as its page and the guard tell. */
export function sendButtonOn(work: Work): Control | undefined {
  const way = wayOn(work)
  return way?.isLast ? way.button : undefined
}

/** What the user now wants otherwise may stand on a page that lies behind the agent. */
export function goBack(work: Work) {
  const { turn, page, form, wishes } = work
  const isDecision = ({ value }: Wish) => /^不?(同意|接受)/.test(value)
  const isMissing = (wish: Wish) =>
    !form.isOnPage(wish) && !form.hasComeTrue(wish) && !isDecision(wish)
  const back = buttonOn(page, '上一步') ?? buttonOn(page, '返回修改')
  if (!back || hasGoneOn(turn) || wasLeftBy(back, work)) return undefined
  // "擅长学科选物理" is only understood where such a field has been seen.
  const isUnheard = () =>
    isFilledBefore(turn) && requestsIn(turn.userText, form.fields, turn.said.at(-2)).length > 0
  if (!wishes.some(isMissing) && !isUnheard()) return undefined
  return call('act', { actions: [{ type: 'click', ref: back.ref }] })
}

/** It was pressed last, and has led no further. */
export const isStuckAt = ({ name }: Control, { page }: Work): boolean =>
  page.answer?.button === name

/** Some sites open a form where it was left: a card tells all of it only if its first pages were seen, too. */
export function toStart(work: Work) {
  const { turn, page, approved } = work
  const isNew = approved?.isLost || turn.userText.includes(saidForUser.begin)
  const hasBegun = turn.steps.some(({ result }) => {
    const seen = readForm(result)
    return seen?.controls.some(isField) && !buttonOn(seen, '上一步')
  })
  const back = buttonOn(page, '上一步')
  if (!isNew || !back || hasBegun || hasGoneOn(turn) || isStuckAt(back, work)) return undefined
  return call('act', { actions: [{ type: 'click', ref: back.ref }] })
}

/** The site has let its user go no further, and nothing has been put right since. */
export function answerToUser(work: Work) {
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
  const way = next ? undefined : wayOn(work)
  // It would lead on if the site had nothing against the page.
  const isShut = way?.isVain && leadsOnBy(plainName(way.button.name)) && isStuckAt(way.button, work)
  if (isShut && !isSaved(page))
    return call('request_user_action', { kind: 'missing_info', action: TO_CORRECT })
  if (!next) return undefined
  const promise = page.controls.find(isAgreement)
  if (promise) {
    const { ref } = promise
    // The user agrees to them by approving of the form; beside their own page they tick them.
    return !inCloud && call('request_user_action', { kind: 'press', action: TICK_FIRST, ref })
  }
  if (!isStuckAt(next, work)) {
    return call('act', { actions: [{ type: 'click', ref: next.ref }] }, remarkOnPresets(work))
  }
  return (
    askForRefused(work) ?? call('request_user_action', { kind: 'missing_info', action: TO_CORRECT })
  )
}

function findEntry(work: Work): Control | undefined {
  const isEntry = (one: Control) => isWay(one) && saysBeginning(plainName(one.name))
  return isBeforeForm(work) ? work.page.controls.find(isEntry) : undefined
}

/** An opening's own page has no form yet, only the way to it. */
export function openForm(work: Work) {
  const { turn, page } = work
  const way = findEntry(work)
  if (!way || page.controls.some(isAgreement)) return undefined
  const openings = openingsAt(page, way)
  const link = openings.length > 0 ? wantedOf(openings, work)?.entry : way
  if (!link) return askWhich(openings, work)
  // A press may have come to nothing while the page was still on its way.
  const isOpen = timesTried(turn.steps, link) < MOST_TRIES
  return isOpen && call('act', { actions: [{ type: 'click', ref: link.ref }] })
}

const TEXT_FIELD = /^\[\S+\] (?:text|search)box /
const SEARCHES = /搜索|检索|关键[字词]|search|keyword/i
const FEWEST_JOBS = 3

/** A list of jobs asks only what to look for. */
export function leaveList({ turn, page: { url, text, controls } }: Work) {
  const asked = text.split('\n').filter((line) => TEXT_FIELD.test(line))
  const isSearch = asked.length > 0 && asked.every((line) => SEARCHES.test(line))
  const links = controls.filter(({ role }) => role === 'link')
  const leadsOn = controls.some((one) => isWay(one) && saysBeginning(plainName(one.name)))
  const isList = isSearch && links.length >= FEWEST_JOBS && !leadsOn && url === openingOf(turn)
  return isList && call('request_user_action', { kind: 'press', action: OPEN_JOB })
}

const WITHIN = /^- 内嵌的另一个网站：(https?:\S+)$/gm

/** A form that another site shows within the page is to be read by itself. */
export function openWithin(work: Work) {
  const { turn, page } = work
  const isOpened = (url: string) => turn.steps.some(({ input }) => input['url'] === url)
  const urls = [...page.text.matchAll(WITHIN)].map(([, url = '']) => url)
  const url = isBeforeForm(work) && urls.find((one) => !isOpened(one))
  return url && call('tabs', { operation: 'new', url })
}

const isPressed = ({ steps }: TurnView, { name }: Control) =>
  steps.some(({ result }) => result.includes(stepHead('click', name)))

/** Whatever an opening offers may lead to its form where nothing there says so: 我想来试试. */
export function tryWays(work: Work) {
  const { turn, page, inCloud } = work
  if (!isBeforeForm(work)) return undefined
  const promise = page.controls.find(isAgreement)
  if (promise) {
    const { ref } = promise
    return !inCloud && call('request_user_action', { kind: 'press', action: TICK_FIRST, ref })
  }
  if (page.url !== openingOf(turn)) return undefined
  const way = page.controls.find((one) => isWay(one) && !isPressed(turn, one))
  return way && call('act', { actions: [{ type: 'click', ref: way.ref }] })
}

/** In the midst of a form a page may offer nothing but the way to its next fields: ＋ 添一段. */
export function openFields({ turn, page }: Work) {
  const seen = turn.steps.flatMap(({ result }) => readForm(result) ?? [])
  const isNew = ({ name }: Control) =>
    seen.every((one) => one.url === page.url || one.controls.every((other) => other.name !== name))
  const way = page.controls.find(
    (one) => isWay(one) && saysAdding(plainName(one.name)) && isNew(one),
  )
  const isWithin = page.url !== openingOf(turn)
  const isOpen = isWithin && way && timesTried(turn.steps, way) < MOST_TRIES
  return isOpen && call('act', { actions: [{ type: 'click', ref: way.ref }] })
}

/** Some sites keep a form in parts that stand beside each other, and take an application once all are there. */
export function nextPart(work: Work) {
  const { turn, page } = work
  const url = openingOf(turn)
  const way = wayOn(work)
  if (!way) return undefined
  const isPressedOn = way.isVain || isStuckAt(way.button, work)
  // In the client its user has kept it, as they were asked to.
  const name = plainName(way.button.name)
  const isFilled = turn.steps.some(({ input }) => /"type":"fill"/.test(JSON.stringify(input)))
  const isUsers =
    !isFilled && leadsOnBy(name) && !advancesBy(name) && linesIn(page.text).some(saysSaved)
  if (!(isPressedOn && isSaved(page)) && !isUsers) return undefined
  const others = turn.steps.flatMap(({ result }) => readForm(result) ?? [])
  const isOfForm = (link: Control) =>
    others.every(
      ({ controls }) => controls.some(isField) || !controls.some((one) => one.name === link.name),
    )
  const isOpen = (one: Control) =>
    one.role === 'link' &&
    isWay(one) &&
    !saysEnd(plainName(one.name)) &&
    isOfForm(one) &&
    !isPressed(turn, one)
  // The site's own menu stands before them.
  const part = page.controls.findLast(isOpen)
  if (part) return call('act', { actions: [{ type: 'click', ref: part.ref }] })
  return url && waysTried(work) < MOST_WAYS && call('tabs', { operation: 'new', url })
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

/**
 * In the client a form's own buttons are its user's, but for the last, which comes with a card; in the cloud
 * only one that may be all there is to apply.
 */
export function leavePress(work: Work) {
  const { turn, inCloud } = work
  const last = turn.steps.findLast(({ name }) => name !== 'observe')
  const [, caption = ''] = LEFT.exec(last?.result ?? '') ?? []
  const action = `点击${lettersOf(caption)}`.slice(0, 20)
  const isOnward = isBeforeForm(work) || leadsOnBy(plainName(caption))
  const isLeft = last?.name === 'act' && caption !== '' && (inCloud ? findEntry(work) : isOnward)
  return isLeft && call('request_user_action', { kind: 'press', action })
}

const MOST_WAYS = 3
const waysTried = ({ turn }: Work) => turn.steps.filter(({ name }) => name === 'tabs').length

/** Nobody can press there any more, but in a page that is opened anew. */
export function openAnew(work: Work) {
  const url = openingOf(work.turn)
  const isOpen = waysTried(work) < MOST_WAYS
  return isOpen && url && isLeftWaiting(work) && call('tabs', { operation: 'new', url })
}

/** A page that was opened anew may have lost which opening it was for, and not every way leads to a form. */
export function backToOpening(work: Work) {
  const { turn, page } = work
  const url = openingOf(turn)
  const isElsewhere = url !== undefined && url !== page.url && !page.controls.some(isField)
  return isElsewhere && waysTried(work) < MOST_WAYS && call('tabs', { operation: 'new', url })
}

const MOST_LATE = 3
const LONGEST_READING = 10

/**
 * What a press has led to may have its form in a frame that is still on its way, or let nobody go on before
 * there was time to read.
 */
export function awaitForm(work: Work) {
  const acts = work.turn.steps.filter(({ name }) => name === 'act')
  const waits = acts.filter(({ input }) => JSON.stringify(input).includes('"type":"wait"'))
  const { page } = work
  // Some wait for a promise instead.
  const isToRead =
    page.controls.some((one) => isWay(one) && isLocked(one, page)) &&
    !page.controls.some(isAgreement)
  const most = MOST_LATE + (isToRead ? LONGEST_READING : 0)
  const isLate = (acts.length > 0 || hasLinksOnly(page)) && !findEntry(work)
  const mayCome = (isToRead || isLate) && waits.length < most
  return mayCome && call('act', { actions: [{ type: 'wait', ms: 2000 }] })
}
