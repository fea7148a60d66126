import {
  advancesBy,
  plainName,
  saysAdding,
  saysEnd,
} from '@/platform/page-controls/button-words.js'
import type { Step, TurnView } from '@/platform/server/model/chat-request'
import { passedBy, saidToUser } from '@/platform/server/model/page/complaints'
import { answerIn, type Control, isField, readForm } from '@/platform/server/model/page/form-page'
import {
  saysTaken,
  saysThanks,
  showsAnswers,
  speaksAgainst,
  successOn,
} from '@/platform/server/model/page/last-step'
import {
  IN_DOUBT,
  pageTexts,
  saidForUser,
  sentTexts,
  taskTexts,
} from '@/web/model/agents/model-texts'
import { todoActions } from '@/web/model/applications/attention'
import { NOT_TAKEN } from './todos'
import { hasGoneOnSince, isWay, lastOutcome, wayOn } from './ways-on'
import { isEmpty, withoutMarks, type Work } from './work'

export const REFUSED = '自行处理网页上的提示'

export const LEFT_TO_USER = new RegExp(`${taskTexts.todo}(${todoActions.send}|${REFUSED})`)

const ANSWERED = new RegExp(`^${pageTexts.toUser}(「.+」)$`, 'm')

/** As a button says it, and whoever writes it. */
const DONE = '已完成'

export const hasSent = ({ userText }: TurnView) =>
  [saidForUser.sent, DONE].some((text) => userText.startsWith(text))

/** Some press before they have approved of anything. */
export const hasSentEarly = (turn: TurnView) =>
  turn.system.includes(taskTexts.todo + todoActions.approve) && hasSent(turn)

const isLeftToUser = (turn: TurnView) => hasSentEarly(turn) || LEFT_TO_USER.test(turn.system)

/** What a site has said to its user's own press on the last button, which it didn't take for an application. */
export function textsToUser(turn: TurnView): string[] {
  const { steps } = turn
  if (!isLeftToUser(turn)) return []
  const seen = steps.flatMap(
    ({ result }) => ANSWERED.exec(result)?.[1]?.match(/(?<=「)[^」]+/g) ?? [],
  )
  // What has passed over the page may stand there still, or be a button that was drawn anew.
  const isThere = (text: string) =>
    seen.some((one) => text.includes(one)) ||
    steps.some(({ result }) => result.includes(JSON.stringify(text)))
  const passed = saidToUser(turn).filter((text) => !isThere(text))
  return [...passed, ...new Set(seen)]
}

export const answeredToUser = (turn: TurnView): string | undefined =>
  textsToUser(turn)
    .map((text) => `「${text}」`)
    .join('') || undefined

export const MOST_HEADLINES = 3

/** What can be pressed and is a whole sentence says something, too. */
const LINE = /^- (?:\[\w+\] )?(.{2,200})$|^\[\w+\] clickable "([^"]*[，。！][^"]*)"/gm

export const linesIn = (text: string) =>
  [...text.matchAll(LINE)].map(([, line, sentence = '']) => line ?? sentence)

const OWN_LIST = /(投递|申请|应聘|报名)记录|我的(投递|申请|应聘|报名)/
/** A list of one's applications tells it beside the job. */
const ROW = 5

export function takenOn({ text }: Work['page'], job: string): string | undefined {
  const lines = linesIn(text)
  const head = lines.slice(0, MOST_HEADLINES)
  const at = lines.findIndex((line) => job !== '' && line.includes(job))
  const row = at < 0 ? [] : lines.slice(at, at + ROW)
  const isOwnList = at >= 0 && head.some((line) => OWN_LIST.test(line))
  if (head.some(speaksAgainst)) return undefined
  return head.find(saysThanks) ?? row.find(saysTaken) ?? (isOwnList ? lines[at] : undefined)
}

export const isUnclear = ({ told }: TurnView) => told.includes(IN_DOUBT)

const WORKS = /^正在|中[.…。]*$|^请稍[候等]|保存|草稿|(load|send|sav)ing/i

/** Not only that the page is at work, or keeps what stands there. */
const isTelling = (text: string) => speaksAgainst(text) || !WORKS.test(text)

/** What a site has said to a press: for a moment, beside its form, or on the page that has come in its place. */
export function saidTo(press: Step, { steps }: TurnView): string[] {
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
export function answerAfter(work: Work): string[] {
  const { turn } = work
  const press = turn.steps.findLast(({ name }) => name === 'submit_application')
  if (!press?.result.startsWith(sentTexts.yes) || hasLedOn(work)) return []
  // Whoever has opened the site anew since has looked for the rest of the form.
  const isLeft = turn.steps.slice(turn.steps.indexOf(press)).some(({ name }) => name === 'tabs')
  return saidTo(press, turn).filter((text) => !isLeft || saysThanks(text))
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
  const isAsking = (one: Control) => isField(one) || one.role === 'file'
  const isSamePage = page.answer !== undefined && page.controls.some(isAsking)
  return isSamePage || page.controls.some(isSent) || (isLastLook && wayOn(work) !== undefined)
}

/** What was sent may be shown once more: only who says more of a field has something against it. */
function isOfField(text: string, { approved }: Work): boolean {
  const { label, value } = approved?.fieldIn(text) ?? { label: text, value: '' }
  return withoutMarks(label) !== withoutMarks(text) && !(value && text.includes(value))
}

export const isAgainst = (said: string[], work: Work): boolean =>
  said.some((text) => speaksAgainst(text) || (!saysTaken(text) && isOfField(text, work)))

/** No site thanks for a single field, and beside a form that stands there still only its own words tell thanks. */
export const isRefusal = (said: string[], work: Work): boolean =>
  isAgainst(said, work) || (said.length > 0 && isFormThere(work) && !said.some(saysThanks))

const FEWEST_PLACES = 3

/** The site has gone back to a page for all its visitors, which leads to much that is new here: it answers nothing. */
export function isForEverybody({ turn: { steps } }: Work): boolean {
  const at = steps.findLastIndex(({ name }) => name === 'submit_application')
  const namesIn = ({ result }: Step) =>
    (readForm(result)?.controls ?? []).filter(isWay).map(({ name }) => name)
  const before = steps.slice(0, at).flatMap(namesIn)
  const news = at < 0 ? [] : namesIn(steps[at]!).filter((name) => !before.includes(name))
  // A list of one's applications says the same of each.
  return new Set(news).size >= FEWEST_PLACES
}

/** Some sites say it on the very button that has sent the form: 已申请. */
export function thanksOnButton({ turn, page }: Work): string | undefined {
  const press = turn.steps.findLast(({ name }) => name === 'submit_application')
  const name = page.controls.find(({ ref }) => ref === press?.input['ref'])?.name ?? ''
  return press?.result.startsWith(sentTexts.yes) && saysThanks(name) ? name : undefined
}

/** Once the last press was left to them. */
export function thanksToUser(turn: TurnView): string | undefined {
  const said = isLeftToUser(turn) ? [...passedBy(turn), ...textsToUser(turn)] : []
  return said.some(speaksAgainst) ? undefined : said.filter(isTelling).find(saysThanks)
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
export function hasLedOn(work: Work): boolean {
  const { page, profile, approved } = work
  if (hasGoneOnSince(work)) return true
  if (lastOutcome(work) !== 'on' || isFormThere(work)) return false
  // Some sites go back to where it all began, and a site may show the answers beside its thanks, too.
  const isNew = (one: Control) => isField(one) && approved?.valueOf(one.name) === undefined
  const name = plainName(wayOn(work)?.button.name)
  // Whatever its button is called, a site that only shows the answers has said nothing yet.
  const isSilent = name !== '' && !linesIn(page.text).some(saysThanks)
  const isLastLook = showsAnswers(page, profile) && (saysEnd(name) || isSilent)
  const offersMore = page.controls.some((one) => saysAdding(plainName(one.name)))
  const isPart = (advancesBy(name) || offersMore) && !successOn(page)
  return page.controls.some(isNew) || isLastLook || isPart
}
