import { call, type Step, type TurnView } from '@/platform/server/model/chat-request'
import { stepTo } from '@/platform/server/model/page/choosing'
import { uncoveredAt } from '@/platform/server/model/page/consent'
import { type OpenEntry } from '@/platform/server/model/page/entry-dialog'
import { type Control, type FormPage, refsOf } from '@/platform/server/model/page/form-page'
import { type Told } from '@/platform/server/model/page/told-fields'
import { type ApprovedCard } from '@/platform/server/model/user/approved-card'
import { answerFor } from '@/platform/server/model/user/form-answers'
import { type Wish } from '@/platform/server/model/user/wishes'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { stepHead, stepTexts, taskTexts } from '@/web/model/agents/model-texts'
import { isPromise, sendsCode } from '@/web/model/applications/form-words'

export const MOST_TRIES = 2

/** What an application's agent is at: the page it saw last and what the user has told it. */
export interface Work {
  turn: TurnView
  page: FormPage
  /** With what lies under an open entry of a list. */
  whole: FormPage
  /** An entry of one of its lists that is open over it. */
  entry: OpenEntry | undefined
  /** What the form should say: the user's word, or the profile's. */
  answer: (control: Control) => string
  /** What the user has answered where a page refused what the profile says. */
  spareFor: (control: Control) => string
  /** The user's alone. */
  told: (control: Control) => string
  /** The agent has put there what the profile said then. */
  isOutdated: (control: Control) => boolean
  /** Its user wants nothing to stand there. */
  isToBeEmpty: (control: Control) => boolean
  form: Told
  /** What the user wants otherwise now. */
  wishes: Wish[]
  /** Said just now, or over what the agent has put there: what the user typed into the page stays. */
  mayCorrect: (control: Control) => boolean
  has: (tool: string) => boolean
  /** Said since the turn began. */
  isNews: (control: Control) => boolean
  /** Said since the user was last shown the form: what they have approved before says nothing of it. */
  isUnshown: (control: Control) => boolean
  approved: ApprovedCard | undefined
  /** All that the user has said of fields, the oldest first. */
  words: Wish[]
  profile: object
  /** The page stands on the server: its user only sees it, and the agent sends what is approved. */
  inCloud: boolean
}

/** What has a site send the code for a field. */
export function senderOf(code: Control, { controls }: FormPage): Control | undefined {
  const place = controls.indexOf(code) + 1
  const isMore = controls.slice(place + 1).some(({ role }) => /^(button|clickable)$/.test(role))
  return controls.find(({ name }, at) => sendsCode(name, isMore && at === place))
}

/** A phone number or an address of which a site shows only a part: it has sent something there. */
export const PARTLY_SHOWN = /\d\*{3,}\d|\w\*+\w*@/

export const isCode = ({ role, name }: Control) =>
  role === 'textbox' &&
  (/验证码|短信码/.test(name.replaceAll(/\s/g, '')) || PARTLY_SHOWN.test(name))

const saysNothing = (text: string) => !/[^请选择年月日时分期\s—–-]/.test(text)

export const isEmpty = ({ value }: Control) => saysNothing(value)

/** Whether it is ticked yet or not. */
export const isPledge = ({ role, name, required }: Control) =>
  role === 'checkbox' && isPromise(name, required)

export const isAgreement = (one: Control) => isPledge(one) && !one.checked

export const isLocked = ({ ref }: Control, { text }: Pick<FormPage, 'text'>): boolean =>
  text.split('\n').some((line) => line.startsWith(`[${ref}] `) && /\(.*disabled.*\)$/.test(line))

/** To look what a list offers is no try. */
export const timesTried = (steps: Step[], control: Control) =>
  steps.filter(({ name, input }) => {
    const actions = (name === 'act' && input['actions']) || []
    const tries = (actions as { type: string }[]).filter(({ type }) => type !== 'options')
    return refsOf(control).some((ref) => JSON.stringify(tries).includes(`"${ref}"`))
  }).length

/** A page that is drawn anew gives the same field another reference. */
function timesFilled(steps: Step[], { controls }: FormPage, control: Control): number {
  const isOnly = controls.filter(({ name }) => name === control.name).length === 1
  const filled = steps.filter(({ result }) =>
    result.includes(`. ${stepHead('fill', control.name)}`),
  )
  return Math.max(timesTried(steps, control), isOnly ? filled.length : 0)
}

/** Whether a text is as long as its field wants it. */
export const fits = ({ length }: Control, text: string): boolean =>
  length === undefined || (text.length >= length.least && text.length <= length.most)

/** 毕业后 is an answer to when somebody can come, but no date. */
export const isNoDay = ({ role, name, options, takes }: Control, value: string) =>
  (role === 'textbox' || role === 'button') &&
  options.length === 0 &&
  (takes === 'day' || captionOf(name).endsWith('日期')) &&
  /^\D+$/.test(value)

/** Some sites give a form back without its answers, once something there is wrong. */
function lostAt(steps: Step[], { answer }: FormPage): number {
  const isPress = ({ result }: Step) =>
    result.includes(stepHead('click', answer?.button) + stepTexts.done)
  return answer && steps.filter(isPress).length < MOST_TRIES ? steps.findLastIndex(isPress) : -1
}

/** An answer of the user's is worth tries of its own. */
export function isGivenUp(work: Work, control: Control): boolean {
  const { turn, page, spareFor, told, answer, profile } = work
  const { steps } = turn
  // None of the choices is what it should say.
  if (control.choices && stepTo(control, answer(control)).length === 0) return true
  if (isNoDay(control, answer(control)) && told(control) === '') return true
  const asked = steps.findLastIndex(({ name }) => name === 'ask_user_question')
  const opened = steps.findLastIndex(({ name }) => name === 'tabs')
  const since = Math.max(asked, opened, uncoveredAt(steps), lostAt(steps, page))
  const hasSpare = spareFor(control) !== ''
  const wishes = answerFor(control.name, profile).split('、')
  const isNarrowed = wishes.length > 1 && wishes.includes(answer(control))
  const isWanted = isDemanded(page, control) && !marksNothing(page)
  const isWorthMore = hasSpare || isNarrowed || isWanted || told(control) !== ''
  const most = isWorthMore ? MOST_TRIES * (hasSpare ? 2 : 1) : 1
  return timesFilled(steps.slice(since + 1), page, control) >= most
}

const isOfMember = ({ name, value }: Control) =>
  captionOf(name) === '政治面貌' && value.startsWith('中共')

/** Where nothing is marked anything may be wanted. */
const marksNothing = ({ controls }: FormPage) => !controls.some(({ required }) => required)

/** Some forms say only once one wants to go on what they can't do without. */
export const isDemanded = (page: FormPage, { name, required }: Control) =>
  required ||
  marksNothing(page) ||
  (/^入党(时间|日期)$/.test(captionOf(name)) && page.controls.some(isOfMember)) ||
  withoutMarks(name).endsWith('签名') ||
  page.text
    .split('\n')
    .some(
      (line) =>
        /^- 请(填写|选择|输入)/.test(line) && withoutMarks(line).endsWith(withoutMarks(name)),
    )

/** The user has seen it filled in. */
export const isFilledBefore = ({ system }: TurnView) => system.includes(taskTexts.filledIn)

/** What a site has put into its lists by itself: until its user has seen it, or where it was read anew. */
export const mayMend = ({ turn, approved }: Pick<Work, 'turn' | 'approved'>): boolean =>
  !isFilledBefore(turn) || approved?.isLost === true

export const MOST_ASKED = 2

/** Whoever has answered it so often sees to it on the page. */
export const timesAsked = ({ said }: TurnView, subject: string) =>
  said.filter((text) => text.includes(`「${subject}」应该怎么填？`)).length

export const offer = (options: string[]) =>
  options.length > 0 && {
    options: options.filter((label) => !saysNothing(label)).map((label) => ({ label })),
  }

export const putFile = ({ ref }: Control, file: string) =>
  call('act', { actions: [{ type: 'upload', ref, files: [file] }] })

export const buttonOn = ({ controls }: FormPage, caption: string) =>
  controls.find(({ role, name }) => /^(button|clickable)$/.test(role) && name.startsWith(caption))

export const withoutMarks = (label: string) =>
  label.replace(/\s+https?:\S*$/, '').replaceAll(/[*✱]|(?<![\w,.])\s+|\s+(?!\w)|[：:]$/g, '')

/** On one card. */
export const MOST_QUESTIONS = 40
