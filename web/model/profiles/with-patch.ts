import { isRecord } from '@/web/model/profile-form'

/** Records are merged, lists and plain values replaced. */
export function withPatch(known: unknown, patch: unknown): unknown {
  if (!isRecord(known) || !isRecord(patch)) return patch
  const changes = Object.entries(patch).map(([key, value]) => [key, withPatch(known[key], value)])
  return { ...known, ...Object.fromEntries(changes) }
}
