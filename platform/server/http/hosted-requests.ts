import type { Context } from 'hono'
import { matchedRoutes } from 'hono/route'
import { Refusal } from './envelope'
import lines from './hosted-requests.txt?raw'

/**
 * All that a hosted server takes, if only to ignore it: for each call the places of its values, and the
 * words that may stand there. A star stands for anything.
 */
const hostedRequests = new Map(
  lines
    .trim()
    .split('\n')
    .map((line) => {
      const [method, path, ...places] = line.split(' ')
      const records = places.flatMap((place) =>
        [...place.matchAll(/\./g)].map(({ index }) => place.slice(0, index + 1)),
      )
      return [`${method} ${path}`, new Set([...places, ...records])]
    }),
)

export const isHosted = (call: string): boolean => hostedRequests.has(call)

/** What a hosted server refuses of a value at `quickProfile.name`: its word, its place, or a record around it. */
export function refusedOf(call: string, place: string, word?: string): string | undefined {
  const taken = hostedRequests.get(call)
  let record = ''
  for (const name of place.split('.')) {
    if (taken?.has(`${record}*`)) return undefined
    record += `${name}.`
    if (record.length <= place.length && !taken?.has(record)) return record.slice(0, -1)
  }
  const worded = word === undefined ? place : `${place}=${word}`
  return [place, worded, `${record}*`].some((one) => taken?.has(one)) ? undefined : worded
}

function* valuesIn(part: unknown, place = ''): Generator<[place: string, value: unknown]> {
  if (typeof part !== 'object') yield [place, part]
  else {
    for (const [name, value] of Object.entries(part ?? {})) {
      yield* valuesIn(value, Array.isArray(part) ? place : place + (place && '.') + name)
    }
  }
}

/** Refuses, as a hosted server does, what it doesn't know. */
export async function refuseUnknown(c: Context): Promise<void> {
  const { method, path, raw } = c.req
  // The desktop client asks below no folder.
  if (!path.startsWith('/api/') && !raw.headers.has('Authorization')) return
  const call = matchedRoutes(c)
    .map((route) => `${method} ${route.path.replace('/api', '')}`)
    .find(isHosted)
  if (!call) throw new Refusal(404, 'Not Found')
  const isJson = raw.headers.get('Content-Type')?.includes('json')
  const body = isJson ? await raw.clone().text() : ''
  for (const [place, value] of valuesIn([c.req.queries(), JSON.parse(body || '{}')])) {
    const refused = refusedOf(call, place, String(value))
    if (refused) throw new Refusal(422, `Unrecognized: ${refused}`)
  }
}
