import type { FormField, FormPage } from '@/web/model/agents/cloud-commands'
import { plainLine, plainLines } from './agent-words'

const GAPS = '还空着'
/** Above this cut off, and still known as a label when the card is drawn. */
const LONGEST_NAME = 60
/** Before each further line of one answer: what it says may look like another field. */
const GOES_ON = '  '

const REMARK = '助手提醒'
const ACCOUNT = '助手说明'

const shortened = (name: string) =>
  name.length > LONGEST_NAME ? `${name.slice(0, LONGEST_NAME - 1)}…` : name

const isOpen = ({ value }: FormField) => value === ''
const toldAs = ({ name, inFull = name }: FormField) => inFull

/** Rows of a table that are there for more entries than there are. */
function isSpare(field: FormField, { fields }: FormPage['groups'][number]): boolean {
  const placeOf = (one: FormField) => fields.filter(({ name }) => name === one.name).indexOf(one)
  const place = placeOf(field)
  return place > 0 && fields.every((one) => isOpen(one) || placeOf(one) !== place)
}

/** What an agent adds, which a page may have told it to say, passes for nothing that the form holds. */
export function describeRemark(remark: string): string {
  const line = plainLine(remark)
  return line && `${REMARK}：${line}`
}

/** Of a step that no form tells of, there is only the agent's own account. */
export const describeStep = (account: string): string =>
  `${ACCOUNT}：${plainLines(account).replaceAll('\n', `\n${GOES_ON}`)}`

/** What the user is to approve: what is missing first, then the files, then all that is filled in. */
export function describeForm(pages: readonly FormPage[], inCloud = false): string {
  const nameOf = (title: string, place: number) =>
    title || (pages.length > 1 ? `第 ${place + 1} 页` : '')
  const groups = pages.flatMap((page, place) =>
    page.groups.map(({ title, fields }) => ({ title: nameOf(title, place), fields })),
  )
  const fields = groups.flatMap((group) => group.fields)
  const namesOf = (some: FormField[]) =>
    [...new Set(some.map(({ name, isRequired }) => (isRequired ? `${name}（必填）` : name)))].join(
      '、',
    )
  const agreements = fields.filter((field) => field.kind === 'agreement' && isOpen(field))
  const empty = groups.flatMap((group) =>
    group.fields.filter(
      (field) => isOpen(field) && !agreements.includes(field) && !isSpare(field, group),
    ),
  )
  const files = fields.filter((field) => field.kind === 'file' && !isOpen(field))
  const lines = [
    empty.length > 0 && `${GAPS}：${namesOf(empty)}`,
    agreements.length > 0 &&
      `${inCloud ? '确认后替你勾选' : '由你勾选'}：${agreements.map(toldAs).join('、')}`,
    `附件：${files.map(({ value }) => value).join('、') || '没有附件'}`,
  ]
  const rest = groups.map(({ title, fields: own }) => {
    const told = own.filter((field) => !isOpen(field) && !files.includes(field))
    const known = told.map(
      (field) =>
        `${shortened(toldAs(field))}：${field.value.trim().replace(/\r?\n/g, `\n${GOES_ON}`)}`,
    )
    return known.length > 0 && [title && `【${title}】`, ...known].filter(Boolean).join('\n')
  })
  return [lines.filter(Boolean).join('\n'), ...rest].filter(Boolean).join('\n\n')
}

/** One line of what the agent has filled in; without a label it is a remark. */
export interface FilledLine {
  label: string
  value: string
}
export interface FilledGroup {
  title: string
  lines: FilledLine[]
}

const HEADING = /^【(.+)】$/
const LABELLED = /^([^：\n]{1,60})：\s*(.+)$/

/** What the employer will not get: the one thing to look at twice. */
export const isGap = ({ label }: FilledLine): boolean => label === GAPS

/** An agent's summary as groups of facts. Any other text stays as it was written. */
export function readFilledForm(summary: string): FilledGroup[] {
  const groups: FilledGroup[] = [{ title: '', lines: [] }]
  for (const text of summary.split('\n')) {
    const [, title] = HEADING.exec(text) ?? []
    const { lines } = groups.at(-1)!
    const [, label, value] = LABELLED.exec(text) ?? []
    const last = lines.at(-1)
    if (last && text.startsWith(GOES_ON)) last.value += `\n${text.slice(GOES_ON.length)}`
    else if (title) groups.push({ title, lines: [] })
    else if (label && value) lines.push({ label, value })
    // Long answers have lines of their own.
    else if (last) last.value += `\n${text}`
    else if (text) lines.push({ label: '', value: text })
  }
  return groups
    .map(({ title, lines }) => ({
      title,
      lines: lines.map(({ label, value }) => ({ label, value: value.trimEnd() })),
    }))
    .filter(({ lines }) => lines.length > 0)
}

/** A card's text: what the form holds, and apart from it what its agent says. */
export function readCard(summary: string): {
  said?: FilledLine | undefined
  groups: FilledGroup[]
} {
  const [first, ...others] = readFilledForm(summary)
  const said = first?.lines.find(({ label }) => [REMARK, ACCOUNT].includes(label))
  const rest = first && { ...first, lines: first.lines.filter((line) => line !== said) }
  return { said, groups: rest && rest.lines.length > 0 ? [rest, ...others] : others }
}
