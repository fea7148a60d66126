import { z } from 'zod'
import { guardedStorage } from '@/web/core/guarded-storage'
import { loginMark } from '@/web/core/session/login-token'
import { onceHeader } from '@/web/model/calls/call'
import { fnv1a } from '@/web/model/hash'
import { send } from './api-client'
import { isCancelled, isUnanswered } from './api-error'

type Request = Parameters<typeof send>[0]

/** Later the same wish is a new one. */
const LIFE = 10 * 60_000

const Asked = z.record(z.string(), z.object({ key: z.string(), at: z.number() }))
const stored = guardedStorage('unanswered', z.object({ asked: Asked }), { life: LIFE })

/**
 * What was asked without an answer yet, and the key that the server would know it by. The tab keeps
 * it through a reload; its contents are hashed, for they may be secret.
 */
let asked = stored.read(loginMark())?.asked ?? {}

const keep = () => stored.write({ asked }, loginMark())

/** A file is the same while nobody has changed it. */
const stampOf = (value: FormDataEntryValue) =>
  value instanceof File ? [value.name, value.size, value.lastModified] : value

const contentOf = (data: unknown) =>
  data instanceof FormData ? [...data].map(([name, value]) => [name, stampOf(value)]) : data

/**
 * For what must not happen twice: asked again after a lost answer, it carries the key of the first
 * time, and the server answers as it did then.
 */
export async function sendOnce(request: Request): Promise<unknown> {
  const intent = fnv1a(JSON.stringify([request.method, request.url, contentOf(request.data)]))
  const before = asked[intent]
  const isRepeat = before && Date.now() - before.at < LIFE
  const key = isRepeat ? before.key : crypto.randomUUID()
  asked[intent] = { key, at: Date.now() }
  // Before it is sent: a reload ends the page without a word.
  keep()
  let isAnswered = true
  try {
    return await send({ ...request, headers: { ...request.headers, [onceHeader]: key } })
  } catch (error) {
    isAnswered = !isUnanswered(error) && !isCancelled(error)
    throw error
  } finally {
    if (isAnswered) delete asked[intent]
    keep()
  }
}

/** Whoever deletes something and makes it again wants a new one. */
export function forgetUnanswered(): void {
  asked = {}
  stored.clear()
}
