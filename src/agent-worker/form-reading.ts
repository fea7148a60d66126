import { isDoor, isPromise } from '@/web/model/applications/form-words'
import { answersOf, drawnAnswer, type Filled, isField, plain, type SeenField } from './form-answers'
import type { PageNode, PageView } from './page/view'

const LONGEST_HEADING = 20
/** More in a row are the steps of the form, not the name of a group. */
const MOST_HEADINGS = 2
const isHeading = (text: string) => text.length <= LONGEST_HEADING
const SPEAKS = /\p{L}{2}/u
/** Asked to tell people from machines. */
const PUZZLE = /滑块|拼图/

export interface FormReading {
  groups: { title: string; fields: SeenField[] }[]
  /** What the page says beside its fields and the entries of its lists. */
  texts: string[]
  /** What else can be pressed, by its reference: a list drawn from plain boxes shows its choice there. */
  buttons: Map<string, string>
  /** Where each text stands among all that there is to read. */
  places: Map<string, number>
}

/** Some are closed by the answer to another one, such as an end by 至今. */
const isClosed = ({ value, states }: PageNode) => value === '' && states.includes('disabled')
const isSecret = (node: PageNode) => node.isSecret || (isField(node) && PUZZLE.test(node.name))

/** Belongs to a control: its caption, or what was chosen in it. */
function ownWords(nodes: PageNode[]) {
  const own = nodes.flatMap(({ ref, name, value, question = '' }) =>
    ref ? [name, value, question, ...value.split('、')] : [],
  )
  const said = [...new Set(own)].map(plain)
  return (words: string) => {
    // 专业排名：第 _ 名
    const text = words.replace(/\s*第$/, '')
    return said.some((one) => one.startsWith(text) || one.endsWith(text))
  }
}

const FILE = /\.(pdf|docx?|jpe?g|png|zip|rar|txt)\b/i
/** A text that is nothing but the name of a file, which may be one that only its user has. */
const FILE_NAME = /^[^，。；：、/]*[\p{L}\p{N})）_-]\.(pdf|docx?|jpe?g|png|zip|rar)$/iu

/** Many pages take a file out of its field at once, and name it beside, or in place of the field. */
function noteFile(fields: SeenField[], text: string, files: readonly string[], before = ''): void {
  const last = fields.at(-1)
  const isKnown = (name: string) => fields.some(({ value }) => value.includes(name))
  const named = files.filter((name) => text.includes(name) && !isKnown(name))
  // Two files may be called the same.
  const taken = [...new Set(named)].join('、')
  if (!taken) return
  if (last?.kind === 'file' && !last.value) last.value = taken
  else {
    const kind = 'file'
    const name = before || '附件'
    fields.push({ ref: undefined, name, value: taken, kind, isRequired: false, options: [] })
  }
}

/** Sites often have two controls for one thing: for clicks and for what is dropped, or a real and a drawn one. */
function addField(fields: SeenField[], field: SeenField): void {
  const last = fields.at(-1)
  const isSame = last?.kind === field.kind && last.name === field.name
  // A scale may have a knob for its start and one for its end.
  const isPart = isSame && last.isHeard && (!field.value || field.value === last.value)
  const isTwin = isPart || (isSame && (field.kind === 'file' || last.options.join() !== ''))
  if (!isTwin || (last.value && field.value && last.value !== field.value)) fields.push(field)
  else if (!last.value) fields[fields.length - 1] = field
}

/** Each of several words that were pressed may tell its part of the answer. */
function addDrawn(fields: SeenField[], field: SeenField): void {
  const last = fields.at(-1)
  if (field.name) fields.push(field)
  else if (last?.isHeard && !last.value.includes(field.value)) {
    last.value = `${last.value}、${field.value}`
  }
}

/** Right below the field of a file, a page names what was chosen there: its user may have done so. */
function chosenAbove(nodes: PageNode[], at: number): string[] {
  const { ref, name } = nodes[at]!
  const above = nodes[at - 1]
  return !ref && above?.role === 'file' && !above.isWaiting && FILE_NAME.test(name) ? [name] : []
}

/** What somebody promises may stand before a box that only says 同意. */
function pledgeOf([box, ...others]: PageNode[], before: string): PageNode | undefined {
  const isPledge = box?.role === 'checkbox' && others.length === 0 && isPromise(before, false)
  return isPledge && !isPromise(box.name, false) ? { ...box, name: before } : undefined
}

const TITLE = /^《.+》$/
/** Between two titles: 和, 以及. */
const LONGEST_LINK = 3

/**
 * A promise as cards tell it: its box may only say 我已阅读并同意, and the page names what is agreed to behind
 * it, or says it in a text before.
 */
function promiseInFull({ ref, name }: SeenField, nodes: PageNode[], before: string): string {
  const behind = nodes.slice(nodes.findIndex((node) => node.ref === ref) + 1)
  const isTitle = (node: PageNode) => TITLE.test(plain(node.name))
  const end = behind.findIndex(
    (node) => !isTitle(node) && (node.ref || plain(node.name).length > LONGEST_LINK),
  )
  const named = behind.slice(0, end < 0 ? undefined : end).filter(isTitle)
  const titles = new Set(named.map((node) => plain(node.name)).filter((one) => !name.includes(one)))
  const isMore = isPromise(before, false) && before.length > name.length
  return [name, ...titles, isMore ? `「${before}」` : ''].join('')
}

/** What was typed may stand right beside its field by now, one tag after the other. */
function tagsBeside(nodes: PageNode[], at: number, filled: Filled): string {
  const tags = filled.get(nodes[at]!.ref ?? '')?.value.split(/[、,，;；\s]+/) ?? []
  const wordOf = ({ name }: PageNode) => plain(name).replace(/\s*[×✕]$/, '')
  const rowOf = (some: PageNode[]) => {
    const end = some.findIndex((one) => !tags.includes(wordOf(one)) && SPEAKS.test(one.name))
    return some.slice(0, end < 0 ? undefined : end).map(wordOf)
  }
  const row = [...rowOf(nodes.slice(0, at).toReversed()), ...rowOf(nodes.slice(at + 1))]
  return tags.every((tag) => tag !== '' && row.includes(tag)) ? tags.join('、') : ''
}

/** Entries of one list stand together under its name. */
function addEntry(groups: FormReading['groups'], nodes: PageNode[], at: number): void {
  const { title, text } = nodes[at]!.entry!
  const name = plain(title) || groups.at(-1)!.title || '已填写的内容'
  if (groups.at(-1)!.title !== name) groups.push({ title: name, fields: [] })
  const { fields } = groups.at(-1)!
  fields.push({
    ref: undefined,
    name,
    value: text,
    line: text,
    kind: FILE.test(text) ? 'file' : 'text',
    isRequired: false,
    options: [],
    at,
    isEntry: true,
  })
}

/**
 * What a page asks and what stands there; null where somebody is only let in. `files` are the names of
 * those that the agent may upload.
 */
export function readForm(
  { nodes }: PageView,
  known: readonly string[],
  filled: Filled = new Map(),
): FormReading | null {
  // A page may name what is chosen before it has got it.
  const files = known.filter((name) => !nodes.some((one) => one.isWaiting && one.value === name))
  const buttons = nodes.filter((node) => node.ref && !isField(node))
  if (nodes.some(isSecret) && isDoor(buttons.map(({ name }) => plain(name)))) return null
  const isOwn = ownWords(nodes)
  const groups: FormReading['groups'] = [{ title: '', fields: [] }]
  const asked = new Set<number>()
  let texts: string[] = []
  // Some pages name a file in a field of its own, which can only be read.
  const isFileName = (node: PageNode) =>
    isField(node) && node.role !== 'file' && files.includes(node.value)
  const filesListed = new Set(nodes.filter(isFileName).map(({ entry }) => entry?.id))

  for (const [at, node] of nodes.entries()) {
    const { ref, set, entry } = node
    if (!isField(node)) {
      const named = [...files, ...chosenAbove(nodes, at)]
      noteFile(groups.at(-1)!.fields, node.name, named, texts.at(-1))
    }
    if (isFileName(node)) {
      const { name, value } = node
      const file = { ref, name: plain(name), value, kind: 'file', isRequired: false, at } as const
      addField(groups.at(-1)!.fields, { ...file, options: [] })
      continue
    }
    if (entry) {
      const isFile = filesListed.has(entry.id) || files.some((name) => entry.text.includes(name))
      if (!asked.has(entry.id) && !isFile) addEntry(groups, nodes, at)
      asked.add(entry.id)
      texts = []
      continue
    }
    const text = plain(node.name)
    if (!ref && !node.isAside && SPEAKS.test(text) && !isOwn(text)) texts.push(text)
    const isAsked = isField(node) || node.question !== undefined
    const drawn = isAsked ? undefined : drawnAnswer(node, filled, texts.at(-1) ?? '')
    if (drawn) {
      addDrawn(groups.at(-1)!.fields, { ...drawn, at })
      texts = []
    }
    if (!ref || !isAsked || isSecret(node) || isClosed(node) || (set && asked.has(set))) continue
    const heading = texts.length <= MOST_HEADINGS ? texts.findLast(isHeading) : undefined
    const isBehindList = groups.at(-1)!.fields.at(-1)?.isEntry
    const together = set ? nodes.filter((one) => one.set === set) : [node]
    const before = texts.at(-1) ?? ''
    const pledge = pledgeOf(together, before)
    if (!pledge && (heading || isBehindList)) groups.push({ title: heading ?? '', fields: [] })
    texts = []
    if (set) asked.add(set)
    for (const field of answersOf(pledge ? [pledge] : together, filled)) {
      const tags = field.kind === 'text' && !field.value ? tagsBeside(nodes, at, filled) : ''
      const told = field.kind === 'agreement' && {
        inFull: promiseInFull(field, nodes, before),
        // Whoever ticks it knows it by the box.
        ...(pledge && { options: [plain(node.name)] }),
      }
      const heard = tags && { value: tags, isHeard: true }
      addField(groups.at(-1)!.fields, { ...field, at, ...heard, ...told })
    }
  }
  return {
    groups,
    texts: nodes.flatMap((node) => (isField(node) || node.entry || !node.name ? [] : node.name)),
    places: new Map(nodes.map(({ name }, at) => [plain(name), at])),
    buttons: new Map(buttons.map(({ ref = '', name }) => [ref, plain(name)])),
  }
}
