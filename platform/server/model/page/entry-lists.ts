import type { Step } from '@/platform/server/model/chat-request'
import { isRecord, type LooseRecord } from '@/web/model/profile-form'
import { ADDS, NONE } from './form-entries'
import { type Control, type FormPage, isField } from './form-page'

/** One school or job as a form lists it, with buttons of its own. */
export interface Entry {
  /** Names it, before its buttons. */
  head: string
  /** What stands behind them: what was done there, and what the site misses. */
  more: string[]
  edit: Control
  remove?: Control
  /** All that it tells stands before its buttons: the rest is to be seen in its dialog only. */
  isBrief: boolean
}

export interface EntryList {
  title: string
  add: Control
  entries: Entry[]
  /** It says so itself; others have fields for each entry in the form. */
  isEmpty: boolean
}

/** Its entries are texts; other lists have their fields in the form itself. */
export const isOfTexts = ({ entries, isEmpty }: EntryList): boolean => isEmpty || entries.length > 0

export const EDITS = /^(编辑|修改)$/
export const REMOVES = /^(删除|移除)$/
const LACKS = /^(待补充|待完善|缺少|信息不完整)/
export const isLacking = ({ more }: Entry): boolean => more.some((line) => LACKS.test(line))

const BLANK = /^([-—–]+|未填写?|未完善|请完善.*)$/

/** Behind the button of a part stands what it holds, and something is missing there. */
export function hasGaps({ text }: FormPage, { ref, name }: Control): boolean {
  if (!EDITS.test(name.trim())) return false
  const lines = text.split('\n')
  const behind = lines.slice(lines.findIndex((line) => line.startsWith(`[${ref}] `)) + 1)
  const end = behind.findIndex((line) => !line.startsWith('- '))
  const own = behind.slice(0, end < 0 ? undefined : end).map((line) => line.slice(2))
  return own.some((line) => BLANK.test(line) || LACKS.test(line))
}

const titleOf = ({ name }: Control, above = '') =>
  name.replace(ADDS, '').trim() || above.replaceAll(/[*✱\s]/g, '')

/** Between its heading and its button stands nothing but the heads of a table, and no fields behind that: an entry has several. */
function isBareAt(lines: string[], at: number, title: string): boolean {
  const heading = lines.slice(0, at).findLastIndex((line) => bare(line) === bare(title))
  const isHead = (line: string) => /^- \D+$/.test(line)
  return (
    heading >= 0 &&
    lines.slice(heading + 1, at).every(isHead) &&
    !lines.slice(at + 1, at + 3).every((line) => /^\[\S+\] (textbox|combobox|radio)/.test(line))
  )
}

/** The lists of a form whose entries are texts, each written in a dialog. Their button stands above or below. */
export function entryListsOn({ text, controls }: FormPage): EntryList[] {
  const lines = text.split('\n')
  const controlAt = (line: string) => controls.find(({ ref }) => line.startsWith(`[${ref}] `))
  const lists = lines.flatMap((line, at): (EntryList & { at: number })[] => {
    const add = controlAt(line)
    if (!add || !ADDS.test(add.name.trim())) return []
    const above = lines[at - 1] ?? ''
    const title = titleOf(add, above.startsWith('- ') ? above.slice(2) : '')
    const isEmpty =
      [above, lines[at + 1] ?? ''].some((one) => NONE.test(one)) ||
      isBareAt(lines, at, title) ||
      !controls.some(isField)
    return [{ title, add, entries: [], isEmpty, at }]
  })
  let list: (typeof lists)[number] | undefined
  let texts: string[] = []
  for (const [at, line] of lines.entries()) {
    const headed = lists.find((one) => one.at > at && bare(one.title) === bare(line))
    const control = controlAt(line)
    if (line.startsWith('- ') && !headed) texts.push(line.slice(2))
    if (!headed && !control) continue
    const name = control?.name.trim() ?? ''
    const last = list?.entries.at(-1)
    if (EDITS.test(name) && list) {
      const isBrief = list.at > at
      const head = isBrief ? texts.splice(0).join(' ') : (texts.pop() ?? '')
      last?.more.push(...texts)
      list.entries.push({ head, more: [], edit: control!, isBrief })
    } else if (last && REMOVES.test(name) && texts.length === 0) last.remove = control!
    else last?.more.push(...texts)
    list = headed ?? lists.find((one) => one.at === at) ?? list
    texts = []
  }
  return lists
}

/** Where a profile holds what a list is about, and by what an entry is known. */
const sections: [RegExp, string, string[]][] = [
  [/教育|学历|学习/, 'education_background', ['school', 'major']],
  [/项目/, 'project_experience', ['project_name', 'role']],
  [/实习|工作|实践/, 'work_experience', ['company', 'position']],
]
const TEXTS = ['job_description', 'project_description']

export const bare = (text: unknown): string =>
  (typeof text === 'string' ? text : '').normalize('NFKC').replaceAll(/[^\p{L}\p{N}]/gu, '')

/** An entry of the profile that belongs into a list. */
export interface Known {
  section: string
  row: number
  name: string
  record: LooseRecord
  names: string[]
}

/** Where a form has a list for internships and another for jobs, each gets its own. */
function isOfKind({ experience_type: type }: LooseRecord, title: string, lists: EntryList[]) {
  const others = lists.map((list) => list.title).filter((one) => one !== title)
  if (/实习/.test(title) === /工作/.test(title)) return true
  if (/实习/.test(title)) return type === 'internship' || !others.some((one) => /工作/.test(one))
  return type !== 'internship' || !others.some((one) => /实习/.test(one))
}

/** What the profile has for a list, in its order. */
export function knownFor(title: string, profile: object, lists: EntryList[]): Known[] {
  const [, section = '', names = []] = sections.find(([asked]) => asked.test(title)) ?? []
  const held = (profile as LooseRecord)[section]
  return (Array.isArray(held) ? held : []).flatMap((record: unknown, row): Known[] => {
    const name = isRecord(record) ? record[names[0]!] : undefined
    const isMeant = isRecord(record) && isOfKind(record, title, lists)
    return isMeant && typeof name === 'string' && name !== ''
      ? [{ section, row, name, record, names }]
      : []
  })
}

const tells = (text: string, value: unknown) => bare(value) !== '' && text.includes(bare(value))

/** How surely a text is about an entry: its name, or both its months. */
function likeness(text: string, { record, names }: Known): number {
  const [name = '', also = ''] = names
  const isTold = (key: string) => Number(tells(bare(text), record[key]))
  return 2 * isTold(name) + isTold(also) + isTold('start_time') + isTold('end_time')
}
const SURE = 2

/** Which entry of the profile each text is about, the surest first. */
export function pairsOf<T>(
  items: readonly T[],
  textOf: (item: T) => string,
  known: readonly Known[],
): Map<T, Known> {
  const pairs = new Map<T, Known>()
  const all = items
    .flatMap((item) => known.map((one) => ({ item, one, score: likeness(textOf(item), one) })))
    .filter(({ score }) => score >= SURE)
    .toSorted((a, b) => b.score - a.score)
  for (const { item, one } of all) {
    if (!pairs.has(item) && ![...pairs.values()].includes(one)) pairs.set(item, one)
  }
  return pairs
}

const EDGE = /[\s|·/、~-]/

/** Said by itself: "触电新闻，短视频编导（" is what a site has made of a name. */
function stands(text: string, value: unknown): boolean {
  const [whole, part] = [text, typeof value === 'string' ? value : ''].map((one) =>
    one.normalize('NFKC').replaceAll(/\s+/g, ' ').trim(),
  ) as [string, string]
  const at = whole.indexOf(part)
  const isEdge = (letter = ' ') => EDGE.test(letter)
  return at >= 0 && isEdge(whole[at - 1]) && isEdge(whole[at + part.length])
}

/** Whether a list shows an entry as the profile has it. */
export function isShownRight(entry: Entry, { record, names }: Known): boolean {
  const isTold = (key: string) => !bare(record[key]) || stands(entry.head, record[key])
  const texts = TEXTS.map((key) => bare(record[key])).filter(Boolean)
  const isTextRight = entry.isBrief || texts.every((text) => text === bare(entry.more[0]))
  return !isLacking(entry) && isTextRight && [...names, 'start_time', 'end_time'].every(isTold)
}

/** Whether an entry has been written since the turn began: some lists tell less of it. */
export const isWritten = (steps: readonly Step[], { name }: Known): boolean =>
  steps.some(({ input }) => JSON.stringify(input).includes(`"value":${JSON.stringify(name)}`))
