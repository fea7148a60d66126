import { z } from 'zod'
import { askFirst } from '@/web/model/agents/own-words'
import { mayTrack, questionToTrack } from '@/web/model/applications/application-places'
import { PositionStageMove } from '@/web/model/applications/position-stage'
import { OwnWords } from '@/web/model/calls/agents'
import { positionTimelineCalls } from '@/web/model/calls/position-timeline'
import { positionCalls } from '@/web/model/calls/positions'
import { DateTime } from '@/web/model/field-types'
import { tool } from './tool'

const OfPosition = z.object({ positionId: z.coerce.number().int().min(1) })

const External = z.object({
  companyName: z.string(),
  title: z.string(),
  url: z.string().optional(),
  ...OwnWords,
})

export const progressTools = {
  /** Without an id, what is on the board. */
  read_career_timeline: tool(
    OfPosition.partial(),
    async ({ calls, store, uid }, { positionId }) => {
      const query = { page: 1, pageSize: 30, ...(positionId && { positionId }) }
      const { items } = await calls(positionTimelineCalls).list({ query })
      const positions = store.positions.of(uid).filter(({ id }) => !positionId || id === positionId)
      return { positions, items }
    },
  ),
  add_tracked_position: tool(External, ({ calls, state }, { said, ...position }) => {
    const { url } = position
    const isOfHall = [...state.jobs.values()].some((job) => job.url === url)
    // Whoever finds it on their board later applies there.
    if (url && !isOfHall && !mayTrack(url, said)) return askFirst([questionToTrack(url)], said)
    return calls(positionCalls).track({ body: { ...position, source: 'coach' } })
  }),
  update_progress: tool(
    PositionStageMove.extend(OfPosition.shape),
    ({ calls }, { positionId: id, ...body }) => calls(positionCalls).move({ id, body }),
  ),
  update_application_deadline: tool(
    OfPosition.extend({ deadlineAt: DateTime.nullable() }),
    ({ calls }, { positionId: id, ...body }) => calls(positionCalls).edit({ id, body }),
  ),
  record_career_feedback: tool(
    OfPosition.extend({ feedback: z.string().min(1) }),
    ({ calls }, { positionId: id, feedback: detail }) =>
      calls(positionTimelineCalls).addNote({ id, body: { title: '用人单位反馈', detail } }),
  ),
}
