import type { Call, CallInput } from './call'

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

/** The request that a call stands for, for clients that carry it themselves. */
export function callRequest<One extends Call>(call: One, input: CallInput<One>) {
  const { body, ...ids } = input as Record<string, unknown>
  return { method: call.method, route: callPath(call, ids), ...(body !== undefined && { body }) }
}
