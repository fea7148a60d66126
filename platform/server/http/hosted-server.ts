import type { MiddlewareHandler } from 'hono'
import { refuseUnknown } from './hosted-requests'

/** What only this server says. */
const OWN_WORDS = [
  'heedsWords',
  'isByOthers',
  'isFromPicture',
  'keepAs',
  'keepSiteLogins',
  'readsPictures',
  'shareTier',
  'simulatesMail',
]

/** Named by what they are about: a further name would be a further answer. */
const ENTRIES = ['answers', 'experiments']

/** Acts whose answer pages can do without. */
const ACTS =
  /^(PATCH \/user\/settings|PUT \/profiles\/\d+|PATCH \/apply\/tasks\/[^/]+\/details|POST \/apply\/tasks\/[^/]+\/(message|close)|POST \/.+\/browser\/desktop)$/

/** A later version's record, of which this one understands nothing. */
const oddRecord = { kind: 'unheard-of', type: 'unheard-of' }

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const withoutOwnWords = (body: unknown): unknown =>
  JSON.parse(JSON.stringify(body, (name, part) => (OWN_WORDS.includes(name) ? undefined : part)))

/** Says nothing where it said null, more than was asked for, and what kind a record is in a new word. */
function loosened(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(loosened)
  if (!isRecord(value)) return value
  const said = Object.entries(value).filter(([, part]) => part !== null)
  const parts = said.map(([name, part]) => {
    if (name === 'kind') return [name, 'unheard-of']
    return [name, ENTRIES.includes(name) ? part : loosened(part)]
  })
  return { ...Object.fromEntries(parts), news: 1 }
}

const withOddRecord = (list: unknown) => (Array.isArray(list) ? [oddRecord, ...list] : list)

function loosenedResult(call: string, result: unknown): unknown {
  if (ACTS.test(call)) return null
  if (Array.isArray(result)) return withOddRecord(loosened(result))
  if (!isRecord(result) || !('items' in result)) return loosened(result)
  return { ...(loosened(result) as object), items: withOddRecord(loosened(result['items'])) }
}

/**
 * Lets tests meet another server that keeps to the same calls. It refuses and doesn't say what only this one
 * knows; a loose one answers less exactly, too.
 */
export function createHostedServer(isStrict = false) {
  let isLoose = false

  const middleware: MiddlewareHandler = async (c, next) => {
    // The server's own agents, which ask like a program, understand it.
    const isOther = (isStrict || isLoose) && c.req.header('User-Agent') !== 'node'
    if (isOther) await refuseUnknown(c)
    await next()
    if (!isOther || !c.res.headers.get('Content-Type')?.includes('json')) return
    const { status, ok } = c.res
    const body = withoutOwnWords(await c.res.json()) as { code: unknown; result: unknown }
    if (!isLoose) c.res = Response.json(body, { status })
    // A refusal with a name of its own is known by that alone.
    else if (!ok)
      c.res = Response.json(body, { status: typeof body.code === 'string' ? 200 : status })
    else {
      const call = `${c.req.method} ${c.req.path.replace(/^\/api(?=\/)/, '')}`
      const result = loosenedResult(call, body.result)
      c.res = Response.json({ code: 200, success: true, result })
    }
  }

  return { middleware, loosen: () => void (isLoose = true) }
}

export type HostedServer = ReturnType<typeof createHostedServer>
