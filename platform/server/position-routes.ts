import type { Context } from 'hono'
import { z } from 'zod'
import { PositionCreateRequest, PositionUpdateRequest, TrackedPosition } from '@/web/model/position'
import {
  PositionEvent,
  PositionEventCompletion,
  PositionEventForm,
} from '@/web/model/position-event'
import { PositionStageMove, stageDefaultSubStatus } from '@/web/model/position-stage'
import { answer, done, ownedRecord, readBody } from './envelope'
import { signedIn, type Resource } from './parts'

const boardCalls: Resource = (api, parts) => {
  const { state, clock } = parts
  const now = () => new Date(clock.now())
  const called = (c: Context) =>
    ownedRecord(
      state.positions,
      signedIn(c, parts).uid,
      c.req.param('id') ?? '',
      '岗位不存在或已删除',
    )

  api.get('/positions', (c) => {
    const { uid } = signedIn(c, parts)
    const items = [...state.positions.values()].filter((position) => position.uid === uid)
    return answer(c, z.array(TrackedPosition), items.toReversed())
  })
  api.post('/positions', async (c) => {
    const { uid } = signedIn(c, parts)
    const { recommendation: _, ...form } = await readBody(c, PositionCreateRequest)
    const known = [...state.positions.values()].find(
      (position) => position.uid === uid && form.jobId && position.jobId === form.jobId,
    )
    const id = state.nextId()
    const position = known ?? {
      ...TrackedPosition.parse({
        id,
        subStatus: 'SAVED',
        createdAt: now(),
        updatedAt: now(),
        ...form,
      }),
      uid,
    }
    if (!known) state.positions.set(id, position)
    return answer(c, TrackedPosition, position)
  })
  api.patch('/positions/:id', async (c) => {
    const changes = await readBody(c, PositionUpdateRequest)
    return answer(c, TrackedPosition, Object.assign(called(c), changes, { updatedAt: now() }))
  })
  api.patch('/positions/:id/status', async (c) => {
    const { status, subStatus, closedReason } = await readBody(c, PositionStageMove)
    const position = Object.assign(called(c), {
      status,
      subStatus: subStatus ?? stageDefaultSubStatus[status],
      closedReason: status === 'CLOSED' ? (closedReason ?? 'OTHER') : null,
      updatedAt: now(),
    })
    return answer(c, TrackedPosition, position)
  })
  api.delete('/positions/:id', (c) => {
    const { id = 0 } = called(c)
    state.positions.delete(id)
    for (const [eventId, event] of state.positionEvents) {
      if (event.positionId === id) state.positionEvents.delete(eventId)
    }
    return done(c)
  })
}

const eventCalls: Resource = (api, parts) => {
  const { state, clock } = parts
  const now = () => new Date(clock.now())
  const called = (c: Context) => {
    const { uid } = signedIn(c, parts)
    return ownedRecord(
      state.positionEvents,
      uid,
      c.req.param('eventId') ?? '',
      '安排不存在或已删除',
    )
  }

  api.get('/positions/events', (c) => {
    const { uid } = signedIn(c, parts)
    const items = [...state.positionEvents.values()].filter((event) => event.uid === uid)
    return answer(c, z.array(PositionEvent), items)
  })
  api.post('/positions/:id/events', async (c) => {
    const { uid } = signedIn(c, parts)
    const { id: positionId = 0 } = ownedRecord(
      state.positions,
      uid,
      c.req.param('id'),
      '岗位不存在或已删除',
    )
    const form = await readBody(c, PositionEventForm)
    const id = state.nextId()
    const times = { completedAt: null, createdAt: now(), updatedAt: now() }
    const event = { ...form, ...times, id, positionId, uid }
    state.positionEvents.set(id, event)
    return answer(c, PositionEvent, event)
  })
  api.patch('/positions/:id/events/:eventId', async (c) => {
    const form = await readBody(c, PositionEventForm)
    return answer(c, PositionEvent, Object.assign(called(c), form, { updatedAt: now() }))
  })
  api.patch('/positions/:id/events/:eventId/completion', async (c) => {
    const { completed } = await readBody(c, PositionEventCompletion)
    const changes = { completedAt: completed ? now() : null, updatedAt: now() }
    return answer(c, PositionEvent, Object.assign(called(c), changes))
  })
  api.delete('/positions/:id/events/:eventId', (c) => {
    state.positionEvents.delete(called(c).id)
    return done(c)
  })
}

export const positionRoutes: Resource = (api, parts) => {
  boardCalls(api, parts)
  eventCalls(api, parts)
}
