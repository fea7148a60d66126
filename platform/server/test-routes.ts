import { Hono } from 'hono'
import { z } from 'zod'
import type { CallSwitches } from './call-switches'
import type { ServerClock } from './clock'
import { done, readBody } from './envelope'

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

/** The test controls for journeys, which see the server only from outside. */
export function testRoutes({ switches, clock }: { switches: CallSwitches; clock: ServerClock }) {
  return new Hono()
    .post('/next-call', async (c) => {
      switches.next(await readBody(c, NextCall))
      return done(c)
    })
    .post('/clock', async (c) => {
      const move = await readBody(c, ClockMove)
      if ('at' in move) clock.set(move.at)
      else clock.advance(move.advanceMs)
      return done(c)
    })
}
