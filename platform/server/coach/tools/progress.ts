import { z } from 'zod'
import { askFirst } from '@/web/model/agents/own-words'
import { spokenTimes } from '@/web/model/agents/spoken-times'
import { mayTrack, questionToTrack } from '@/web/model/applications/application-places'
import {
  findSubStatus,
  PositionStageMove,
  stageDefaultSubStatus,
} from '@/web/model/applications/position-stage'
import { OwnWords } from '@/web/model/calls/agents'
import { positionTimelineCalls } from '@/web/model/calls/position-timeline'
import { positionCalls } from '@/web/model/calls/positions'
import { DateTime } from '@/web/model/field-types'
import { changing, tool } from './tool'

const OfPosition = z.object({ positionId: z.coerce.number().int().min(1) })

/** As the user knows it: "青禾科技 · 前端". */
export const nameOf = ({ companyName, title }: { companyName: string; title: string }) =>
  `${companyName} · ${title}`

const dayOf = (time: Date | null | undefined) =>
  time?.toLocaleDateString('zh-CN', { timeZone: 'Asia/Shanghai' }) ?? ''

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
    if (url && said && !isOfHall && !mayTrack(url, said))
      return askFirst([questionToTrack(url)], said)
    return calls(positionCalls).track({ body: { ...position, source: 'coach' } })
  }),
  update_progress: changing(
    PositionStageMove.extend(OfPosition.shape),
    ({ store, uid }, { positionId, status, subStatus = stageDefaultSubStatus[status] }) => {
      const position = store.positions.own(uid, positionId)
      const [before, after] = [position.subStatus, subStatus].map((one) => findSubStatus(one).label)
      if (position.subStatus === subStatus) return null
      const differences = [{ label: '进度', before: before!, after: after! }]
      return {
        question: '要更新这个岗位的进度吗？',
        label: '更新进度',
        of: nameOf(position),
        differences,
        isEasilyUndone: true,
      }
    },
    ({ calls }, { positionId: id, ...body }) => calls(positionCalls).move({ id, body }),
  ),
  update_application_deadline: changing(
    OfPosition.extend({ deadlineAt: DateTime.nullable() }),
    ({ store, uid, clock }, { positionId, deadlineAt }) => {
      const position = store.positions.own(uid, positionId)
      const spoken = deadlineAt ? [spokenTimes(deadlineAt, clock.now()).day] : []
      const [before, after] = [position.deadlineAt, deadlineAt].map(dayOf)
      const differences = [{ label: '投递截止', before: before!, after: after!, spoken }]
      return {
        question: '要修改投递截止时间吗？',
        label: '修改截止时间',
        of: nameOf(position),
        differences,
      }
    },
    ({ calls }, { positionId: id, ...body }) => calls(positionCalls).edit({ id, body }),
  ),
  record_career_feedback: changing(
    OfPosition.extend({ feedback: z.string().min(1) }),
    ({ store, uid }, { positionId, feedback }) => ({
      question: '要记下用人单位的这条反馈吗？',
      label: '记下反馈',
      of: nameOf(store.positions.own(uid, positionId)),
      differences: [{ label: '反馈', before: '', after: feedback }],
    }),
    ({ calls }, { positionId: id, feedback: detail }) =>
      calls(positionTimelineCalls).addNote({ id, body: { title: '用人单位反馈', detail } }),
  ),
}
