import { createHash } from 'node:crypto'
import type { Context } from 'hono'
import { z } from 'zod'
import type { ServerParts } from '@/platform/server/parts'
import { EVERYBODY, kind } from '@/platform/server/store/records'
import { onceHeader } from '@/web/model/calls/call'
import { createFlights } from '@/web/model/single-flight'
import { textReply } from './envelope'
import { findLogin } from './logins'
import type { Route } from './resource'

const DAY = 24 * 60 * 60_000
/** Nobody's answers hold the tokens of new logins. */
const lifeOf = (uid: number) => (uid === EVERYBODY ? 10 * 60_000 : DAY)

const GivenAnswer = z.object({
  /** Made from the call, its key and its login, none of which is stored. */
  id: z.string(),
  /** JSON, sealed: it may hold a login. */
  body: z.string(),
  /** Epoch milliseconds. */
  at: z.number(),
})

export const answerKinds = { answers: kind(GivenAnswer, '答复不存在') }

const idOf = ({ req }: Context, key: string) =>
  createHash('sha256')
    .update(JSON.stringify([key, req.header('Authorization'), req.method, req.path]))
    .digest('base64url')

/**
 * A call that comes again under the same key is answered as it was the first time, also after a stop in
 * between: the answer is kept together with what it tells of. Refusals are not kept.
 */
export function answerOnce(parts: ServerParts, answer: Route['answer']) {
  const { store, clock } = parts
  const flights = createFlights()
  // Nobody's, when the call has ended its own login: then the key alone opens it.
  const ownerOf = (c: Context) => findLogin(c, parts)?.uid ?? EVERYBODY

  const isOver = ({ uid, at }: { uid: number; at: number }) => at < clock.now() - lifeOf(uid)

  function keep(id: string, uid: number, body: string): void {
    const now = clock.now()
    for (const old of store.answers.of(uid)) if (isOver(old)) store.answers.drop(old)
    store.answers.put({ id, uid, body: store.seal.close(body), at: now })
  }

  return async (c: Context): Promise<Response> => {
    const key = c.req.header(onceHeader)
    if (!key) return answer(c)
    const id = idOf(c, key)
    const body = await flights(id, async () => {
      const given = store.answers.find(id)
      const isKnown = given?.uid === ownerOf(c) && !isOver(given)
      const known = isKnown && store.seal.open(given.body)
      if (known) {
        // A connection that is answered in the middle of an upload breaks off.
        await c.req.arrayBuffer()
        return known
      }
      return (await answer(c, (fresh) => keep(id, ownerOf(c), fresh))).text()
    })
    return textReply(c, body)
  }
}
