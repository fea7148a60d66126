import type { MiddlewareHandler } from 'hono'
import { refuseUnknown } from './hosted-requests'

/** What only this server says. */
const OWN_WORDS = [
  'isAsked',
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

/** Says nothing where it said null, more than was asked for, and what kind a record is in a new word. */
function loosened(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(loosened)
  if (!isRecord(value)) return value
  const said = Object.entries(value).filter(
    ([name, part]) => part !== null && !OWN_WORDS.includes(name),
  )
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

/** Lets tests meet a server that keeps to the same calls, but answers them less exactly. */
export function createLooseAnswers() {
  let isOn = false

  const middleware: MiddlewareHandler = async (c, next) => {
    const call = `${c.req.method} ${c.req.path.replace(/^\/api(?=\/)/, '')}`
    // The server's own agents, which ask like a program, understand it.
    const isLoose = isOn && c.req.header('User-Agent') !== 'node'
    if (isLoose) await refuseUnknown(c)
    await next()
    if (!isLoose || !c.res.headers.get('Content-Type')?.includes('json')) return
    const { status } = c.res
    const body = (await c.res.json()) as { code: unknown; result: unknown }
    // A refusal with a name of its own is known by that alone.
    if (!c.res.ok) {
      c.res = Response.json(body, { status: typeof body.code === 'string' ? 200 : status })
      return
    }
    const { result } = body
    c.res = Response.json({ code: 200, success: true, result: loosenedResult(call, result) })
  }

  return { middleware, turnOn: () => void (isOn = true) }
}

export type LooseAnswers = ReturnType<typeof createLooseAnswers>
