import {
  profileFieldLabel,
  type ProfileSectionKey,
  profileSectionTable,
  type LooseRecord,
  sameValue,
} from '@/web/model/profile-form'

type Entries = readonly LooseRecord[]

export interface MergedEntry {
  entry: LooseRecord
  /** Its place among the user's own entries; none for one that came from elsewhere. */
  from?: number
}

/** For each entry of `to` its earlier self in `from`. */
function pair(from: Entries, to: Entries, key: string | undefined, byPlace: boolean) {
  const pairs: (number | undefined)[] = to.map(() => undefined)
  const find = (fits: (a: LooseRecord, b: LooseRecord, i: number, j: number) => boolean) =>
    to.forEach((entry, j) => {
      if (pairs[j] !== undefined) return
      const i = from.findIndex((one, at) => !pairs.includes(at) && fits(one, entry, at, j))
      if (i >= 0) pairs[j] = i
    })
  find(sameValue)
  if (key) find((a, b) => a[key] !== undefined && sameValue(a[key], b[key]))
  if (byPlace) find((_a, _b, i, j) => i === j)
  return pairs
}

/** Both sides' changes. Where they disagree the user's own counts, and `tell` hears of it. */
function mergeRecord(
  base: LooseRecord,
  mine: LooseRecord,
  theirs: LooseRecord,
  tell: (field: string) => void,
): LooseRecord {
  const fields = new Set([...Object.keys(mine), ...Object.keys(theirs)])
  const merged = [...fields].map((field): [string, unknown] => {
    const [before, own, other] = [base[field], mine[field], theirs[field]]
    if (sameValue(own, before)) return [field, other]
    if (sameValue(other, before) || sameValue(own, other)) return [field, own]
    if (Array.isArray(own) && Array.isArray(other)) {
      const known: unknown[] = [...own, ...(Array.isArray(before) ? before : [])]
      return [field, [...own, ...other.filter((item) => !known.includes(item))]]
    }
    if (other) tell(field)
    return [field, own]
  })
  return Object.fromEntries(merged.filter(([, value]) => value !== undefined))
}

/**
 * One section as the user has it, with what has changed elsewhere since `base`: in another window,
 * or by a résumé that the server has read.
 */
export function mergeSection(
  section: ProfileSectionKey,
  { base, mine, theirs }: Record<'base' | 'mine' | 'theirs', Entries>,
): { entries: MergedEntry[]; conflicts: string[] } {
  const known = profileSectionTable[section]
  const key = 'keyField' in known ? known.keyField[0] : undefined
  const conflicts = new Set<string>()
  const tell = (field: string) => conflicts.add(profileFieldLabel(field))

  const mineBefore = pair(base, mine, key, true)
  const theirsBefore = pair(base, theirs, key, true)
  const isNew = (at: number) => theirsBefore[at] === undefined
  // What both have added may be the same thing.
  const twins = pair(
    theirs.map((entry, at) => (isNew(at) ? entry : {})),
    mine.map((entry, at) => (mineBefore[at] === undefined ? entry : {})),
    key,
    false,
  )

  const own = mine.flatMap((entry, from): MergedEntry[] => {
    const at = mineBefore[from]
    const before = at === undefined ? {} : base[at]!
    const there = at === undefined ? twins[from] : theirsBefore.indexOf(at)
    const other = there === undefined ? undefined : theirs[there]
    if (other) return [{ entry: mergeRecord(before, entry, other, tell), from }]
    // Removed elsewhere: it goes, unless the user has changed it.
    return at !== undefined && sameValue(entry, before) ? [] : [{ entry, from }]
  })
  const others = theirs.filter((entry, there) => {
    const at = theirsBefore[there]
    if (at === undefined)
      return !mine.some((_, i) => mineBefore[i] === undefined && twins[i] === there)
    return !mineBefore.includes(at) && !sameValue(entry, base[at])
  })
  return { entries: [...own, ...others.map((entry) => ({ entry }))], conflicts: [...conflicts] }
}
