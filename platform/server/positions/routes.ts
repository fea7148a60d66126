import { resource } from '@/platform/server/http/resource'
import { positionCalls, positionEventCalls } from '@/web/model/calls/positions'
import { stageDefaultSubStatus } from '@/web/model/position-stage'

export const positionRoutes = resource(positionCalls, ({ store, clock }) => {
  const { positions, positionEvents } = store
  const now = () => new Date(clock.now())

  return {
    list: ({ uid }) => positions.of(uid).toReversed(),
    track({ uid, body }) {
      const known = positions.of(uid).find(({ jobId }) => body.jobId && jobId === body.jobId)
      const times = { createdAt: now(), updatedAt: now() }
      return known ?? positions.put({ uid, subStatus: 'SAVED', ...times, ...body })
    },
    edit: ({ uid, id, body }) =>
      positions.change(positions.own(uid, id), { ...body, updatedAt: now() }),
    move: ({ uid, id, body: { status, subStatus, closedReason } }) =>
      positions.change(positions.own(uid, id), {
        status,
        subStatus: subStatus ?? stageDefaultSubStatus[status],
        closedReason: status === 'CLOSED' ? (closedReason ?? 'OTHER') : null,
        updatedAt: now(),
      }),
    remove({ uid, id }) {
      const position = positions.own(uid, id)
      positions.drop(position)
      const events = positionEvents.of(uid).filter(({ positionId }) => positionId === position.id)
      events.forEach(positionEvents.drop)
    },
  }
})

export const positionEventRoutes = resource(positionEventCalls, ({ store, clock }) => {
  const { positions, positionEvents } = store
  const now = () => new Date(clock.now())

  return {
    list: ({ uid }) => positionEvents.of(uid),
    add({ uid, id, body }) {
      const { id: positionId } = positions.own(uid, id)
      const times = { completedAt: null, createdAt: now(), updatedAt: now() }
      return positionEvents.put({ uid, positionId, ...body, ...times })
    },
    edit: ({ uid, eventId, body }) =>
      positionEvents.change(positionEvents.own(uid, eventId), { ...body, updatedAt: now() }),
    complete: ({ uid, eventId, body: { completed } }) =>
      positionEvents.change(positionEvents.own(uid, eventId), {
        completedAt: completed ? now() : null,
        updatedAt: now(),
      }),
    remove: ({ uid, eventId }) => positionEvents.drop(positionEvents.own(uid, eventId)),
  }
})
