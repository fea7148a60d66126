import { UNTICKED } from '@/web/model/applications/form-words'
import type { SeenField } from './form-answers'
import type { FormReading } from './form-reading'
import type { Unpressed } from './unpressed'

export type Groups = FormReading['groups']

/** What was filled in and is out of sight by now: an entry of a list, or a part that was folded away. */
export interface Part {
  id: string
  groups: Groups
  /** The texts by which its page tells of an entry. */
  told: string[]
}

/** A page of the form, or a step of it, as it was last seen. */
export interface SeenPage {
  id: string
  title: string
  groups: Groups
  /** Its address without what changes from visit to visit. */
  place: string
  openedAt: number
  /** What has led to another page. */
  leftBy?: string | undefined
  /** What it says beside its fields, and what of that is no answer. */
  texts: string[]
  frame: string[]
  parts: Part[]
  /** Parts that stand in fields again. */
  open: string[]
  unpressed?: Unpressed[]
}

/** Of two views that have so many names in common, one shows the other's page drawn anew. */
const MOSTLY_SAME = 0.6

export const fieldsIn = (groups: Groups) => groups.flatMap(({ fields }) => fields)
export const plainOf = ({ groups }: Pick<SeenPage, 'groups'>) =>
  fieldsIn(groups).filter(({ isEntry }) => !isEntry)
export const linesOf = ({ groups }: Pick<SeenPage, 'groups'>) =>
  fieldsIn(groups).filter(({ isEntry }) => isEntry)

export const only = (groups: Groups, isKept: (field: SeenField) => boolean): Groups =>
  groups
    .map(({ title, fields }) => ({ title, fields: fields.filter(isKept) }))
    .filter(({ fields }) => fields.length > 0)
export const each = (groups: Groups, change: (field: SeenField) => SeenField): Groups =>
  groups.map(({ title, fields }) => ({ title, fields: fields.map(change) }))

export const bare = (text: string) => text.normalize('NFKC').replaceAll(/[^\p{L}\p{N}]/gu, '')
export const isAnswered = ({ value }: SeenField) => value !== '' && value !== UNTICKED
export const tells = (text: string, { value }: SeenField) => bare(text).includes(bare(value))
/** What a text says beside these answers and their names. */
export const untoldOf = (text: string, answers: SeenField[]): string =>
  answers
    .flatMap(({ name, value }) => [bare(value), bare(name)])
    .filter(Boolean)
    .toSorted((one, other) => other.length - one.length)
    .reduce((left, one) => left.replaceAll(one, ' '), bare(text))
/** Numbers and single signs stand in many texts. */
export const isTelling = (field: SeenField) =>
  isAnswered(field) && /text|choice|date/.test(field.kind) && /\p{L}{2}/u.test(field.value)

const isSame = (one: SeenField) => (other: SeenField) =>
  one.name === other.name && one.value === other.value
/** How much of what some say the others say, too. */
export const shareOf = (some: SeenField[], others: SeenField[]) =>
  some.filter((one) => others.some(isSame(one))).length / some.length

export const namesOf = (fields: SeenField[]) => fields.map(({ name }) => name)
export const isOneField = (one: SeenField) => (other: SeenField) =>
  one.ref === other.ref && one.name === other.name

/** Whether most names are the same. */
export function isLike(some: SeenField[], others: SeenField[]): boolean {
  const [one, other] = [some, others].map((all) => new Set(namesOf(all)))
  const shared = [...one!].filter((name) => other!.has(name))
  return 2 * shared.length > (one!.size + other!.size) * MOSTLY_SAME
}

export const answersOn = ({ groups, parts }: SeenPage) =>
  fieldsIn([...groups, ...parts.flatMap((part) => part.groups)]).filter(isAnswered)

/** Each of the others takes one like it along. */
export function without(some: readonly string[], others: readonly string[]): string[] {
  const rest = [...others]
  return some.filter((one) => {
    const at = rest.indexOf(one)
    if (at >= 0) rest.splice(at, 1)
    return at < 0
  })
}
const isWithin = (some: string[], others: string[]) =>
  some.length > 0 && without(some, others).length === 0

/** Whether two views show one page of the form. */
export function isSamePage(old: SeenPage, now: SeenPage): boolean {
  const [before, after] = [plainOf(old), plainOf(now)]
  const isOneVisit = old.openedAt === now.openedAt
  const refs = new Set(before.map(({ ref }) => ref))
  const shared = after.filter(({ ref }) => ref !== undefined && refs.has(ref)).length
  const fewest = Math.min(before.length, after.length)
  if (isOneVisit && shared > 0 && shared * 2 >= fewest) return true
  if (old.place !== now.place) return false
  const folded = old.parts.flatMap(({ groups, told }) => (told.length > 0 ? [] : fieldsIn(groups)))
  if (isLike(before, after) || isLike([...before, ...folded], after)) return true
  // A step that has little but a list goes by its entries, or by all that stands around them.
  const told = [
    ...linesOf(old).map(({ value }) => value),
    ...old.parts.flatMap((part) => part.told),
  ]
  const isInSight = told.every((text) => now.texts.includes(text))
  const isOneList = told.length > 0 && isInSight
  const isOneFrame = isWithin(old.frame, now.frame) || isWithin(now.frame, old.frame)
  if (!isOneList && !isOneFrame) return false
  if (before.length === after.length) return fewest === 0
  const [less, more] = [before, after].toSorted((one, other) => one.length - other.length)
  // A dialog over a list leaves it in sight; a page of its own for an entry doesn't.
  const isBeside = after.length < before.length || isInSight
  const isKnown = isOneList || isOneVisit || old.openedAt === 0
  return isKnown && isBeside && namesOf(less!).every((name) => namesOf(more!).includes(name))
}
