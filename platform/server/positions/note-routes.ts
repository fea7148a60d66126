import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { isReadable } from '@/platform/server/interview-reports/editions'
import { positionTimelineCalls } from '@/web/model/calls/position-timeline'
import { preparationCalls } from '@/web/model/calls/preparations'
import type { PreparationPack, PreparationView } from '@/web/model/interviews/interview-preparation'
import { noteOnTimeline, readTimeline, withNames } from './timeline'

export const positionTimelineRoutes = resource(positionTimelineCalls, (parts) => ({
  list: ({ uid, query }) => readTimeline(parts, uid, query),
  addNote({ uid, id, body: { title, detail, occurredAt = new Date(parts.clock.now()) } }) {
    const position = parts.store.positions.own(uid, id)
    if (occurredAt.getTime() > parts.clock.now()) throw new Refusal(400, '发生时间不能在未来')
    const entry = { kind: 'NOTE', title, detail: detail || null, occurredAt } as const
    return withNames(noteOnTimeline(parts, position, entry), position)
  },
}))

const emptyPack: PreparationPack = {
  companyNotes: '',
  roleNotes: '',
  profileId: null,
  reportIds: [],
  checklist: [],
  questions: [],
  links: [],
}

export const preparationRoutes = resource(preparationCalls, (parts) => {
  const { positions, positionEvents, preparations, profiles, reports } = parts.store

  function view({ uid, id, eventId }: { uid: number; id: string; eventId: string }) {
    const position = positions.own(uid, id)
    const event = positionEvents.own(uid, eventId)
    if (event.positionId !== position.id) throw new Refusal(404, '安排不存在或已删除')
    const stored = preparations.find(event.id)
    return {
      position,
      answer: {
        eventId: event.id,
        positionId: position.id,
        eventTitle: event.title,
        startsAt: event.startsAt,
        companyName: position.companyName,
        positionTitle: position.title,
        requirement: position.requirement || null,
        version: stored?.version ?? 0,
        preparation: stored?.preparation ?? emptyPack,
        profiles: profiles.of(uid).map((profile) => ({ id: profile.id, name: profile.name })),
        reports: reports
          .of(uid)
          .filter(isReadable)
          .map((report) => ({
            id: report.number,
            reportId: report.id,
            company: report.companies.join('、'),
            position: report.positions.join('、'),
          })),
      } satisfies PreparationView,
    }
  }

  return {
    read: (call) => view(call).answer,
    save({ body: { expectedVersion, preparation }, ...call }) {
      const { position, answer } = view(call)
      const { eventId, eventTitle, version } = answer
      if (expectedVersion !== version) throw new Refusal(409, '准备包已被其他页面或助手更新')
      const positionId = position.id
      const next = { id: eventId, uid: call.uid, positionId, version: version + 1, preparation }
      preparations.put(next)
      const title = `更新「${eventTitle}」的准备包`
      noteOnTimeline(parts, position, { kind: 'PREPARATION', title, eventId })
      return view(call).answer
    },
  }
})
