import { asksAgain } from '@/platform/agent-pages'
import {
  advancesBy,
  leadsOnBy,
  plainName,
  saysBeginning,
  saysSend,
} from '@/platform/page-controls/button-words.js'
import { pressOfUser, SENDING_IS_USERS } from '@/platform/page-controls/users-part.js'
import type { Step, TurnView } from '@/platform/server/model/chat-request'
import { isSaved } from '@/platform/server/model/page/complaints'
import {
  answerIn,
  type Control,
  type FormPage,
  isField,
  readForm,
} from '@/platform/server/model/page/form-page'
import { showsAnswers, successOn } from '@/platform/server/model/page/last-step'
import { pageTexts, sentTexts, stepHead } from '@/web/model/agents/model-texts'
import { WANTED_OPENING } from './openings'
import { isAgreement, isCode, isLocked, type Work } from './work'

/** Gives something up, or belongs to a part of a form or to its visitor's account. */
const ASIDE =
  /返回|首页|打印|下载|取消|重[置填写]|清空|删除|保存草稿|暂存|上一|不同意|再[想看]|稍后|暂不|验证码|图标|退出|登录|注册|记录|我的|print|cancel|back|reset/i

const isPressed = ({ role }: Control) => role === 'button' || role === 'clickable'
const leads = (name: string) => !ASIDE.test(plainName(name))
/** Might lead somebody on who wants to apply. */
export const isWay = (one: Control): boolean =>
  (isPressed(one) || one.role === 'link') && one.name !== '' && leads(one.name)

const sends = ({ name }: Control) => saysSend(plainName(name))
/** A button without a word, below the fields of a form that has no other. */
const isPicture = (one: Control) => isPressed(one) && one.name.startsWith('图标')

const fieldsOn = ({ controls }: FormPage) =>
  controls.filter((one) => !one.choices && (isField(one) || one.role === 'file'))

/** What stands behind the last field. */
const endOf = (page: FormPage) => {
  const fields = fieldsOn(page).map((one) => page.controls.indexOf(one))
  return page.controls.slice(Math.max(-1, ...fields) + 1)
}

/** Of a page that was seen earlier an agent keeps only how it begins. */
const CUT = '（较早的结果已省略'

/** The same part of a form, whatever is written there by now. */
function isSamePart(one: FormPage, other: FormPage): boolean {
  const [first, second] = [one, other].map(({ url, controls }) => [
    url,
    // A clock goes on.
    ...controls
      .filter(({ choices }) => !choices)
      .map(({ role, name }) => `${role} ${name.replace(/\d+(?=\s*(s|秒))/, '')}`),
  ])
  const isCut = one.text.includes(CUT) || other.text.includes(CUT)
  const length = isCut ? Math.min(first!.length, second!.length) : first!.length
  return (
    (isCut || first!.length === second!.length) &&
    first!.slice(0, length).every((line, at) => line === second![at])
  )
}

interface Press {
  name: string
  page: FormPage
  result: string
  /** With its user's approval. */
  isApproved: boolean
  outcome: 'held' | 'refused' | 'nothing' | 'back' | 'on'
}

const PRESSED = new RegExp(`^\\d+\\. ${stepHead('click', '(.+)')}`, 'gm')

export const LEFT = new RegExp(pressOfUser('(.+?)'))

const isSent = (result: string) => Object.values(sentTexts).some((text) => result.startsWith(text))

const CHANGES = new RegExp(`${pageTexts.changes}\\n([^]*)`)

/** What a press has brought to its page, where nothing but a notice has gone and nothing is to be filled in. */
function openedBy({ page, result }: Pick<Press, 'page' | 'result'>) {
  const [, says = ''] = CHANGES.exec(result) ?? []
  const [, gone = ''] = says.split(pageTexts.gone)
  const changed = readForm(`${pageTexts.url}\n${says}`)?.controls ?? []
  const news = changed.filter(({ ref }) => !page.controls.some((one) => one.ref === ref))
  const isOver = gone.split('、[').length < 2 && !news.some(isField)
  // What can't be pressed, such as a clock, was rather there before.
  const offered = news.filter((one) => !isLocked(one, { text: says }))
  return { says, news, controls: isOver ? offered : [] }
}

/** What has been pressed in this turn, and where that has led. */
function pressesIn(steps: readonly Step[], isMeant = leads): Press[] {
  const presses: Press[] = []
  const seen: FormPage[] = []
  let page: FormPage | undefined
  let open: (Omit<Press, 'outcome'> & { isHeld: boolean }) | undefined
  for (const { name: tool, input, result } of steps) {
    const [, caption] = [...result.matchAll(PRESSED)].at(-1) ?? []
    const actions = (input['actions'] ?? []) as { ref?: string }[]
    const ref = isSent(result) ? input['ref'] : caption && actions.at(-1)?.ref
    // A button may be called otherwise as soon as it is pressed.
    const [, left = ''] = LEFT.exec(result) ?? []
    const known = (left.trim() || caption) ?? page?.controls.find((one) => one.ref === ref)?.name
    // Of a long page only its beginning may be left.
    const name = known ?? (isSent(result) ? (answerIn(result).answer?.button ?? '') : undefined)
    if (page && name !== undefined && isMeant(name)) {
      const isApproved = tool === 'submit_application'
      open = { name, page, result, isApproved, isHeld: result.includes(SENDING_IS_USERS) }
    }
    const now = readForm(result)
    if (!now) continue
    if (open) {
      const { isHeld, ...press } = open
      const stayed = (now.answer?.says ?? []).length > 0 && !isSaved(now) ? 'refused' : 'nothing'
      const led = seen.some((one) => isSamePart(one, now)) ? 'back' : 'on'
      // Of a page that was cut nothing tells that a window has come over it.
      const isSame =
        (isSamePart(press.page, now) && openedBy(press).controls.every((one) => !isPressed(one))) ||
        (isSaved(now) && now.answer?.button === press.name)
      presses.push({ ...press, outcome: isHeld ? 'held' : isSame ? stayed : led })
    }
    open = undefined
    page = now
    seen.push(now)
  }
  return presses
}

interface Over {
  says: string
  offers: Control[]
  /** It has nothing else to press: the form waits for one of them. */
  answers: Control[]
}

/** What the last press has opened over its page, and asks for nothing but another press. */
function windowOver(page: FormPage, presses: Press[]): Over {
  const last = presses.findLast(({ outcome }) => outcome !== 'held')
  const { says, news, controls } = last ? openedBy(last) : { says: '', news: [], controls: [] }
  const isNew = (one: Control) =>
    controls.some(({ ref, name }) => ref === one.ref && name === one.name)
  const isOffer = (one: Control) => (isPressed(one) || one.role === 'link') && isNew(one)
  const isAnswer = ({ role }: Control) => /^(radio|checkbox|choice|boxes)$/.test(role)
  return {
    says,
    offers: page.controls.filter(isOffer),
    answers: news.every(isAnswer) ? news : [],
  }
}

/**
 * A site that wants to know something in a window of its own has nothing against the form, and neither has one
 * that misses what was held back.
 */
export function withoutQuestion({ answer, ...page }: FormPage, steps: readonly Step[]): FormPage {
  const presses = pressesIn(steps)
  const isAsked = presses.at(-1)?.outcome === 'held' || windowOver(page, presses).offers.length > 1
  return answer && !isAsked ? { ...page, answer } : page
}

/** What may be the main button of a page: behind its fields, or anywhere where it says so. */
function candidatesOn(page: FormPage): Control[] {
  const answers = page.controls.flatMap(({ choices = [] }) => choices.map(({ ref }) => ref))
  const isMain = (one: Control) => isPressed(one) && isWay(one) && !answers.includes(one.ref)
  const behind = endOf(page).filter(isMain)
  const advances = ({ name }: Control) => advancesBy(plainName(name))
  const says = (one: Control) => isMain(one) && (advances(one) || sends(one))
  // A form whose parts are kept one by one is sent from above them.
  const keeps = (one: Control) => leadsOnBy(plainName(one.name)) && !says(one)
  const begins = (one: Control) => isMain(one) && saysBeginning(plainName(one.name))
  const isKept = behind.length > 0 && behind.every(keeps)
  const ways = [
    isKept ? page.controls.filter(begins) : [],
    behind,
    page.controls.filter(says),
    // Old pages lead on by a link from what is kept already, or send by one.
    page.controls.filter((one) => isWay(one) && advances(one)),
    endOf(page).filter((one) => isWay(one) && sends(one)),
    endOf(page).filter(isPicture),
  ]
  return ways.find(({ length }) => length > 0) ?? []
}

type Where = Pick<Work, 'turn' | 'page' | 'whole' | 'approved' | 'profile'>

/** What goes on from a page, and whether it is the last step. */
export function wayOn({ turn, page, whole, approved, profile }: Where) {
  const all = pressesIn(turn.steps)
  const presses = all.filter((one) => isSamePart(one.page, whole))
  const outcomeOf = ({ name }: Control) => presses.findLast((one) => one.name === name)?.outcome
  const isOpen = (one: Control) => !['nothing', 'back'].includes(outcomeOf(one) ?? '')
  const { says, offers } = windowOver(page, all)
  const ways = offers.filter((one) => isWay(one) && isOpen(one))
  // A link beside a button is the other way: 我去补一个.
  const over = ways.some(isPressed) ? ways.filter(isPressed) : ways
  const offered = over.length > 0 ? over : candidatesOn(page)
  // The site may have lost what was filled in there since.
  const isHeld = ({ name }: Control) =>
    all.some((one) => one.outcome === 'held' && one.name === name && one.page.url === page.url)
  const held = offered.find(isHeld)
  const isOver = over.length > 0
  if (held) return { button: held, isLast: true, isOver, isVain: false }
  const open = offered.filter(isOpen)
  const button =
    open.findLast(({ name }) => advancesBy(plainName(name))) ?? open.find(sends) ?? open.at(-1)
  // Where nothing leads on, it may wait for more than a press.
  if (!button) return offered[0] && { button: offered.at(-1)!, isLast: true, isOver, isVain: true }
  // A code is asked for right before the form is sent.
  const isProven = page.controls.some((one) => isCode(one) && one.value !== '')
  // What is to be promised there its user approves of first, and what is shown once more: a site that has
  // tried to send it may let nobody press again.
  const isShown = hasGoneOn(turn) && showsAnswers(page, profile)
  const isForCard = !approved && (isShown || page.controls.some(isAgreement))
  const isLast =
    sends(button) ||
    isPicture(button) ||
    (isOver && asksAgain(says)) ||
    ((isProven || isForCard) && !advancesBy(plainName(button.name)))
  return { button, isLast, isOver, isVain: false }
}

/**
 * The last press was held back, and its page waits on for an answer to it: nobody can press there any more, or
 * its user finds another name on the button that they are told of.
 */
export function isLeftWaiting({ turn, page }: Pick<Work, 'turn' | 'page'>) {
  const last = turn.steps.findLast(({ name }) => name !== 'observe')
  const [, name] = LEFT.exec(last?.result ?? '') ?? []
  const actions = (last?.input['actions'] ?? []) as { ref?: string }[]
  const now = page.controls.find(({ ref }) => ref === actions.at(-1)?.ref)
  return (
    name !== undefined && now !== undefined && (isLocked(now, page) || now.name !== name.trim())
  )
}

/** What has come of the last press that its user had approved. */
export const lastOutcome = ({ turn }: Pick<Work, 'turn'>): Press['outcome'] | undefined =>
  pressesIn(turn.steps).findLast((one) => one.isApproved)?.outcome

/** The form has gone on since its user approved of a part of it. */
export function hasGoneOnSince({ turn }: Pick<Work, 'turn'>): boolean {
  const presses = pressesIn(turn.steps)
  const at = presses.findLastIndex((one) => one.isApproved)
  return at >= 0 && presses.slice(at + 1).some(({ outcome }) => outcome === 'on')
}

/** From one part of the form to another. */
export const hasGoneOn = ({ steps }: Pick<TurnView, 'steps'>): boolean =>
  pressesIn(steps).some(({ page, outcome }) => outcome === 'on' && fieldsOn(page).length > 0)

/** Whoever has come to the same page again needn't leave it that way once more. */
export const wasLeftBy = ({ name }: Control, { turn, whole }: Pick<Work, 'turn' | 'whole'>) =>
  pressesIn(turn.steps, (one) => one === name).some(({ page }) => isSamePart(page, whole))

/** Where a form has led to nothing but words to press, or to a window of them, they answer its next question. */
export function withWordsAsked(page: FormPage, turn: TurnView, profile: object): FormPage {
  const isAnswered = (text: string) =>
    text.includes('」应该怎么填？') && !text.includes(WANTED_OPENING)
  const hasBegun = hasGoneOn(turn) || turn.said.some(isAnswered)
  const presses = pressesIn(turn.steps)
  const { says, offers, answers } = windowOver(page, presses)
  const isAwaited = ({ choices = [] }: Control) =>
    choices.some(({ ref }) => answers.some((one) => one.ref === ref))
  const controls = page.controls.map((one) => (isAwaited(one) ? { ...one, required: true } : one))
  const isOver = ({ choices = [] }: Control) =>
    !asksAgain(says) && choices.every(({ ref }) => offers.some((one) => one.ref === ref))
  const rows = page.rows.filter((one) => fieldsOn(page).length === 0 || isOver(one))
  const isOpen = !showsAnswers(page, profile) && !successOn(page)
  if (!hasBegun || rows.length === 0 || !isOpen) return { ...page, controls }
  const asked = rows.map((one) => ({ ...one, role: 'choice', required: true }))
  const others = page.rows.filter((one) => !rows.includes(one))
  return { ...page, controls: [...controls, ...asked], rows: others }
}
