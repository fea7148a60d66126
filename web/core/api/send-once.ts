import { onceHeader } from '@/web/model/calls/call'
import { send } from './api-client'
import { isCancelled, isUnanswered } from './api-error'

type Request = Parameters<typeof send>[0]

/** What was asked without an answer, and the key that the server would know it by. */
const unanswered = new Map<string, string>()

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
  const intent = JSON.stringify([request.method, request.url, contentOf(request.data)])
  const key = unanswered.get(intent) ?? crypto.randomUUID()
  unanswered.delete(intent)
  try {
    return await send({ ...request, headers: { ...request.headers, [onceHeader]: key } })
  } catch (error) {
    if (isUnanswered(error) || isCancelled(error)) unanswered.set(intent, key)
    throw error
  }
}

/** Whoever deletes something and makes it again wants a new one. */
export const forgetUnanswered = () => unanswered.clear()
