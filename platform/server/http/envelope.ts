import type { Context } from 'hono'
import { z } from 'zod'

export interface RefusalDetails {
  /** 'JOB_NOT_OPEN' and the like; the status when nothing finer is known. */
  code?: string | number
  /** Further members of the body, such as `retryAfter`. */
  more?: Record<string, unknown>
}

/** Thrown anywhere below a route; leaves as a refusal with a true HTTP status. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly details: RefusalDetails = {},
  ) {
    super(message)
  }
}

export function refusalResponse({ status, message, details }: Refusal) {
  const body = { ...details.more, code: details.code ?? status, message, success: false }
  return Response.json(body, { status })
}

/** An answer of ours that its record does not know: a fault of the server, never of the caller. */
export class DriftedAnswer extends Error {
  constructor(call: string, error: z.ZodError) {
    super(`${call} answers what its record does not allow:\n${z.prettifyError(error)}`)
  }
}

/** Every result leaves through its record, so that a drifting contract fails at once. */
export function answerText({ req }: Context, schema: z.ZodType, value: unknown): string {
  const checked = schema.safeParse(value)
  if (!checked.success) throw new DriftedAnswer(`${req.method} ${req.path}`, checked.error)
  return JSON.stringify({ code: 0, message: '', success: true, result: checked.data ?? null })
}

export const textReply = (c: Context, text: string) =>
  c.body(text, 200, { 'Content-Type': 'application/json' })

export const answer = <Schema extends z.ZodType>(
  c: Context,
  schema: Schema,
  value: z.input<Schema>,
) => textReply(c, answerText(c, schema, value))

/** For calls whose result nobody reads. */
export const done = (c: Context) => answer(c, z.null(), null)

export async function readBody<Schema extends z.ZodType>(c: Context, schema: Schema) {
  const body: unknown = await c.req.json().catch(() => ({}))
  return parseInput(schema, body)
}

/** A list stands in the address once for each of its elements. */
export function readQuery<Schema extends z.ZodType>(c: Context, schema: Schema) {
  const fields = Object.entries(c.req.queries())
  const values = fields.map(([name, all]) => [name, all.length > 1 ? all : all[0]])
  return parseInput(schema, Object.fromEntries(values))
}

/** Refuses what the record does not allow, with the record's own words. */
export function parseInput<Schema extends z.ZodType>(
  schema: Schema,
  value: unknown,
): z.output<Schema> {
  const checked = schema.safeParse(value)
  if (checked.success) return checked.data
  const { formErrors, fieldErrors } = z.flattenError(checked.error)
  throw new Refusal(422, checked.error.issues[0]?.message ?? '请求内容不正确', {
    more: { errors: { ...fieldErrors, ...(formErrors.length ? { '': formErrors } : {}) } },
  })
}
