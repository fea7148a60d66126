import { expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'
import { positionCalls, positionEventCalls } from '@/web/model/calls/positions'

const job = { title: '前端开发', companyName: '青禾科技', jobId: 7 }

it('moves a position over the board and takes its dates along when it goes', async () => {
  const server = testServer()
  const token = await server.signIn()
  const positions = server.apiOf(positionCalls, token)
  const events = server.apiOf(positionEventCalls, token)
  const before = await events.list()
  const { id = 0 } = await positions.track({ body: job })
  expect((await positions.track({ body: job })).id).toBe(id)
  const closed = await positions.move({ id, body: { status: 'CLOSED' } })
  expect(closed).toMatchObject({ closedReason: 'OTHER', title: '前端开发' })
  const interview = {
    kind: 'INTERVIEW' as const,
    title: '一面',
    startsAt: new Date('2026-12-01T10:00:00Z'),
    durationMinutes: 45,
    location: null,
    meetingUrl: null,
    note: null,
  }
  const { id: eventId } = await events.add({ id, body: interview })
  const done = await events.complete({ id, eventId, body: { completed: true } })
  expect(done.completedAt).toEqual(new Date(server.clock.now()))
  await positions.remove({ id })
  expect(await events.list()).toEqual(before)
})

it('keeps another account’s position out of reach', async () => {
  const server = testServer()
  const mine = server.apiOf(positionCalls, await server.signIn())
  const others = server.apiOf(positionCalls, await server.signIn('13900139000'))
  const { id = 0 } = await mine.track({ body: job })
  await expect(others.edit({ id, body: { note: '' } })).rejects.toMatchObject({ status: 404 })
  await expect(others.remove({ id })).rejects.toMatchObject({ status: 404 })
})
