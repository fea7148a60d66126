import type { MiddlewareHandler } from 'hono'
import { bodyLimit as limitBody } from 'hono/body-limit'
import type { Call } from '@/web/model/calls/call'
import { MEGABYTE } from '@/web/model/profiles/material-rules'
import { Refusal } from './envelope'

/** The longest profile has some hundred thousand letters. */
const TEXT = 2 * MEGABYTE
/** A file in letters, or the pictures that a model is shown. */
const HEAVY = 40 * MEGABYTE

/** Refuses what is too large for a call as soon as that is known, not once it fills the memory. */
export const bodyLimit = ({ form, heavy }: Call): MiddlewareHandler =>
  limitBody({
    maxSize: form || heavy ? HEAVY : TEXT,
    onError: () => {
      throw new Refusal(413, '发送的内容太大，请精简后重试')
    },
  })
