import { z } from 'zod'
import { DateTime, pageOf, paging, QueryPositiveInt } from '@/web/model/field-types'
import { withOther } from '@/web/model/other-words'
import { PositionStage } from './position-stage'

export const PositionTimelineEntry = z.object({
  id: z.number(),
  positionId: z.number(),
  eventId: z.number().nullable(),
  kind: withOther(
    z.enum(['CREATED', 'STATUS', 'NOTE', 'EVENT', 'PREPARATION', 'IMPORTED']),
    'IMPORTED',
  ),
  title: z.string(),
  detail: z.string().nullable(),
  status: z.string().nullable(),
  subStatus: z.string().nullable(),
  occurredAt: DateTime,
  /** When it was written down. */
  createdAt: DateTime,
  source: z.string(),
  companyName: z.string(),
  positionTitle: z.string(),
})
export type PositionTimelineEntry = z.infer<typeof PositionTimelineEntry>

export const PositionTimelineQuery = z.object({
  positionId: QueryPositiveInt.optional(),
  status: PositionStage.optional(),
  query: z.string().trim().max(200).optional(),
  ...paging(30),
})
export type PositionTimelineQuery = z.infer<typeof PositionTimelineQuery>

export const PositionTimelinePage = pageOf(PositionTimelineEntry)
export type PositionTimelinePage = z.infer<typeof PositionTimelinePage>

export const PositionTimelineNote = z.object({
  title: z.string().trim().min(1).max(100),
  detail: z.string().max(5000).optional(),
  occurredAt: DateTime.optional(),
})
export type PositionTimelineNote = z.infer<typeof PositionTimelineNote>
