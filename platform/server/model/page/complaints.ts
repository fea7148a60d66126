import type { Step, TurnView } from '@/platform/server/model/chat-request'
import { captionOf } from '@/platform/server/profiles/form-captions'
import {
  coveredBy,
  noOption,
  pageTexts,
  saidMeanwhile,
  stepLabels,
  stepTexts,
  wantsPart,
} from '@/web/model/agents/model-texts'
import { lettersOf } from './choosing'
import { type Control, type FormPage, isAnswerable, refsOf } from './form-page'
import { speaksAgainst } from './last-step'

export interface Complaint {
  control: Control
  text: string
}

/** What is said above a form's buttons makes no question of them. */
const fieldsOf = ({ controls, rows, answer }: FormPage) => {
  const isSaid = ({ name }: Control) => answer?.says.some(({ text }) => text.includes(name))
  return [...controls.filter(isAnswerable), ...rows.filter((row) => !isSaid(row))]
}

/** Some sites name the field, in a window of their own or above the form; others say how much they have counted in it. */
export function namedIn(text: string, page: FormPage): Complaint[] {
  const fields = fieldsOf(page)
  const [, quoted = ''] = /[「“"【](.+?)[」”"】]/.exec(text) ?? []
  const called = lettersOf(captionOf(quoted))
  const isNamed = ({ name }: Control) => {
    const caption = lettersOf(captionOf(name))
    // A field may be called by its caption and its prompt.
    const isQuoted = called.length > 1 && caption.startsWith(called)
    return caption.length > 1 && (lettersOf(text).includes(caption) || isQuoted)
  }
  const named = fields.filter(isNamed)
  const counts: string[] = text.match(/\d+(?=字)/g) ?? []
  const isCounted = ({ value }: Control) => counts.includes(String(value.length))
  const control = named.find((one) => one.value === '') ?? named[0] ?? fields.find(isCounted)
  return control ? [{ control, text }] : []
}

const PASSED = new RegExp(`^${saidMeanwhile('(「.+」)')}$`, 'm')
/** Many sites only talk: 发出去啦，看看短信. */
const WANTS_OTHERWISE = /[请先再填选输错误太空]/
const GOES_WELL = /成功|已(发送|保存|完[成整善])/

/** What a site has said in passing to its user's own presses before they gave the page back. */
export const passedBy = ({ told }: Pick<TurnView, 'told'>): string[] =>
  [...(PASSED.exec(told)?.[1]?.matchAll(/「([^」]+)」/g) ?? [])].map(([, text = '']) => text)

/** What of it was against them. */
export const saidToUser = (turn: Pick<TurnView, 'told'>): string[] =>
  passedBy(turn).filter(
    (text) => !GOES_WELL.test(text) && (speaksAgainst(text) || WANTS_OTHERWISE.test(text)),
  )

/** That all is well: 本页已保存. */
export const saysSaved = (text: string): boolean => GOES_WELL.test(text) && !speaksAgainst(text)

/** What a page has against a press that has led no further. */
const saidOn = ({ answer }: FormPage) => (answer?.says ?? []).filter(({ text }) => !saysSaved(text))

/** The page has kept what stands there, and stays. */
export const isSaved = (page: FormPage): boolean =>
  (page.answer?.says ?? []).length > 0 && saidOn(page).length === 0

/** What a site says against fields since the last press. */
export const complaintsOn = (page: FormPage): Complaint[] =>
  saidOn(page).flatMap(({ ref, text }) => {
    const control = fieldsOf(page).find((one) => ref && refsOf(one).includes(ref))
    return control ? [{ control, text }] : namedIn(text, page)
  })

/** What else it says. */
export function remarksOn(page: FormPage): string[] {
  const complaints = complaintsOn(page).map(({ text }) => text)
  return saidOn(page).flatMap(({ text }) => (complaints.includes(text) ? [] : text))
}

const NONE_OF = new RegExp(`${noOption('[^」]*', '(.+)')}$`)
/** Stands beside many lists while a page saves by itself. */
const SAVED_AT = /\d:\d\d:\d\d$/
const BUTTONS = /^(取消|确认|确定|完成|关闭)$/

/** Alone in a list it is no option. */
const NOTHING = /^(无|没有|暂无|未找到|no )/i

/** What became of each step that was about a control. */
const outcomesOf = ({ ref }: Control, steps: readonly Step[]): string[] =>
  steps.flatMap(({ input, result }) => {
    const actions = (input['actions'] ?? []) as { ref?: string }[]
    const at = actions.findIndex((one) => one.ref === ref)
    return at < 0 ? [] : (result.split('\n').find((line) => line.startsWith(`${at + 1}. `)) ?? [])
  })

const REFUSAL = new RegExp(`：${stepTexts.failed}${stepTexts.refused}(.+)$`)

/** What the site, or the browser itself, says against the answer that still stands there. */
export const refusalAt = (control: Control, steps: readonly Step[]): string =>
  control.role === 'textbox' && control.value !== ''
    ? (REFUSAL.exec(outcomesOf(control, steps).at(-1) ?? '')?.[1] ?? '')
    : ''

const MONTH = /^(\d{4})-(\d{2})$/
const IS_END = /毕业|结束|终止|截止/

/** The first and the last day of a month, where a page wants a day: the likelier one first. */
export function daysFor(control: Control, month: string, steps: readonly Step[]): string[] {
  const [, year, number] = MONTH.exec(month) ?? []
  const isAsked = outcomesOf(control, steps).some((line) => line.includes(wantsPart('日')))
  if (!year || !isAsked) return []
  const last = new Date(Date.UTC(Number(year), Number(number), 0)).getUTCDate()
  const days = [`${month}-01`, `${month}-${last}`]
  return IS_END.test(control.name) ? days.toReversed() : days
}

const looksIn = (steps: readonly Step[]) =>
  steps.flatMap(({ input, result }) => {
    const actions = (input['actions'] ?? []) as { type: string; ref: string }[]
    return actions.some(({ type }) => type === 'options') ? [{ actions, result }] : []
  })

const MOST_LOOKS = 3
const COVERED = new RegExp(`${coveredBy('.+')}$`)
const LOOK = new RegExp(`^(\\d+)\\. ${stepLabels.options}.*，${pageTexts.options}(.*)`, 'gm')

/** A notice may have lain over it for a while. */
export function isLookedAt(steps: readonly Step[], { ref }: Control): boolean {
  const looks = looksIn(steps).flatMap(({ actions, result }) => {
    const at = actions.findIndex((one) => one.ref === ref && one.type === 'options')
    return at < 0 ? [] : (result.split('\n').find((line) => line.startsWith(`${at + 1}. `)) ?? '')
  })
  return looks.length >= MOST_LOOKS || looks.some((line) => !COVERED.test(line))
}

/** What a list that the page draws itself has shown. */
export function optionsSeen(steps: readonly Step[], { ref }: Control): string[] {
  const seen = looksIn(steps).flatMap(({ actions, result }) =>
    [...result.matchAll(LOOK)].flatMap(([, place, texts = '']) =>
      actions[Number(place) - 1]?.ref === ref ? [texts.split('、')] : [],
    ),
  )
  return seen.at(-1) ?? []
}

const FEWEST_DAYS = 28

/** What a list has offered when it was asked for something else. */
export function offeredFor(control: Control, steps: readonly Step[]): string[] {
  const { name } = control
  const lines = outcomesOf(control, steps)
  const [, texts = ''] = lines.map((line) => NONE_OF.exec(line)).findLast(Boolean) ?? []
  const isOption = (text: string) =>
    text !== '' &&
    !BUTTONS.test(text) &&
    !SAVED_AT.test(text) &&
    lettersOf(name) !== lettersOf(text)
  const options = [...texts.split('、'), ...optionsSeen(steps, control)].filter(isOption)
  // A calendar's days answer no word.
  const isCalendar = options.filter((text) => /^\d{1,2}$/.test(text)).length >= FEWEST_DAYS
  return isCalendar || (options.length === 1 && NOTHING.test(options[0]!)) ? [] : options
}
