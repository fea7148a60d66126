import type { z } from 'zod'

/**
 * A call of the server, declared once: the server's routes, the pages' API modules and the desktop
 * client derive their types and checks from it.
 */
export interface Call {
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** Below the API's base; `:id` stands for one segment. */
  path: `/${string}`
  /** Answered without a login. */
  open?: true
  query?: z.ZodType
  body?: z.ZodType
  /** An upload: the fields, files among them, travel as a multipart form. */
  form?: z.ZodType
  /** Brings more than texts: a file, pictures, a recording. */
  heavy?: true
  /** Left out when nobody reads the answer. */
  result?: z.ZodType
  /** The answer is edited and sent back, so nothing of it may be left out unseen. */
  exact?: true
  /** A file or a stream comes back, not a record. */
  bytes?: true
  /** Makes or ends something: asked again after a lost answer, it is answered as the first time. */
  once?: true
  /** How many milliseconds a caller waits; 10,000 when not said. */
  patience?: number
}
export type CallTable = Readonly<Record<string, Call>>

/** What a call that is made `once` is known by. */
export const onceHeader = 'Idempotency-Key'

/** The names in a path: `'id' | 'eventId'` for `/positions/:id/events/:eventId`. */
export type PathNames<Path extends string> = Path extends `${string}:${infer Name}/${infer Rest}`
  ? Name | PathNames<Rest>
  : Path extends `${string}:${infer Name}`
    ? Name
    : never

/** Texts on their way, so a caller gives what the server will read out of them. */
type Fields<Schema extends z.ZodType> = {
  [Name in keyof z.input<Schema>]: Name extends keyof z.output<Schema>
    ? z.output<Schema>[Name]
    : never
}

/** What a caller hands over. */
export type CallInput<One extends Call> = Record<PathNames<One['path']>, string | number> &
  (One extends { query: infer Schema extends z.ZodType }
    ? object extends Fields<Schema>
      ? { query?: Fields<Schema> }
      : { query: Fields<Schema> }
    : unknown) &
  (One extends { body: infer Schema extends z.ZodType } ? { body: z.input<Schema> } : unknown) &
  (One extends { form: infer Schema extends z.ZodType } ? { form: Fields<Schema> } : unknown)

/** What a caller gets. */
export type CallResult<One extends Call> = One extends { bytes: true }
  ? Blob
  : One extends { result: infer Schema extends z.ZodType }
    ? z.output<Schema>
    : void

/** What arrives at the server, checked. */
export type CallArguments<One extends Call> = Record<PathNames<One['path']>, string> & {
  [
    Part in 'query' | 'body' | 'form' as One extends Record<Part, z.ZodType> ? Part : never
  ]: One extends Record<Part, infer Schema extends z.ZodType> ? z.output<Schema> : never
}

/** Something the server tells pages unasked, over the one event stream. */
export interface Push {
  /** A word, or a word and `:*` when it concerns one record, whose id then stands in the star's place. */
  channel: string
  event: string
  payload: z.ZodType
}
export type PushTable = Readonly<Record<string, Push>>
