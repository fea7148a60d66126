import type { z } from 'zod'
import { otherWordFor } from './other-words'

/** Where a value stands: in a record under its name, in a list at its number. */
interface Place {
  holder: object
  name: PropertyKey
  value: unknown
  /** Stands for a word that is not known here. */
  otherWord?: string | undefined
}

type ReadAnswer<Schema extends z.ZodType> = z.ZodSafeParseResult<z.output<Schema>> & {
  /** What had to be left out. */
  unreadable?: z.ZodError
}

/**
 * Reads an answer as far as this version understands it. A word that it doesn't know gives way to one
 * that promises nothing, where there is one. What else cannot be read counts as missing; where it is needed, the record around it does. Out of a list goes that one record alone. An `exact`
 * reading makes up only for what is missing, and leaves out nothing that was said.
 */
export function readAnswer<Schema extends z.ZodType>(
  schema: Schema,
  answer: unknown,
  { exact = false } = {},
): ReadAnswer<Schema> {
  const first = schema.safeParse(answer)
  if (first.success) return first
  const { current, placesOf, giveWay } = createDraft(answer, exact)
  let read: z.ZodSafeParseResult<z.output<Schema>> = first
  while (!read.success) {
    // Found before any of them moves: what leaves a list shifts the numbers behind it.
    const unreadable = read.error.issues.map(placesOf)
    if (!unreadable.every(giveWay)) return first
    read = schema.safeParse(current())
  }
  return { ...read, unreadable: first.error }
}

const isNothing = (value: unknown) => value === undefined || value === null

function createDraft(answer: unknown, exact: boolean) {
  const root = { answer: structuredClone(answer) }
  const untried = new Map<object, Map<PropertyKey, unknown[]>>()
  const sizes = new Map<object, number>()

  /** From the whole answer down to what the issue is about. */
  function placesOf(issue: z.core.$ZodIssue): Place[] {
    const unknownName = issue.code === 'unrecognized_keys' ? issue.keys.slice(0, 1) : []
    const places: Place[] = [{ holder: root, name: 'answer', value: root.answer }]
    for (const name of [...issue.path, ...unknownName]) {
      const holder = places.at(-1)?.value
      if (typeof holder !== 'object' || holder === null) break
      places.push({ holder, name, value: Reflect.get(holder, name) })
    }
    const last = places.at(-1)!
    last.otherWord = otherWordFor(issue, last.holder)
    return places
  }

  /** What the place has not held yet. No list at all is an empty one; other things are not. */
  function standInsFor({ holder, name, value, otherWord }: Place): unknown[] {
    const known = untried.get(holder) ?? new Map<PropertyKey, unknown[]>()
    untried.set(holder, known)
    // An answer that says something must not pass for one that says nothing.
    const empty = holder === root && !isNothing(value) ? [] : [undefined, null]
    const standIns = known.get(name) ?? [
      ...(otherWord === undefined ? [] : [otherWord]),
      ...empty,
      ...(isNothing(value) ? [[]] : []),
    ]
    known.set(name, standIns)
    return standIns
  }

  /** False when the answer as a whole cannot be read. */
  function giveWay(places: Place[]): boolean {
    for (const [depth, place] of [...places.entries()].toReversed()) {
      const { holder, name, value } = place
      if (exact && !isNothing(value)) return false
      if (Array.isArray(holder)) return leave(holder, value, depth <= 2)
      // Another part of the same record has had it give way already.
      if (Reflect.get(holder, name) !== value) return true
      const standIns = standInsFor(place)
      if (standIns.length === 0) continue
      const next = standIns.shift()
      if (next === undefined) Reflect.deleteProperty(holder, name)
      else Reflect.set(holder, name, next)
      return true
    }
    return false
  }

  /** Several records of which none can be read are no empty list to whoever asked for them. */
  function leave(list: unknown[], record: unknown, isAskedFor: boolean): boolean {
    const size = sizes.get(list) ?? list.length
    sizes.set(list, size)
    const at = list.indexOf(record)
    if (at !== -1) list.splice(at, 1)
    return !isAskedFor || size === 1 || list.length > 0
  }

  return { current: () => root.answer, placesOf, giveWay }
}
