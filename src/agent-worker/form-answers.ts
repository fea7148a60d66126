import type { FormField } from '@/web/model/agents/cloud-commands'
import { isPromise, TICKED, UNTICKED } from '@/web/model/applications/form-words'
import type { PageNode } from './page/view'
import { isCountOf } from './page/writing'

const TEXTS = /^(textbox|searchbox|spinbutton|combobox|listbox|slider)$/
const BOXES = /^(checkbox|switch)$/
const PROMPT = /^[-—\s]*请?(选择|输入|填写)/
const PROMPTED = /\s+(请?(选择|输入|填写|点击|按?回车)\S*|选填|必填|可选)$/
/** Stars and the like: which one of how many. */
const GRADE = /^(.*) (\d+\/\d+)$/

export interface SeenField extends FormField {
  ref: string | undefined
  /** Where it stands among all that there is to read. */
  at?: number
  /** Its page shows nothing that could be read: it holds what the agent has filled in there. */
  isHeard?: boolean
  /** Its page shows it in words, as one of a list; what it was filled in by is gone. */
  isEntry?: boolean
}
/** What the agent has filled in, by the reference of the control. */
export type Filled = ReadonlyMap<string, { name: string; value: string }>

/** A field that says what it is for once more, with an example. */
const EXAMPLE = /^(\S+)\s+\1[，,]?\s*(如|例|格式).*$/

/** Circles and boxes that a page writes before what can be chosen. */
const DRAWN = /^[○●◯◉□■☐☑]\s*/

/** Old pages draw short captions apart to fill their column. */
const SPREAD = /^\p{Script=Han}(\s+\p{Script=Han})+$/u

/** A time keeps its colon: 早班 6:00. */
const MARKS = /[*✱]|[：:](?!\d)|(?<!\d)[：:]/g

export const plain = (name: string) =>
  name
    .replaceAll(MARKS, '')
    .replace(DRAWN, '')
    .replace(/[✓✔√]$/, '')
    .trim()
    .replace(SPREAD, (text) => text.replaceAll(/\s/g, ''))
/** Lists drawn by the page are often buttons that show what was chosen. */
const isText = ({ role, value }: PageNode) =>
  TEXTS.test(role) || (role === 'button' && value !== '')
const isBox = ({ role }: PageNode) => BOXES.test(role)
const isTicked = (node: PageNode) => node.role === 'radio' || isBox(node)
export const isField = (node: PageNode) => isTicked(node) || isText(node) || node.role === 'file'
const isOn = ({ states }: PageNode) => states.includes('checked') || states.includes('selected')
const isRequired = ({ name, states }: PageNode) =>
  states.includes('required') || /^\s*[*✱]|[*✱]\s*$/.test(name)

function kindOf({ role, name, options = [] }: PageNode): FormField['kind'] {
  if (role === 'file') return 'file'
  if (/日期|生日|时间/.test(name)) return 'date'
  return options.length > 0 ? 'choice' : 'text'
}

/** Lists hold their prompt as long as nothing is chosen; what somebody has typed may begin like one. */
const valueOf = ({ role, value, options, isWaiting }: PageNode) =>
  isWaiting || ((options || role === 'button') && PROMPT.test(value)) ? '' : value

/** A field of the browser's own shows what it holds; others may show nowhere in words what was chosen. */
const isPlain = ({ role, options }: PageNode) =>
  role === 'textbox' || role === 'spinbutton' || options !== undefined

/** As cards call it, without its prompt. */
export const fieldName = ({ name }: Pick<PageNode, 'name'>): string =>
  plain(name).replace(PROMPTED, '').replace(EXAMPLE, '$1')

function fieldOf(nodes: PageNode[], filled: Filled): SeenField {
  const node = nodes[0]!
  const shown = nodes.map(valueOf).join('')
  const known = node.isWaiting || isPlain(node) ? undefined : filled.get(node.ref ?? '')
  const heard = shown && !isCountOf(shown, known?.value ?? '') ? undefined : known
  return {
    ref: node.ref,
    name: fieldName(node),
    value: heard?.value ?? shown,
    kind: kindOf(node),
    isRequired: isRequired(node),
    options: (node.options ?? []).filter((option) => option !== '' && !PROMPT.test(option)),
    content: node.content,
    isHeard: heard !== undefined,
  }
}

/** A box that stands for itself: a promise, or a question that it answers with yes or no. */
function boxOf(node: PageNode): SeenField {
  const name = plain(node.name)
  const isPledge = node.role === 'checkbox' && isPromise(name, isRequired(node))
  const [on, off] = node.role === 'switch' ? ['是', '否'] : [TICKED, isPledge ? '' : UNTICKED]
  return {
    ref: node.ref,
    name,
    value: isOn(node) ? on : off,
    kind: isPledge ? 'agreement' : 'choice',
    isRequired: isRequired(node),
    options: [],
  }
}

const STATES = /^(是|否|开启?|关闭?|yes|no|on|off)$/i

/** What is drawn without a word goes by the caption of its row. */
const SIGN = /^(.+) 图标 \S*$/

/** What the agent has filled in may be drawn as mere words or signs, behind the name of the question. */
export function drawnAnswer(node: PageNode, filled: Filled, before: string): SeenField | undefined {
  const heard = filled.get(node.ref ?? '')
  const [, switched] = SIGN.exec(node.name) ?? []
  const isSwitchedOn = node.isSwitchedOn ?? ((!heard && isOn(node)) || undefined)
  if (switched && isSwitchedOn !== undefined) {
    const value = isSwitchedOn ? '是' : '否'
    return { ...boxOf(node), name: plain(switched), value, kind: 'choice' }
  }
  if (!heard) return undefined
  const [shown, called] = [plain(node.name), plain(heard.name)]
  const [caption = ''] = called.split(/\s/)
  const isWithin = shown !== caption && shown.startsWith(caption)
  const isMute = !/[\p{L}\p{N}]/u.test(shown) || shown.includes('图标')
  const isOption = shown === called && !STATES.test(heard.value)
  const said = isWithin ? shown.slice(caption.length).trim() : shown
  const name = isWithin ? caption : before
  const value = isMute || isOption ? heard.value : said
  const field: SeenField = { ...boxOf(node), name, value, kind: 'choice' }
  return { ...field, isHeard: true }
}

/** What was chosen of several; of stars the last one counts. */
function choiceOf(nodes: PageNode[]): SeenField {
  const [first] = nodes
  const names = nodes.map(({ name }) => plain(name))
  const question = plain(first!.question ?? '')
  const shortOf = (name: string) =>
    question && name.startsWith(`${question} `) ? name.slice(question.length).trim() : name
  const chosen = nodes.filter(isOn).map(({ name }) => plain(name))
  const [, caption, grade] = GRADE.exec(chosen.at(-1) ?? '') ?? []
  return {
    ref: first!.ref,
    name: question || caption || names.join('／'),
    value: grade ?? chosen.map(shortOf).join('、'),
    kind: 'choice',
    isRequired: nodes.some(isRequired) || /[*✱]/.test(first!.question ?? ''),
    options: names,
  }
}

/** Some words are told to be chosen by nothing but a colour: the agent knows what it has pressed. */
function wordsChosen(nodes: PageNode[], filled: Filled): SeenField[] {
  const read = choiceOf(nodes)
  const heard = [...filled.values()].findLast(({ name }) => read.options.includes(plain(name)))
  const several = heard?.value.split(/[、，,]/) ?? []
  const isMore = several.length > read.value.split('、').length
  const isWhole = several.every((one) => read.options.includes(one))
  const field = isMore && isWhole ? { ...read, value: several.join('、'), isHeard: true } : read
  return field.value && !field.value.includes('图标') ? [field] : []
}

/** What is asked by boxes, circles or drawn words that stand together. */
function questionsIn(nodes: PageNode[], filled: Filled): SeenField[] {
  const [first] = nodes
  // A single word such as 是 is pressed to turn it into the other one.
  if (!isTicked(first!) && nodes.length === 1 && STATES.test(first!.name)) {
    return [{ ...choiceOf(nodes), value: first!.name, options: [] }]
  }
  if (!isTicked(first!)) return wordsChosen(nodes, filled)
  if (!isBox(first!)) return [choiceOf(nodes)]
  const isAlone = (node: PageNode) => !node.isOneOfMany && isPromise(node.name, isRequired(node))
  const rest = nodes.filter((node) => !isAlone(node))
  const asked = rest.length > 1 ? [choiceOf(rest)] : rest.map(boxOf)
  return [...asked, ...nodes.filter(isAlone).map(boxOf)]
}

/** What stands in the controls that belong together. */
export function answersOf(nodes: PageNode[], filled: Filled): SeenField[] {
  const isChoice = isTicked(nodes[0]!) || nodes[0]!.question !== undefined
  return isChoice ? questionsIn(nodes, filled) : [fieldOf(nodes, filled)]
}
