import { captionOf } from '@/platform/server/profiles/form-captions'
import type { Step, TurnView } from './chat-request'
import { type Control, type FormPage, isField, readForm } from './form-page'

/** Units stand there, too. */
const SHORTEST = 6
const LONGEST = 40
const MOST_BETWEEN = 2
const MOST_COMPLAINTS = 10

export interface Complaint {
  control: Control
  text: string
}

const fieldsOn = ({ controls }: FormPage) =>
  controls.filter((one) => isField(one) && !one.choices).map(({ name }) => name)

/** Messages come and go, and some pages are drawn anew; another part of a form has other fields. */
export function isSamePart(before: FormPage, now: FormPage): boolean {
  const [old, names] = [fieldsOn(before), fieldsOn(now)]
  const kept = old.filter((name) => names.includes(name))
  return old.length > 0 && kept.length * 2 > old.length
}

const SAID = /网页提示：(.+)$/m

const hasWords = (text: string) => /\p{L}{2}/u.test(text)
/** "17 / 500" counts, and a caption belongs to what stands below it. */
const isOther = (text: string, { controls }: FormPage) =>
  !hasWords(text) || controls.some(({ name }) => plainIn(name).startsWith(plainIn(text)))
const plainIn = (text: string) => text.replaceAll(/[*✱\s]/g, '')

/** Some sites name the field in a window of their own. */
export function namedIn(text: string, { controls }: FormPage): Complaint[] {
  const named = controls.filter((one) => {
    const caption = captionOf(one.name)
    return isField(one) && caption.length > 1 && text.includes(caption)
  })
  const control = named.find((one) => one.value === '') ?? named[0]
  return control ? [{ control, text }] : []
}

const PASSED = /^（用户操作网页时，网页弹出过提示。.*?：(「.+」)）$/m
const GOES_WELL = /成功|已(发送|保存)/

/** What a site has said against its user's own presses before they gave the page back. */
export const saidToUser = ({ told }: Pick<TurnView, 'told'>): string[] =>
  [...(PASSED.exec(told)?.[1]?.matchAll(/「([^」]+)」/g) ?? [])]
    .map(([, text = '']) => text)
    .filter((text) => !GOES_WELL.test(text))

const OMITTED = '较早的结果已省略'
/** Some pages tell when they were saved last. */
const CLOCK = /\d:\d\d/
/** Some pages say so before anybody wants to go on. */
const IS_WRONG = /有误|错误|无效|不正确|不符|不一致|不合法/
/** Where what stood there before is not known, only the words tell. */
const COMPLAINS = /请(输入|填写|选择|上传|核对|勾选)|不能|不得|必须|须为|须是|不合|至少|格式/

const isPress = ({ name, input }: Step) =>
  name === 'submit_application' || (name === 'act' && /"type":"click"/.test(JSON.stringify(input)))

/** Whether the last press brought up a window of the site's own words. */
export const hasSpokenUp = (steps: readonly Step[]): boolean =>
  SAID.test(steps.findLast(isPress)?.result ?? '')

/** What a site says below its fields since the last press, and of which. */
export function complaintsOn(page: FormPage, steps: readonly Step[]) {
  const press = steps.findLastIndex(isPress)
  const before = steps
    .slice(0, press)
    .map(({ result }) => readForm(result))
    .findLast(Boolean)
  const [, said] = SAID.exec(steps[press]?.result ?? '') ?? []
  const named = said ? namedIn(said, page) : []
  // "请完善标红的信息" leaves it to what stands beside the fields.
  if (named.length > 0) return named
  const answer = steps[press]?.result ?? ''
  // Of older views only the beginning is told.
  const isKept = !answer.includes('\n网址：') && page.controls.some((one) => isField(one))
  const news = new Set(isKept ? answer.split('\n') : [])
  const isWhole = !before?.text.includes(OMITTED)
  const isSame = before !== undefined && (isWhole ? isSamePart(before, page) : isKept)
  const known = new Set(before?.text.split('\n'))
  const lines = page.text.split('\n')
  // What the page has said of a field as it was filled in, and says still.
  const told = new Set(
    steps.flatMap(({ result }) =>
      [...result.matchAll(/，提示：(.+)$/gm)].map(([, text]) => `- ${text}`),
    ),
  )
  const found = lines.flatMap((line, at): Complaint[] => {
    const isNew =
      (news.has(line) && !CLOCK.test(line)) ||
      (isSame && !known.has(line) && (isWhole || COMPLAINS.test(line))) ||
      told.has(line) ||
      (isSame && IS_WRONG.test(line))
    const isText = line.startsWith('- ') && line.length > SHORTEST && line.length <= LONGEST
    if (!isNew || !isText || isOther(line.slice(2), page)) return []
    const above = lines.slice(Math.max(0, at - MOST_BETWEEN), at).toReversed()
    const place = above.findIndex((one) => one.startsWith('['))
    // Behind a heading it is about what follows.
    if (!above.slice(0, place).every((one) => one.length <= SHORTEST || !hasWords(one))) return []
    const ref = /^\[(\S+)\]/.exec(above[place] ?? '')?.[1]
    const control = page.controls.find(
      (one) =>
        isField(one) && (one.ref === ref || one.choices?.some((choice) => choice.ref === ref)),
    )
    return control ? [{ control, text: line.slice(2) }] : []
  })
  // A page that is told anew has other words, too.
  return found.length > MOST_COMPLAINTS ? [] : found
}

const NONE_OF = /没有「[^」]*」这个选项，现有：(.+)$/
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

const REFUSAL = /：失败，网页不接受填入的内容，提示：(.+)$/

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
  const isAsked = outcomesOf(control, steps).some((line) => line.includes('网页要具体到日'))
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

/** A notice may have lain over it for a while. */
export function isLookedAt(steps: readonly Step[], { ref }: Control): boolean {
  const looks = looksIn(steps).flatMap(({ actions, result }) => {
    const at = actions.findIndex((one) => one.ref === ref && one.type === 'options')
    return at < 0 ? [] : (result.split('\n').find((line) => line.startsWith(`${at + 1}. `)) ?? '')
  })
  return looks.length >= MOST_LOOKS || looks.some((line) => !line.endsWith('挡住了'))
}

/** What a list that the page draws itself has shown. */
export function optionsSeen(steps: readonly Step[], { ref }: Control): string[] {
  const seen = looksIn(steps).flatMap(({ actions, result }) =>
    [...result.matchAll(/^(\d+)\. 查看选项.*，可选：(.*)/gm)].flatMap(([, place, texts = '']) =>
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
    text !== '' && !BUTTONS.test(text) && !SAVED_AT.test(text) && !name.includes(text)
  const options = [...texts.split('、'), ...optionsSeen(steps, control)].filter(isOption)
  // A calendar's days answer no word.
  const isCalendar = options.filter((text) => /^\d{1,2}$/.test(text)).length >= FEWEST_DAYS
  return isCalendar || (options.length === 1 && NOTHING.test(options[0]!)) ? [] : options
}
