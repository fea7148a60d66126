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
      return [`${method} ${path}`, new Set(places)]
    }),
)

/** Whether a hosted server has the call, and takes a value there: `quickProfile.name`. */
export function isHosted(call: string, place?: string, word?: unknown): boolean {
  const taken = hostedRequests.get(call)
  if (!taken || place === undefined) return taken !== undefined
  const names = place.split('.')
  const around = ['', ...names].map((_, at) => [...names.slice(0, at), '*'].join('.'))
  return [place, `${place}=${String(word)}`, ...around].some((one) => taken.has(one))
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
  if (!path.startsWith('/api/')) return
  const call = matchedRoutes(c)
    .map((route) => `${method} ${route.path.replace('/api', '')}`)
    .find((one) => isHosted(one))
  if (!call) throw new Refusal(404, 'Not Found')
  const isJson = raw.headers.get('Content-Type')?.includes('json')
  const body = isJson ? await raw.clone().text() : ''
  const sent = [c.req.queries(), JSON.parse(body || '{}')]
  for (const [place, value] of valuesIn(sent)) {
    if (!isHosted(call, place, value)) throw new Refusal(422, `Unrecognized: ${place}`)
  }
}
