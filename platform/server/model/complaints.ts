import { advancesBy, plainName } from '@/platform/page-controls/button-words.js'
import { captionOf } from '@/platform/server/profiles/form-captions'
import type { Step, TurnView } from './chat-request'
import { lettersOf } from './choosing'
import { type Control, type FormPage, isAnswerable, isField, readForm } from './form-page'

const LONGEST = 60
/** Units and the like may stand between a field and what is said of it. */
const SHORT = 6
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

const OMITTED = '较早的结果已省略'

/** The page as it was before a step, unless that is no longer told. */
export function seenBefore(step: Step, steps: readonly Step[]): FormPage | undefined {
  const pages = steps.slice(0, steps.indexOf(step)).map(({ result }) => readForm(result))
  const last = pages.findLast(Boolean)
  return last?.text.includes(OMITTED) ? undefined : last
}

const SAID = /网页提示：(.+)$/m

const hasWords = (text: string) => /\p{L}{2}/u.test(text)
/** "17 / 500" counts, and a caption belongs to what stands below it. */
const isOther = (text: string, { controls }: FormPage) =>
  !hasWords(text) || controls.some(({ name }) => plainIn(name).startsWith(plainIn(text)))
const plainIn = (text: string) => text.replaceAll(/[*✱\s]/g, '')

const fieldsOf = ({ controls, rows }: FormPage) => [...controls.filter(isAnswerable), ...rows]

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

const PASSED = /^（用户操作网页时，网页弹出过提示。.*?：(「.+」)）$/m
const GOES_WELL = /成功|已(发送|保存)/

/** What a site has said against its user's own presses before they gave the page back. */
export const saidToUser = ({ told }: Pick<TurnView, 'told'>): string[] =>
  [...(PASSED.exec(told)?.[1]?.matchAll(/「([^」]+)」/g) ?? [])]
    .map(([, text = '']) => text)
    .filter((text) => !GOES_WELL.test(text))

/** Some pages tell when they were saved last. */
const CLOCK = /\d:\d\d/
/** Some pages say so before anybody wants to go on. */
const IS_WRONG = /有误|错误|无效|不正确|不符|不一致|不合法/
/** Where what stood there before is not known, only the words tell. */
const COMPLAINS = /必填|请(输入|填写|选择|上传|核对|勾选)|不能|不得|必须|须为|须是|不合|至少|格式/

const isPress = ({ name, input }: Step) =>
  name === 'submit_application' || (name === 'act' && /"type":"click"/.test(JSON.stringify(input)))

/** Whether the last press brought up a window of the site's own words. */
export const hasSpokenUp = (steps: readonly Step[]): boolean =>
  SAID.test(steps.findLast(isPress)?.result ?? '')

/** What a page says, and of which field as far as that can be told. */
interface Saying {
  control?: Control
  text: string
}

/** The press has reached the page. */
const TAKEN = /^已点击|点击「.+」：完成/
const LEADS_IN = /[:：]$/
const GOES_ON = /^正在|中[.…。]*$/

/** By its name, or because it stands right behind it. */
function subjectAt(at: number, lines: string[], page: FormPage): Saying[] {
  const text = lines[at]!.slice(2)
  const named = namedIn(text, page)
  if (named.length > 0) return named
  const above = lines.slice(Math.max(0, at - MOST_BETWEEN), at).toReversed()
  const place = above.findIndex((one) => one.startsWith('['))
  // Behind a heading it is about what follows.
  const isBeside = above.slice(0, place).every((one) => one.length <= SHORT || !hasWords(one))
  const ref = /^\[(\S+)\]/.exec(above[place] ?? '')?.[1]
  const control = fieldsOf(page).find(
    (one) => one.ref === ref || one.choices?.some((choice) => choice.ref === ref),
  )
  return [isBeside && control ? { control, text } : { text }]
}

const buttonOf = ({ name, result }: Step) =>
  name === 'submit_application' ? name : (/点击「(.+?)」/.exec(result)?.[1] ?? '')

/** Circles and boxes are pressed, too. */
function lastPress(steps: readonly Step[]): number {
  const goesOn = (step: Step) =>
    step.name === 'submit_application' || advancesBy(plainName(buttonOf(step)))
  const last = steps.findLastIndex((step) => isPress(step) && goesOn(step))
  return last < 0 ? steps.findLastIndex(isPress) : last
}

/** As it was before its button was pressed first: what was wrong then may stand there still. */
function seenFirst(press: number, page: FormPage, steps: readonly Step[]): FormPage | undefined {
  const seenAt = (at: number) =>
    steps
      .slice(0, at)
      .map(({ result }) => readForm(result))
      .findLast(Boolean)
  const isSameButton = (step: Step) => isPress(step) && buttonOf(step) === buttonOf(steps[press]!)
  const views = steps.flatMap((step, at) =>
    at < press && isSameButton(step) ? (seenAt(at) ?? []) : [],
  )
  return views.find((one) => isSamePart(one, page)) ?? seenAt(press)
}

/** What a site says since the last press. */
function answersOn(page: FormPage, steps: readonly Step[]): Saying[] {
  const press = lastPress(steps)
  const before = seenFirst(press, page, steps)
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
  const isNew = (line: string) =>
    (news.has(line) && !CLOCK.test(line)) ||
    (isSame && !known.has(line) && (isWhole || COMPLAINS.test(line))) ||
    told.has(line) ||
    (isSame && IS_WRONG.test(line))
  const isText = (line: string) =>
    line.startsWith('- ') && line.length <= LONGEST && !isOther(line.slice(2), page)
  const sayings = lines.flatMap((line, at) =>
    isText(line) ? subjectAt(at, lines, page).map((one) => ({ ...one, isNew: isNew(line) })) : [],
  )
  // Some words are gone before anybody looks again.
  const changes = steps.slice(press).filter(({ result }) => !result.includes('\n网址：'))
  const passed = changes
    .flatMap(({ result }) => (isSame ? result.split('\n') : []))
    .filter((line) => isText(line) && !known.has(line) && !lines.includes(line))
    .map((line) => line.slice(2))
  const fresh: Saying[] = [
    ...sayings.filter((one) => one.isNew),
    ...passed.map((text): Saying => namedIn(text, page)[0] ?? { text }),
  ]
  // What was wrong at the press before is no news, and stands there still.
  const standing = sayings.filter(({ control, text }) => {
    const signs = [control?.value === '', COMPLAINS.test(text), namedIn(text, page).length > 0]
    return control && signs.filter(Boolean).length > 1
  })
  const isPressed = TAKEN.test(answer)
  const found =
    isSame && isPressed && fresh.every(({ control }) => !control) ? [...standing, ...fresh] : fresh
  const kinds = new Set(
    found.map(({ control, text }) => text.replace(control ? captionOf(control.name) : '', '')),
  )
  // A page that is told anew has other words, too.
  return kinds.size > MOST_COMPLAINTS ? [] : found
}

export const complaintsOn = (page: FormPage, steps: readonly Step[]): Complaint[] =>
  answersOn(page, steps).flatMap(({ control, text }) => (control ? [{ control, text }] : []))

/** What it says of none of them, once the last press has led nowhere. */
export const remarksOn = (page: FormPage, steps: readonly Step[]): string[] =>
  answersOn(page, steps).flatMap(({ control, text }) =>
    control || [LEADS_IN, GOES_ON, GOES_WELL].some((one) => one.test(text)) ? [] : text,
  )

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
