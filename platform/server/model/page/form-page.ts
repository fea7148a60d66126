import { leadsOnBy, plainName, saysSend } from '@/platform/page-controls/button-words.js'
import { pageTexts, stillThere } from '@/web/model/agents/model-texts'
import { isPromise, leadsOn } from '@/web/model/applications/form-words'

export interface Choice {
  name: string
  ref: string
}

export interface Control {
  ref: string
  role: string
  name: string
  value: string
  required: boolean
  checked: boolean
  /** One of the lists for the parts of a date. */
  isPart?: boolean
  /** Counted up and down by buttons beside it, from a number of the page's own. */
  isCounted?: boolean
  /** What it counts in, where that stands behind it: K, 万元. */
  unit?: string
  /** What the browser takes there, and nothing else. */
  takes?: 'day' | 'address'
  /** What of its visitor's own the page would have the browser fill in there: 邮箱. */
  own?: string
  /** How many letters a text is to have. */
  length?: { least: number; most: number }
  /** The browser itself would not send what stands there. */
  isInvalid?: boolean
  /** The texts to choose from, where the control has them at hand. */
  options: string[]
  /** Of several to choose from: where each is pressed. */
  choices?: Choice[]
  /** All that are pressed count. */
  isSeveral?: boolean
}
type PlacedControl = Control & { at: number }

/** What a page says to a press that has led no further. */
interface PressAnswer {
  /** What is written on the button. */
  button: string
  /** `ref`: of the field that it stands behind. */
  says: { ref?: string; text: string }[]
}

export interface FormPage {
  url: string
  text: string
  controls: Control[]
  /** Words to press that answer a question nobody has to: only what their user says tells them from buttons. */
  rows: Control[]
  answer?: PressAnswer
}

const FIELD = /^(textbox|searchbox|spinbutton|combobox|choice)$/
/** A list of the page's own may be a button that shows what was chosen. */
export const isField = ({ role, value }: Control) =>
  FIELD.test(role) || (role === 'button' && value !== '')

/** Stands for an answer from the start, whether somebody has given it or not. */
export const isPreset = ({ role, isCounted }: Control) =>
  role === 'switch' || role === 'slider' || isCounted === true
/** A page that is still on its way has nothing but links. */
export const hasLinksOnly = ({ controls }: FormPage): boolean =>
  controls.every(({ role }) => role === 'link')
/** Boxes may answer one question together. */
export const isAnswerable = (control: Control) =>
  isField(control) || isPreset(control) || control.role === 'boxes' || control.role === 'row'

/** As it asks, with what it counts in. */
export const askedBy = ({ name, unit }: Control) =>
  unit ? `${name}（${unit.replace(/[（(].*/, '')}）` : name

export const refsOf = ({ ref, choices }: Control) => choices?.map((one) => one.ref) ?? [ref]

const CONTROL = new RegExp(
  String.raw`^\[(\S+)\] (\w+)(?: ("(?:[^"\\]|\\.)*"))?(?: = ("(?:[^"\\]|\\.)*"))?(?: \(([^)]*)\))?(?: ${pageTexts.options}(.*))?$`,
)

const STAR = /^\s*[*✱]|[*✱]\s*$/
/** Some captions stand before their field, and bear its star. */
const isStarred = (line = '', name: string) =>
  STAR.test(line.slice(2)) && line.slice(2).replaceAll(/[*✱\s]/g, '') === name.replaceAll(/\s/g, '')

const unquoted = (text: string | undefined) => (text ? (JSON.parse(text) as string) : '')

const isText = (line: string) => line.startsWith('- ')
const captionBefore = (lines: string[], at: number) => {
  const line = lines[at - 1] ?? ''
  return line.startsWith('- ') ? line.slice(2) : ''
}

/** A unit stands behind its field, and behind the buttons that count it up and down. */
const UNIT = /^- ([Kk%]|万|[千万]?元(?:[^\p{L}].{0,9})?)$/u

function lengthIn(states: string): Pick<Control, 'length'> {
  const [, least, most] = /(\d+)-(\d+)字/.exec(states) ?? []
  return least ? { length: { least: Number(least), most: Number(most) } } : {}
}

function takenIn(states: string): Pick<Control, 'takes'> {
  if (/日期|年月/.test(states)) return { takes: 'day' }
  return states.includes('网址') ? { takes: 'address' } : {}
}

const ownIn = (states: string): Pick<Control, 'own'> => {
  const [, own] = /(?:^|, )本人(姓名|邮箱|手机号)(?:,|$)/.exec(states) ?? []
  return own ? { own } : {}
}

const isButton = (line = '') => /^\[\S+\] button /.test(line)

function counterAt(
  lines: string[],
  at: number,
  value: string,
): Pick<Control, 'unit' | 'isCounted'> {
  const isCounted = /^\d+$/.test(value) && isButton(lines[at - 1]) && isButton(lines[at + 1])
  const [, unit] = UNIT.exec(lines[isCounted ? at + 2 : at + 1] ?? '') ?? []
  return { ...(isCounted && { isCounted }), ...(unit && { unit }) }
}

const FEWEST_BOXES = 2

/** What changes a list of the site's own is none of it. */
const ACTS = /编辑|修改|删除|添加|新增|取消|上传|选择文件|登录|注册|展开|收起|更多|验证码/

/** Goes on with the form, or away from it. */
const isForms = (name: string) =>
  leadsOn(name) || leadsOnBy(plainName(name)) || saysSend(plainName(name))

/** Many sites draw such choices themselves: they follow each other behind the text that asks. */
function isDrawnChoice(
  { role, at, name }: PlacedControl,
  controls: PlacedControl[],
  lines: string[],
) {
  if (role !== 'clickable' || !/\p{L}/u.test(name)) return false
  const isPart = (place: number) => controls.some((one) => one.at === place && one.role === role)
  let [first, last] = [at, at]
  while (isPart(first - 1)) first -= 1
  while (isPart(last + 1)) last += 1
  const row = controls.filter((one) => one.at >= first && one.at <= last)
  const isRow =
    row.length >= FEWEST_BOXES && !row.some((one) => isForms(one.name) || ACTS.test(one.name))
  return isRow && captionBefore(lines, first) !== ''
}

/** Some sites paint a switch beside its caption and call it by both. */
const isPaintedSwitch = (role: string, name: string, caption: string) =>
  role === 'clickable' && caption.length > 1 && name.startsWith(`${caption} `)

/** Circles that follow each other are one question, and the text before them asks it. */
function groupsOf(controls: PlacedControl[], lines: string[]): Control[] {
  const groups: { last: number; control: Control & { choices: Choice[] } }[] = []
  const isChoice = (one: PlacedControl) =>
    one.role === 'radio' || isDrawnChoice(one, controls, lines)
  for (const { at, ...one } of controls.filter(isChoice)) {
    const open = groups.at(-1)
    if (open?.last !== at - 1) {
      const name = captionBefore(lines, at)
      const required = one.required || STAR.test(name)
      const role = one.role === 'radio' || required ? 'choice' : 'row'
      const control = { ...one, role, name, required, value: '', choices: [] }
      groups.push({ last: at, control })
    }
    const { control } = groups.at(-1)!
    groups.at(-1)!.last = at
    control.choices.push({ name: one.name, ref: one.ref })
    control.isSeveral ||=
      one.role !== 'radio' && (SEVERAL.test(control.name) || (one.checked && control.value !== ''))
    if (one.checked) control.value = control.isSeveral ? joined(control.value, one.name) : one.name
  }
  return groups.map(({ control }) => ({
    ...control,
    options: control.choices.map(({ name }) => name),
  }))
}
const SEVERAL = /多选|最多.?[2-9二两三]/
const joined = (...names: string[]) => names.filter(Boolean).join('、')

/** Boxes that follow each other answer one question, too: several of them may be ticked. */
function boxesOf(controls: PlacedControl[], lines: string[]): Control[] {
  const boxes = controls.filter(
    (one) => one.role === 'checkbox' && !isPromise(one.name, one.required),
  )
  const isBox = (place: number) => boxes.some(({ at }) => at === place)
  return boxes.flatMap(({ at: first, ...box }) => {
    const name = captionBefore(lines, first)
    if (!name || !isBox(first + 1)) return []
    const choices = boxes.filter(({ at }) => at >= first && !lines.slice(first, at).some(isText))
    const value = choices.flatMap((one) => (one.checked ? one.name : [])).join('、')
    const required = box.required || STAR.test(name)
    return [{ ...box, role: 'boxes', name, value, required, choices }]
  })
}

/** How it stands is to be seen only. */
const emptySwitch = { role: 'switch', value: '', required: false, checked: false, options: [] }

const ANSWERS = new RegExp(`^${stillThere('(.*)')}$`, 'm')

export function answerIn(description: string): { answer?: PressAnswer } {
  const [, button, said = ''] = description.split(ANSWERS)
  if (button === undefined) return {}
  const says = [...said.matchAll(/^- (?:\[(\w+)\] )?(.+)$/gm)].map(([, ref, text = '']) => ({
    ...(ref && { ref }),
    text,
  }))
  return { answer: { button, says } }
}

const PART = / [年月日]$/
const START = new RegExp(`^${pageTexts.url}`, 'm')

/**
 * Lists for the parts of a date are one question, and none of them has the whole answer; the same parts once
 * more are the end of a time.
 */
function asOneDate<Read extends Control>(control: Read, all: readonly Read[]): Read {
  const name = control.name.replace(PART, '')
  const parts = all.filter((one) => PART.test(one.name) && one.name.replace(PART, '') === name)
  if (!PART.test(control.name) || parts.length === 1) return control
  const namesakes = parts.filter((one) => one.name === control.name)
  const span = namesakes.indexOf(control) === 0 ? '开始' : '结束'
  const whole = namesakes.length === 2 ? `${name}${span}` : name
  return { ...control, name: whole, options: [], isPart: true }
}

/** Reads a page as the agent's tools describe it: one line per control or text. */
export function readForm(description: string): FormPage | undefined {
  const start = description.search(START)
  if (start < 0) return undefined
  const [page = ''] = description.slice(start).split(ANSWERS)
  const lines = page.trimEnd().split('\n')
  const read = lines.flatMap((line, at): PlacedControl[] => {
    const [, ref, role = '', name, value, states = '', options = ''] = CONTROL.exec(line) ?? []
    if (!ref) return []
    const isIn = (state: string) => states.split(', ').includes(state)
    const own = unquoted(name)
    const caption = captionBefore(lines, at)
    const isOn = isIn('checked') || isIn('selected')
    // What is promised may stand before a box that only says 同意.
    const isAlone = role === 'checkbox' && !/^\[\S+\] checkbox /.test(lines[at + 1] ?? '')
    const isPledge = isAlone && isPromise(caption, false) && !isPromise(own, false)
    if (isPaintedSwitch(role, own, caption)) return [{ at, ref, ...emptySwitch, name: caption }]
    return [
      {
        at,
        ref,
        role,
        name: isPledge ? caption : own,
        ...(role === 'textbox' && counterAt(lines, at, unquoted(value))),
        ...lengthIn(states),
        ...(isIn('invalid') && { isInvalid: true }),
        ...takenIn(states),
        ...ownIn(states),
        value: role === 'switch' ? (isOn ? '是' : '否') : unquoted(value),
        required: isIn('required') || STAR.test(own) || isStarred(lines[at - 1], own),
        checked: isOn,
        options: options.split('、').filter(Boolean),
      },
    ]
  })
  const controls = read.map((control) => asOneDate(control, read))
  const groups = groupsOf(controls, lines)
  const isRow = ({ role }: Control) => role === 'row'
  return {
    url: lines[0]?.slice(pageTexts.url.length) ?? '',
    text: lines.slice(1).join('\n'),
    controls: [...controls, ...groups.filter((one) => !isRow(one)), ...boxesOf(controls, lines)],
    rows: groups.filter(isRow),
    ...answerIn(description),
  }
}
