import { z } from 'zod'
import { DateTime, PositiveInt } from '@/web/model/field-types'
import { withOther } from '@/web/model/other-words'

export const PositionEventKind = withOther(
  z.enum(['INTERVIEW', 'TEST', 'FOLLOW_UP', 'OFFER', 'OTHER']),
  'OTHER',
)
export type PositionEventKind = z.infer<typeof PositionEventKind>

export const positionEventLabels: Readonly<Record<PositionEventKind, string>> = {
  INTERVIEW: '面试',
  TEST: '笔试',
  FOLLOW_UP: '跟进',
  OFFER: 'Offer 答复',
  OTHER: '其他',
}

export const PositionEvent = z.object({
  id: PositiveInt,
  positionId: PositiveInt,
  kind: PositionEventKind,
  title: z.string(),
  startsAt: DateTime,
  durationMinutes: z.number().int(),
  location: z.string().nullable(),
  meetingUrl: z.string().nullable(),
  note: z.string().nullable(),
  completedAt: DateTime.nullable(),
  createdAt: DateTime,
  updatedAt: DateTime,
})
export type PositionEvent = z.infer<typeof PositionEvent>

const isMeetingLink = (text: string) =>
  text === '' || (/^https?:\/\//i.test(text) && URL.canParse(text))

export const PositionEventForm = z.object({
  kind: PositionEventKind,
  title: z.string().trim().min(1, '请填写安排名称').max(100),
  startsAt: DateTime,
  durationMinutes: z.number().int().min(5).max(1440),
  location: z.string().trim().max(300).nullable(),
  meetingUrl: z
    .string()
    .trim()
    .max(2000)
    .refine(isMeetingLink, '请填写有效的 http(s) 会议链接')
    .nullable(),
  note: z.string().max(5000).nullable(),
})
export type PositionEventForm = z.infer<typeof PositionEventForm>

export const PositionEventCompletion = z.object({ completed: z.boolean() })
export type PositionEventCompletion = z.infer<typeof PositionEventCompletion>
