import { randomUUID } from 'node:crypto'
import type { SeenField } from './form-answers'
import {
  fieldsIn,
  type Groups,
  isTelling,
  linesOf,
  type Part,
  plainOf,
  type SeenPage,
  shareOf,
  tells,
  without,
} from './seen-page'

/** Those parts that the page has still, and the texts in which it may tell of another one. */
export function stillOn(now: SeenPage, parts: Part[], before: readonly string[]) {
  let rest = now.texts
  const still = parts.filter(({ told }) => {
    const isTold = without(told, rest).length === 0
    if (isTold) rest = without(rest, told)
    return isTold
  })
  const lines = linesOf(now).map(({ value }) => value)
  // What stands in a field still may be repeated anywhere.
  const answers = plainOf(now).map(({ value }) => value)
  return {
    still,
    texts: [
      ...rest.filter((text) => lines.includes(text)),
      ...without(now.texts, [...before, ...answers]),
    ],
  }
}

/** The line of a list that tells most of what was written, or several texts that do so together. */
export function tellersOf(written: Groups, texts: string[]): string[] {
  const telling = fieldsIn(written).filter(isTelling)
  const counted = texts
    .map((text) => ({ text, told: telling.filter((field) => tells(text, field)) }))
    .filter(({ told }) => told.length > 0)
    .toSorted((one, other) => other.told.length - one.told.length)
  const isMost = (told: SeenField[]) => told.length * 2 >= telling.length
  if (!isMost([...new Set(counted.flatMap(({ told }) => told))])) return []
  const [best] = counted
  return best && isMost(best.told) ? [best.text] : counted.map(({ text }) => text)
}

/** What has left its fields, and where. */
export interface Written {
  groups: Groups
  /** By which texts its page tells of it now. */
  told: string[]
  /** The parts of that page before; of them, those that are there still, and those that stood in fields. */
  parts: Part[]
  still: Part[]
  open: string[]
}

/** The part that was opened to be put right. */
export function originOf({ groups, told, parts, still, open }: Written): Part | undefined {
  const fields = fieldsIn(groups)
  const isOpened = (part: Part) =>
    open.includes(part.id) &&
    fieldsIn(part.groups).some(({ name }) => fields.some((one) => one.name === name))
  // Its user may have begun before it was seen.
  const isMostlySame = (part: Part) => shareOf(fieldsIn(part.groups), fields) > 0.5
  return parts.find(isOpened) ?? (told.length === 0 ? still.find(isMostlySame) : undefined)
}

/** With what was written: an entry, new or put right, or a part that was folded away. */
export function withPart(written: Written): Part[] {
  const { groups, told, parts, still } = written
  const origin = originOf(written)
  const isAsBefore = told.length === 0 && origin !== undefined && still.includes(origin)
  const part = { id: randomUUID(), groups, told: isAsBefore ? origin.told : told }
  if (!origin) return [...still, part]
  return parts.flatMap((one) => (one === origin ? part : still.includes(one) ? one : []))
}
