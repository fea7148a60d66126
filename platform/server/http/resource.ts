import type { Context, Hono } from 'hono'
import { z } from 'zod'
import type { Session } from '@/platform/server/accounts/kinds'
import type { ServerParts } from '@/platform/server/parts'
import type { Call, CallArguments, CallTable } from '@/web/model/calls/call'
import { answerOnce } from './answer-once'
import { bodyLimit } from './body-limit'
import { answerText, parseInput, readBody, readQuery, textReply } from './envelope'
import { currentLogin, findLogin } from './logins'

/** Who asks. A call that is open to guests may come without a login. */
type Caller<One extends Call> = One extends { open: true }
  ? { uid: number | null; session: Session | null }
  : { uid: number; session: Session }

type Arguments<One extends Call> = Caller<One> &
  CallArguments<One> & { request: Request } & (One extends { form: z.ZodType }
    ? { bytes: Uint8Array<ArrayBuffer> }
    : unknown)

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

/** Hears an answer while what it tells of can still be taken back. */
export type NoteAnswer = (text: string) => void

export interface Route {
  call: Call
  answer: (c: Context, note?: NoteAnswer) => Promise<Response>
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
      answer: (c, note) => answerCall(c, parts, call, handlers[name]!, note),
    }))
  }

/** The form with the bytes of its file, so that whatever takes it can do so at once. */
async function readForm(c: Context, schema: z.ZodType) {
  const form = parseInput(schema, await c.req.parseBody())
  const file = Object.values(form as object).find((field) => field instanceof Blob)
  return { form, bytes: new Uint8Array((await file?.arrayBuffer()) ?? []) }
}

async function answerCall(
  c: Context,
  parts: ServerParts,
  call: Call,
  handle: Handle,
  note: NoteAnswer = () => {},
) {
  const findCaller = () => (call.open ? findLogin(c, parts) : currentLogin(c, parts))
  // Nothing of a stranger's is read.
  findCaller()
  const input = {
    ...c.req.param(),
    ...(call.query && { query: readQuery(c, call.query) }),
    ...(call.body && { body: await readBody(c, call.body) }),
    ...(call.form && (await readForm(c, call.form))),
  }
  // The account may have been deleted while a long upload was on its way.
  const session = findCaller() ?? null
  const given = { ...input, uid: session?.uid ?? null, session, request: c.req.raw }
  if (call.bytes) return (await parts.store.together(() => handle(given))) as Response
  const tell = (result: unknown) => {
    const text = answerText(c, call.result ?? z.null(), call.result ? result : null)
    note(text)
    return text
  }
  const text = await parts.store.together(() => {
    const result = handle(given)
    return result instanceof Promise ? result.then(tell) : tell(result)
  })
  return textReply(c, text)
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
    const limit = bodyLimit(call)
    api.on(
      call.method,
      call.path,
      limit,
      call.once ? answerOnce(parts, answering) : (c: Context) => answering(c),
    )
  }
}
