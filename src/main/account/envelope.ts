import { z } from 'zod'
import { readAnswer } from '@/web/model/read-answer'
import { wordsForUsers } from '@/web/model/words-for-users'

const MESSAGE_LENGTH = 300

/** What every answer of the server is wrapped in; one that cannot be read counts as empty. */
export const Envelope = z
  .looseObject({
    code: z.unknown().optional(),
    success: z.unknown().optional(),
    message: z.string().optional().catch(undefined),
    result: z.unknown().optional(),
  })
  .catch({})
export type Envelope = z.infer<typeof Envelope>

export const isOk = (status: number) => status >= 200 && status < 300

/** Some endpoints refuse under a successful code. */
export const hasSucceeded = (status: number, { code, success }: Envelope) =>
  isOk(status) && (code === 0 || code === 200) && success !== false

/** In the server's own words where it has any. */
export const failureOf = ({ message }: Envelope, fallback: string) =>
  (wordsForUsers(message) ?? fallback).slice(0, MESSAGE_LENGTH)

/** The records of a list, as far as this version understands them; null when it is no list. */
export const readList = <Item extends z.ZodType>(item: Item, list: unknown) =>
  (Array.isArray(list) && readAnswer(z.array(item), list).data) || null
