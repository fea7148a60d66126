import { z } from 'zod'

const MESSAGE_LENGTH = 300

/** What every answer of the server is wrapped in; one that cannot be read counts as empty. */
export const Envelope = z
  .looseObject({
    code: z.unknown().optional(),
    message: z.string().optional().catch(undefined),
    result: z.unknown().optional(),
  })
  .catch({})
export type Envelope = z.infer<typeof Envelope>

export const isOk = (status: number) => status >= 200 && status < 300

export const hasSucceeded = (status: number, { code }: Envelope) =>
  isOk(status) && (code === 0 || code === 200)

/** In the server's own words where it has any. */
export const failureOf = ({ message }: Envelope, fallback: string) =>
  (message || fallback).slice(0, MESSAGE_LENGTH)
