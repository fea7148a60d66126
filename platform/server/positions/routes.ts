import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import type { PositionCreateRequest } from '@/web/model/applications/position'
import { findSubStatus, stageDefaultSubStatus } from '@/web/model/applications/position-stage'
import { UNNAMED_JOB } from '@/web/model/applications/same-job'
import { positionCalls, positionEventCalls } from '@/web/model/calls/positions'
import { findKnownPosition, missingFacts } from './known-position'
import { deadlineOf, movePosition, noteOnTimeline, trackPosition } from './timeline'

export const positionRoutes = resource(positionCalls, (parts) => {
  const { positions, positionEvents, positionTimeline, preparations } = parts.store
  const now = () => new Date(parts.clock.now())

  /** A client calls a mere link after its site, which may have been read by now. */
  function namesIn({ url, title, companyName }: PositionCreateRequest) {
    if (!url || title !== UNNAMED_JOB) return {}
    const { employer, job } = parts.links.namesOf(url)
    const isSite = url.includes(companyName)
    return { title: job || title, companyName: (isSite && employer) || companyName }
  }

  return {
    list: ({ uid }) => positions.of(uid).toReversed(),
    track({ uid, body }) {
      const known = findKnownPosition(positions.of(uid), body)
      const deadlineAt = deadlineOf(parts, body.jobId)
      if (known) return positions.change(known, missingFacts(known, { deadlineAt, ...body }))
      const named = { ...body, ...namesIn(body) }
      return trackPosition(parts, uid, named, body.source === 'coach' ? 'coach' : 'manual')
    },
    edit({ uid, id, body }) {
      const before = positions.own(uid, id)
      const position = positions.change(before, { ...body, updatedAt: now() })
      if (position.note && position.note !== before.note) {
        noteOnTimeline(parts, position, { kind: 'NOTE', title: '更新备注', detail: position.note })
      }
      return position
    },
    move({ uid, id, body: { status, subStatus = stageDefaultSubStatus[status] } }) {
      if (findSubStatus(subStatus).stage !== status) {
        throw new Refusal(400, '求职阶段与详细状态不符')
      }
      return movePosition(parts, positions.own(uid, id), subStatus)
    },
    remove({ uid, id }) {
      const position = positions.own(uid, id)
      positions.drop(position)
      const events = positionEvents.of(uid).filter(({ positionId }) => positionId === position.id)
      events.forEach(positionEvents.drop)
      positionTimeline.under(position.id).forEach(positionTimeline.drop)
      preparations.under(position.id).forEach(preparations.drop)
    },
  }
})

export const positionEventRoutes = resource(positionEventCalls, (parts) => {
  const { positions, positionEvents, preparations } = parts.store
  const now = () => new Date(parts.clock.now())

  function own({ uid, id, eventId }: { uid: number; id: string; eventId: string }) {
    const position = positions.own(uid, id)
    const event = positionEvents.own(uid, eventId)
    if (event.positionId !== position.id) throw new Refusal(404, '安排不存在或已删除')
    return { position, event }
  }
  const note = (
    { position, event }: ReturnType<typeof own>,
    done: string,
    eventId: number | null = event.id,
  ) =>
    noteOnTimeline(parts, position, {
      kind: 'EVENT',
      title: `${done}「${event.title}」`,
      detail: event.note,
      eventId,
    })

  return {
    list: ({ uid }) => positionEvents.of(uid),
    add({ uid, id, body }) {
      const position = positions.own(uid, id)
      const times = { completedAt: null, createdAt: now(), updatedAt: now() }
      const event = positionEvents.put({ uid, positionId: position.id, ...body, ...times })
      note({ position, event }, '新增安排')
      return event
    },
    edit({ body, ...call }) {
      const { position, event: before } = own(call)
      const event = positionEvents.change(before, { ...body, updatedAt: now() })
      note({ position, event }, '修改安排')
      return event
    },
    complete({ body: { completed }, ...call }) {
      const { position, event: before } = own(call)
      if (completed === (before.completedAt !== null)) return before
      const completedAt = completed ? now() : null
      const event = positionEvents.change(before, { completedAt, updatedAt: now() })
      note({ position, event }, completed ? '完成安排' : '重新打开安排')
      return event
    },
    remove(call) {
      const { position, event } = own(call)
      positionEvents.drop(event)
      const preparation = preparations.find(event.id)
      if (preparation) preparations.drop(preparation)
      note({ position, event }, '删除安排', null)
    },
  }
})
