import type { Call } from './call'

/**
 * Makes an id one encoded segment. Requests carry the visitor's login, so an id from an address must
 * never be able to name another operation.
 */
export function pathSegment(id: string | number | undefined): string {
  const text = String(id ?? '')
  if (text === '' || text === '.' || text === '..') throw new Error('链接无效')
  return encodeURIComponent(text)
}

/** The call's path with its ids in place. */
export const callPath = ({ path }: Call, ids: Record<string, unknown>): string =>
  path.replace(/:(\w+)/g, (_, name: string) =>
    pathSegment(ids[name] as string | number | undefined),
  )
