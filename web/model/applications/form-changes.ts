import type { FilledIn, FormField, FormPage } from '@/web/model/agents/cloud-commands'
import { UNTICKED } from './form-words'
import type { SubmissionConfirmation } from './task'

/** A later page may name a file once more that stands in its field by now. */
function isNamedAgain(field: FormField, at: number, fields: readonly FormField[]): boolean {
  const isNamesake = (one: FormField) => one.name === field.name && one.value === field.value
  const hasOneContent = (one: FormField) => !field.content || one.content === field.content
  const first = fields.findIndex((one) => isNamesake(one) && hasOneContent(one))
  return field.kind === 'file' && field.value !== '' && first !== at
}

const fieldsOf = (pages: readonly FormPage[]) =>
  pages
    .flatMap(({ groups }) => groups.flatMap(({ fields }) => fields))
    .filter((field, at, fields) => !isNamedAgain(field, at, fields))
const wordsOf = (field: FormField | undefined) => field?.value || '（空）'
/** A box that nobody has ticked says as little as one that was not there; one that was ticked says yes. */
const answerOf = (field: FormField | undefined) =>
  field === undefined || field.value === UNTICKED ? '' : field.value.replace(/^已勾选$/, '是')

/** Of an entry that a site has kept, its page shows only the line, and nobody has read the rest since. */
const isSameEntry = (one: FormField, other: FormField) =>
  one.line !== undefined &&
  one.line === other.line &&
  [one, other].some(({ line, value }) => line === value)
const isSame = (one: FormField | undefined, other: FormField | undefined) =>
  answerOf(one) === answerOf(other) || Boolean(one && other && isSameEntry(one, other))

/** Where a list has grown or become shorter, what stands in both is the same. */
function withoutSame(some: readonly FormField[], others: readonly FormField[]): FormField[] {
  if (some.length === others.length) return [...some]
  const rest = [...others]
  return some.filter((field) => {
    const at = rest.findIndex((one) => isSame(one, field) && one.content === field.content)
    if (at >= 0) rest.splice(at, 1)
    return at < 0
  })
}

/** Without the entries whose answers stand in fields among the others: they go there to be put right. */
function withoutRetold(some: FormField[], others: FormField[]): [FormField[], FormField[]] {
  let rest = others
  const left = some.filter((entry) => {
    const fields = [...rest]
    const told = entry.answers?.map(({ name, value }) => {
      const at = fields.findIndex((field) => field.name === name && field.value === value)
      return at < 0 ? undefined : fields.splice(at, 1)
    })
    const isRetold = told?.every(Boolean) && !others.some((one) => isSameEntry(one, entry))
    if (isRetold) rest = fields
    return !isRetold
  })
  return [left, rest]
}

/** What a form holds otherwise than it did, in words for the user. Where its fields are grouped doesn't matter. */
export function changesIn(approved: readonly FormPage[], now: readonly FormPage[]): string[] {
  const [before, after] = withoutRetold(fieldsOf(approved), fieldsOf(now))
  const [current, old] = withoutRetold(after, before)
  const names = new Set([...old, ...current].map(({ name }) => name))
  return [...names].flatMap((name) => {
    const [one, other] = [old, current].map((all) => all.filter((field) => field.name === name))
    const [was, is] = [withoutSame(one!, other!), withoutSame(other!, one!)]
    const longer = was.length > is.length ? was : is
    return longer.flatMap((_, place) => {
      const [first, last] = [was[place], is[place]]
      // Whoever approves has declarations ticked that were still open.
      const isDeclared = first?.kind === 'agreement' && first.value === ''
      const isAnswer = isSame(first, last)
      // A site that has kept a file says only what it is called.
      const isOneFile = !first?.content || !last?.content || first.content === last.content
      if (isDeclared || (isAnswer && isOneFile)) return []
      return `${name}：${wordsOf(first)} → ${wordsOf(last)}${isAnswer ? '（同名的另一份文件）' : ''}`
    })
  })
}

const bare = (text: string) => text.replaceAll(/[^\p{L}\p{N}]/gu, '')

/**
 * What was sent otherwise than approved. An entry that its user has opened stands in fields by now, of which
 * the card has told in one line.
 */
export function sentOtherwise(approved: readonly FormPage[], now: readonly FormPage[]): string[] {
  const old = fieldsOf(approved)
  const isTold = ({ name, value }: FormField) =>
    !old.some((one) => one.name === name) &&
    old.some((one) => bare(value) !== '' && bare(one.value).includes(bare(value)))
  const news = now.map((page) => ({
    ...page,
    groups: page.groups.map((group) => ({
      ...group,
      fields: group.fields.filter((field) => !isTold(field)),
    })),
  }))
  return changesIn(approved, news)
}

/** What an agent has filled in of which a form, as far as it was read, says nothing. */
export function untoldIn(pages: readonly FormPage[], filled: readonly FilledIn[]): FilledIn[] {
  const fields = fieldsOf(pages)
  return filled.filter(({ name, value }) => {
    const isTold = (field: FormField) =>
      field.name === name ||
      field.options.includes(name) ||
      (bare(value) !== '' && bare(field.value).includes(bare(value)))
    return !fields.some(isTold)
  })
}
export const untoldText = ({ name, value }: FilledIn) => `${name}：（空） → ${value}`

const DIFFERENCES = '和你上次确认的内容有这些不同：'
/** Stands on the card that asks anew. */
export const differencesText = (changes: readonly string[]) => [DIFFERENCES, ...changes].join('\n')
export const isAskedAnew = ({ consequences = '' }: SubmissionConfirmation) =>
  consequences.includes(DIFFERENCES)

export const SENT_OTHERWISE = '提交时的内容和确认卡片有这些不同：'
/** Stands beside what has become of the application. */
export const sentText = (changes: readonly string[]) => [SENT_OTHERWISE, ...changes].join('\n')

/** To the agent, who wants to have a form sent that was approved otherwise. */
export const changedText = (changes: readonly string[]) =>
  `申请表和用户确认的内容不一样了：\n${changes.join('\n')}\n请检查后再用 request_submission_confirmation 请用户核对`

/** Stands on a card whose form is gone: its button only has that filled in again. */
export const SENDS_NOTHING = '现在点确认不会提交'
export const sendsNothing = ({ consequences = '' }: SubmissionConfirmation) =>
  consequences.includes(SENDS_NOTHING)
