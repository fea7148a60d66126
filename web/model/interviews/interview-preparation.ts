import { z } from 'zod'
import { CountInt, DateTime, PositiveInt } from '@/web/model/field-types'
import { joinedRules } from '@/web/model/record-rules'

const ItemId = z.string().min(1).max(100)
const hasRepeatedId = (items: { id: string }[]) =>
  new Set(items.map((item) => item.id)).size < items.length

/** What the user gathers for one interview. */
export const PreparationPack = z
  .object({
    companyNotes: z.string().max(10_000),
    roleNotes: z.string().max(10_000),
    profileId: PositiveInt.nullable(),
    reportIds: z.array(PositiveInt).max(20),
    checklist: z
      .array(z.object({ id: ItemId, text: z.string().trim().min(1).max(300), done: z.boolean() }))
      .max(50),
    questions: z
      .array(
        z.object({
          id: ItemId,
          question: z.string().trim().min(1).max(2000),
          answer: z.string().max(5000),
          practiced: z.boolean(),
        }),
      )
      .max(50),
    links: z
      .array(
        z.object({
          title: z.string().trim().min(1).max(100),
          url: z.url({ protocol: /^https?$/i, error: '仅支持 http(s) 链接' }),
        }),
      )
      .max(20),
  })
  .superRefine(
    joinedRules((pack, fail) => {
      if (hasRepeatedId(pack.checklist)) fail('checklist', '条目 ID 不能重复')
      if (hasRepeatedId(pack.questions)) fail('questions', '条目 ID 不能重复')
    }),
  )
export type PreparationPack = z.infer<typeof PreparationPack>

export const PreparationUpdate = z.object({
  /** The version that the editor loaded; a newer one refuses the update. */
  expectedVersion: CountInt,
  preparation: PreparationPack,
})
export type PreparationUpdate = z.infer<typeof PreparationUpdate>

export const PreparationView = z.object({
  eventId: z.number(),
  positionId: z.number(),
  eventTitle: z.string(),
  startsAt: DateTime,
  companyName: z.string(),
  positionTitle: z.string(),
  requirement: z.string().nullable(),
  version: z.number(),
  preparation: PreparationPack,
  /** To choose from, as are the reports. */
  profiles: z.array(z.object({ id: z.number(), name: z.string() })),
  reports: z.array(
    z.object({
      id: z.number(),
      reportId: z.string(),
      company: z.string(),
      position: z.string(),
    }),
  ),
})
export type PreparationView = z.infer<typeof PreparationView>
