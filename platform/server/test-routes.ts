import { Hono } from 'hono'
import { z } from 'zod'
import type { ServerClock } from './clock'
import type { CallSwitches } from './http/call-switches'
import { answer, done, readBody, readQuery, Refusal } from './http/envelope'
import type { HostedServer } from './http/hosted-server'
import type { ServerParts } from './parts'

const NextCall = z.object({
  path: z.string().startsWith('/'),
  method: z.string().optional(),
  times: z.number().int().min(1).optional(),
  delayMs: z.number().min(0).optional(),
  drop: z.boolean().optional(),
  refuse: z
    .object({
      status: z.number().int().min(400).max(599),
      message: z.string().optional(),
      code: z.union([z.string(), z.number()]).optional(),
      more: z.record(z.string(), z.unknown()).optional(),
    })
    .optional(),
})

const ClockMove = z.union([
  z.object({ advanceMs: z.number().min(0) }),
  z.object({ at: z.number() }),
])

const LoginOf = z.object({ phone: z.string() })

const EventToSend = LoginOf.extend({
  channel: z.string(),
  event: z.string(),
  payload: z.unknown(),
})

interface TestParts extends Pick<ServerParts, 'accounts' | 'codes' | 'state' | 'events'> {
  switches: CallSwitches
  hosted: HostedServer
  clock: ServerClock
}

/** The test controls for journeys, which see the server only from outside. */
export function testRoutes(parts: TestParts) {
  const { switches, hosted, clock, accounts, codes, state, events } = parts
  const owner = (phone: string) => {
    const account = accounts.findBy((one) => one.phone === phone)
    if (!account) throw new Refusal(404, `No account has the phone ${phone}`)
    return account
  }

  return (
    new Hono()
      .post('/next-call', async (c) => {
        switches.next(await readBody(c, NextCall))
        return done(c)
      })
      .delete('/next-call', (c) => {
        switches.clear()
        return done(c)
      })
      .post('/loose-answers', (c) => {
        hosted.loosen()
        return done(c)
      })
      .post('/clock', async (c) => {
        const move = await readBody(c, ClockMove)
        if ('at' in move) clock.set(move.at)
        else clock.advance(move.advanceMs)
        return done(c)
      })
      .get('/sms-code', (c) => {
        const code = codes.latest(readQuery(c, LoginOf).phone)
        return answer(c, z.object({ code: z.string().nullable() }), { code: code ?? null })
      })
      .post('/sign-in', async (c) => {
        const { uid } = owner((await readBody(c, LoginOf)).phone)
        return answer(c, z.object({ token: z.string() }), { token: accounts.signIn(uid) })
      })
      /** As if every login of the account had run out. */
      .post('/end-sessions', async (c) => {
        const { uid } = owner((await readBody(c, LoginOf)).phone)
        accounts.signOut(uid)
        events.endFor(uid)
        return done(c)
      })
      .post('/oldest-client', async (c) => {
        state.oldestClient = (await readBody(c, z.object({ version: z.string() }))).version
        return done(c)
      })
      .get('/received', (c) => answer(c, z.unknown(), state.received))
      .post('/event', async (c) => {
        const { phone, channel, event, payload } = await readBody(c, EventToSend)
        events.publish(owner(phone).uid, channel, event, payload)
        return done(c)
      })
  )
}
