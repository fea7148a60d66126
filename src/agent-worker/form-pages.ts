import { randomUUID } from 'node:crypto'
import type { FormField, FormPage } from '@/web/model/cloud-commands'
import type { PageNode, PageView } from './page/view'

const TEXTS = /^(textbox|searchbox|spinbutton|combobox|listbox|slider)$/
const CHOICES = /^(radio|checkbox|switch)$/
const LONGEST_HEADING = 20
/** More in a row are the steps of the form, not the name of a group. */
const MOST_HEADINGS = 2
const PROMPT = /^请?(选择|输入|填写)/
/** What a page asks to let somebody in belongs to no application. */
const SECRET = /密码|验证码|滑块|拼图/

/** Of two views that have so many names in common, one shows the other's page drawn anew. */
const MOSTLY_SAME = 0.6
/** Two degrees of one school differ in more, an entry that is put right in less. */
const SAME_ENTRY = 0.7

interface SeenField extends FormField {
  ref: string | undefined
}
interface SeenPage extends FormPage {
  groups: { title: string; fields: SeenField[] }[]
  /** Its address without what changes from visit to visit. */
  place: string
  openedAt: number
  /** All that it says beside its fields. */
  words: string
  /** What else can be pressed, by its reference: a list drawn from plain boxes shows its choice there. */
  buttons: Map<string, string>
  /** It stands in a list of the form by now, and its fields are free for the next entry. */
  isEntered: boolean
}

const plain = (name: string) => name.replaceAll(/[*✱：:]/g, '').trim()
/** Lists drawn by the page are often buttons that show what was chosen. */
const isText = ({ role, value }: PageNode) =>
  TEXTS.test(role) || (role === 'button' && value !== '')
const isField = (node: PageNode) => CHOICES.test(node.role) || isText(node) || node.role === 'file'
const isOn = ({ states }: PageNode) => states.includes('checked') || states.includes('selected')

function kindOf({ role, name, options = [] }: PageNode): FormField['kind'] {
  if (role === 'file') return 'file'
  if (/日期|生日|时间/.test(name)) return 'date'
  return options.length > 0 ? 'choice' : 'text'
}

const fieldOf = (node: PageNode): SeenField => ({
  ref: node.ref,
  name: plain(node.name),
  value: PROMPT.test(node.value) ? '' : node.value,
  kind: kindOf(node),
  isRequired: node.states.includes('required') || /^\s*[*✱]|[*✱]\s*$/.test(node.name),
  options: (node.options ?? []).filter((option) => option !== '' && !PROMPT.test(option)),
  content: node.content,
})

/** Several to choose from have one caption before them; a box to tick speaks for itself. */
function choiceOf(nodes: PageNode[], caption: string): SeenField {
  const chosen = nodes.filter(isOn).map(({ name }) => plain(name))
  const isAgreement = nodes.length === 1 && nodes[0]!.role !== 'radio'
  return {
    ref: nodes[0]!.ref,
    name: isAgreement ? plain(nodes[0]!.name) : caption,
    value: isAgreement ? (chosen.length > 0 ? '已勾选' : '') : chosen.join('、'),
    kind: isAgreement ? 'agreement' : 'choice',
    isRequired: nodes.some(({ states }) => states.includes('required')),
    options: isAgreement ? [] : nodes.map(({ name }) => plain(name)),
  }
}

const fieldsOf = ({ groups }: SeenPage) => groups.flatMap(({ fields }) => fields)
const keyOf = ({ ref, name }: SeenField) => `${ref} ${name}`
const withFields = (page: SeenPage, isKept: (field: SeenField) => boolean): SeenPage => ({
  ...page,
  groups: page.groups
    .map((group) => ({ ...group, fields: group.fields.filter(isKept) }))
    .filter(({ fields }) => fields.length > 0),
})

/** Many pages take a file out of its field at once, and name it beside. */
function noteFile(field: SeenField | undefined, text: string, files: readonly string[]): void {
  if (field?.kind !== 'file' || field.content) return
  const taken = files.filter((name) => text.includes(name) && !field.value.includes(name))
  field.value = [field.value, ...taken].filter(Boolean).join('、')
}

/** Sites often have two fields for one upload, for clicks and for what is dropped. */
function addField(fields: SeenField[], field: SeenField): void {
  const last = fields.at(-1)
  const isTwin = last?.kind === 'file' && field.kind === 'file' && last.name === field.name
  if (!isTwin) fields.push(field)
  else if (!last.value) fields[fields.length - 1] = field
}

/**
 * What a page asks and what stands there; null where somebody is only let in. `files` are the names of
 * those that the agent may upload.
 */
function formOn(
  { url, title, openedAt, nodes }: PageView,
  files: readonly string[],
): SeenPage | null {
  if (nodes.some(({ ref, name }) => ref && SECRET.test(name))) return null
  const names = new Set(nodes.filter(({ ref }) => ref).map(({ name }) => plain(name)))
  /** Where the next control stands, or a text that is more than the last one's own label. */
  const nextAfter = (at: number) =>
    nodes.findIndex(({ ref, name }, next) => next > at && (ref || !names.has(plain(name))))
  const groups: SeenPage['groups'] = [{ title: '', fields: [] }]
  let texts: string[] = []

  for (let at = 0; at < nodes.length; at++) {
    const node = nodes[at]!
    if (!isField(node)) noteFile(groups.at(-1)!.fields.at(-1), node.name, files)
    if (!node.ref) {
      const text = plain(node.name)
      if (text && !names.has(text)) texts.push(text)
      continue
    }
    if (!isField(node)) continue
    const isChoice = CHOICES.test(node.role)
    const caption = isChoice ? (texts.pop() ?? '') : ''
    const [heading = ''] = texts.length <= MOST_HEADINGS ? texts.slice(-1) : []
    if (heading && heading.length <= LONGEST_HEADING) groups.push({ title: heading, fields: [] })
    texts = []
    if (!isChoice) {
      addField(groups.at(-1)!.fields, fieldOf(node))
      continue
    }
    const row = [node]
    // Boxes to tick with a label each may be promises of their own.
    const next = () => (node.role === 'radio' ? nextAfter(at) : at + 1)
    while (nodes[next()]?.role === node.role) row.push(nodes[(at = next())]!)
    groups.at(-1)!.fields.push(choiceOf(row, caption))
  }
  const { origin, pathname } = new URL(url)
  const page: SeenPage = {
    id: randomUUID(),
    title,
    groups,
    place: origin + pathname,
    openedAt,
    words: nodes.flatMap((node) => (isField(node) ? [] : node.name)).join('\n'),
    buttons: new Map(
      nodes.flatMap((node) => (node.ref && !isField(node) ? [[node.ref, plain(node.name)]] : [])),
    ),
    isEntered: false,
  }
  return withFields(page, ({ name }) => name !== '')
}

/** 1 for the same names, 0 for none in common. */
function likeness(one: SeenPage, other: SeenPage): number {
  const [some, others] = [one, other].map((page) => new Set(fieldsOf(page).map(({ name }) => name)))
  const shared = [...some!].filter((name) => others!.has(name))
  return (2 * shared.length) / (some!.size + others!.size)
}

/** How much of what stood there stands in the page: 1 for all of it. */
function sameness(old: SeenPage, now: SeenPage): number {
  const values = new Map(fieldsOf(now).map(({ name, value }) => [name, value]))
  const filled = fieldsOf(old).filter(({ value }) => value !== '')
  return filled.filter(({ name, value }) => values.get(name) === value).length / filled.length
}

/** What has left its fields for a list of the page, which names it now. */
function entryIn(old: SeenPage, now: SeenPage): SeenPage | null {
  if (old.openedAt !== now.openedAt) return null
  const values = new Map(fieldsOf(now).map((field) => [keyOf(field), field.value]))
  const hasLeft = (field: SeenField) =>
    !values.has(keyOf(field)) || !values.get(keyOf(field))!.includes(field.value)
  const isNamed = (field: SeenField) =>
    field.value.length > 1 &&
    now.words.includes(field.value) &&
    !(values.has(keyOf(field)) && old.words.includes(field.value))
  const entry = withFields(old, hasLeft)
  return fieldsOf(entry).some(isNamed) ? { ...entry, isEntered: true } : null
}

/** A field that was a prompt to choose shows what was chosen instead. */
function withChoices(old: SeenPage, { openedAt, buttons }: SeenPage): SeenPage {
  if (old.openedAt !== openedAt) return old
  const choiceIn = ({ ref = '', name }: SeenField) => {
    const text = buttons.get(ref)
    return text === name ? undefined : text
  }
  const groups = old.groups.map(({ title, fields }) => ({
    title,
    fields: fields.map((field) => ({ ...field, value: choiceIn(field) ?? field.value })),
  }))
  return { ...old, groups }
}

/** What an earlier view of the form tells that the new one doesn't show. */
function restOf(old: SeenPage, now: SeenPage): SeenPage {
  const none = { ...old, groups: [] }
  if (old.isEntered && old.openedAt === now.openedAt) {
    return sameness(old, now) > SAME_ENTRY ? none : old
  }
  const entry = entryIn(old, now)
  if (entry) return entry
  const shown = new Set(fieldsOf(now).map(keyOf))
  const isShown = (field: SeenField) => old.openedAt === now.openedAt && shown.has(keyOf(field))
  const rest = withFields(old, (field) => !isShown(field))
  const isAgain = old.place === now.place && likeness(rest, now) > MOSTLY_SAME
  return isAgain ? none : withChoices(rest, now)
}

/** Entries of one list stand in the order in which they were made. */
function afterItsLike(pages: SeenPage[], entry: SeenPage): SeenPage[] {
  const others = pages.filter((page) => page !== entry)
  const last = others.findLastIndex((one) => one.isEntered && likeness(one, entry) > MOSTLY_SAME)
  return last < pages.indexOf(entry) ? pages : others.toSpliced(last + 1, 0, entry)
}

/** Each field stands there once, in the order in which the pages came. */
function withPage(pages: SeenPage[], now: SeenPage): SeenPage[] {
  const rests = pages.map((page) => restOf(page, now))
  const isReplaced = (page: SeenPage, at: number) => {
    const [left, all] = [fieldsOf(rests[at]!).length, fieldsOf(page).length]
    return left * 2 < all || (rests[at]!.isEntered && left < all)
  }
  const place = pages.findIndex(isReplaced)
  const all = place < 0 ? [...rests, now] : rests.toSpliced(place, 0, now)
  const entered = rests.filter((rest, at) => rest.isEntered && !pages[at]!.isEntered)
  return entered.reduce(afterItsLike, all).filter(({ groups }) => groups.length > 0)
}

/** The pages of each task's form, as they were when they were left. */
export function createFormPages() {
  const forms = new Map<string, SeenPage[]>()
  return (taskId: string, files: readonly string[] = []) => {
    let lastLook: PageView | undefined
    function add(view: PageView): boolean {
      const page = formOn(view, files)
      const pages = forms.get(taskId) ?? []
      const now = page ? withPage(pages, page) : pages
      forms.set(taskId, now)
      // Once all is chosen, a form may have no field left.
      return page !== null && now.some(({ openedAt }) => openedAt === page.openedAt)
    }
    return {
      pages: (): FormPage[] => forms.get(taskId) ?? [],
      /**
       * Answers whether there is a form. Its agent's last look tells what stood in the fields before they were
       * filled in: an earlier entry that is put right, or nothing.
       */
      note(view: PageView, look?: PageView): boolean {
        if (look && look !== lastLook) add(look)
        lastLook = look
        return add(view)
      },
    }
  }
}
export type FormPages = ReturnType<ReturnType<typeof createFormPages>>
