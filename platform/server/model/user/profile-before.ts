import { profileNewsLine } from '@/web/model/agents/model-texts'
import { isRecord } from '@/web/model/profile-form'

const CHANGED = new RegExp(
  `^${profileNewsLine(String.raw`([\w.]+)`, String.raw`("(?:[^"\\]|\\.)*")`, '"')}`,
  'gm',
)

function withLeaf(value: unknown, [key, ...rest]: string[], leaf: string): unknown {
  if (key === undefined) return leaf
  if (Array.isArray(value))
    return value.map((one, at) => (String(at) === key ? withLeaf(one, rest, leaf) : one))
  const record = isRecord(value) ? value : {}
  return { ...record, [key]: withLeaf(record[key], rest, leaf) }
}

/** What the form was last filled in from, where its user has changed their profile since. */
export function profileBefore(system: string, profile: object): object | undefined {
  const changes = [...system.matchAll(CHANGED)]
  if (changes.length === 0) return undefined
  return changes.reduce<object>(
    (known, [, path = '', was = '']) =>
      withLeaf(known, path.split('.'), JSON.parse(was) as string) as object,
    profile,
  )
}
