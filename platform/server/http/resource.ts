import type { Context, Hono } from 'hono'
import { z } from 'zod'
import type { Session } from '@/platform/server/accounts/kinds'
import type { ServerParts } from '@/platform/server/parts'
import type { Call, CallArguments, CallTable } from '@/web/model/calls/call'
import { answerOnce } from './answer-once'
import { answer, parseInput, readBody, readQuery } from './envelope'
import { currentLogin, findLogin } from './logins'

/** Who asks. A call that is open to guests may come without a login. */
type Caller<One extends Call> = One extends { open: true }
  ? { uid: number | null; session: Session | null }
  : { uid: number; session: Session }

type Arguments<One extends Call> = Caller<One> & CallArguments<One> & { request: Request }

type Answer<One extends Call> = One extends { bytes: true }
  ? Response
  : One extends { result: infer Schema extends z.ZodType }
    ? z.input<Schema>
    : void

/** What answers each call of a table. */
export type Handlers<Table extends CallTable> = {
  [Name in keyof Table]: (
    given: Arguments<Table[Name]>,
  ) => Answer<Table[Name]> | Promise<Answer<Table[Name]>>
}

type Handle = (given: object) => unknown

export interface Route {
  call: Call
  answer: (c: Context) => Promise<Response>
}

/** One resource: a table of calls and what answers them. */
export type Resource = (parts: ServerParts) => Route[]

export const resource =
  <Table extends CallTable>(
    table: Table,
    createHandlers: (parts: ServerParts) => Handlers<Table>,
  ): Resource =>
  (parts) => {
    const handlers = createHandlers(parts) as Record<string, Handle>
    const unknown = Object.keys(handlers).find((name) => !Object.hasOwn(table, name))
    if (unknown) throw new Error(`No call is named ${unknown}`)
    return Object.entries(table).map(([name, call]) => ({
      call,
      answer: (c) => answerCall(c, parts, call, handlers[name]!),
    }))
  }

async function answerCall(c: Context, parts: ServerParts, call: Call, handle: Handle) {
  const findCaller = () => (call.open ? findLogin(c, parts) : currentLogin(c, parts))
  // Nothing of a stranger's is read.
  findCaller()
  const input = {
    ...c.req.param(),
    ...(call.query && { query: readQuery(c, call.query) }),
    ...(call.body && { body: await readBody(c, call.body) }),
    ...(call.form && { form: parseInput(call.form, await c.req.parseBody()) }),
  }
  // The account may have been deleted while a long upload was on its way.
  const session = findCaller() ?? null
  const given = { ...input, uid: session?.uid ?? null, session, request: c.req.raw }
  const result = await parts.store.together(() => handle(given))
  if (call.bytes) return result as Response
  return answer(c, call.result ?? z.null(), call.result ? result : null)
}

// Words come before names, so that `/positions/events` never counts as the position "events".
const sortKey = ({ call }: Route) => call.path.replaceAll(':', '\uFFFF')
const inOrder = (a: Route, b: Route) => (sortKey(a) < sortKey(b) ? -1 : 1)

/** The calls of all resources, whatever their order. */
export function addResources(api: Hono, parts: ServerParts, resources: Resource[]) {
  const known = new Set<string>()
  for (const { call, answer: answering } of resources
    .flatMap((one) => one(parts))
    .toSorted(inOrder)) {
    const place = `${call.method} ${call.path.replaceAll(/:\w+/g, ':')}`
    if (known.has(place)) throw new Error(`Two calls are declared as ${place}`)
    known.add(place)
    api.on(call.method, call.path, call.once ? answerOnce(parts, answering) : answering)
  }
}
