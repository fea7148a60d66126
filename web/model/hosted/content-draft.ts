import { z } from 'zod'
import { CountInt, paging } from '@/web/model/field-types'

export const ContentPlatform = z.enum([
  'baijiahao',
  'wechat',
  'zhihu',
  'csdn',
  'sohu',
  'cnblogs',
  'nowcoder',
  'toutiao',
  'netease',
  'sina',
  'ithome',
  'smzdm',
  'jianshu',
  'bilibili',
  'douyin',
  'baike',
  'xiaohongshu',
  'website',
])
export type ContentPlatform = z.infer<typeof ContentPlatform>

export const ContentDraftStatus = z.enum(['draft', 'published', 'archived'])
export type ContentDraftStatus = z.infer<typeof ContentDraftStatus>

export const ReferenceLink = z
  .string()
  .trim()
  .max(2000)
  .check(z.url({ protocol: /^https?$/i, error: '只能是 http(s) 链接' }))

export const ContentDraftListQuery = z.object({
  platform: ContentPlatform.optional(),
  status: ContentDraftStatus.optional(),
  topic: z.string().trim().max(100).optional(),
  q: z.string().trim().max(100).optional(),
  ...paging(50),
})
export type ContentDraftListQuery = z.infer<typeof ContentDraftListQuery>

const draftFields = {
  platform: ContentPlatform,
  topic: z.string().trim().min(1).max(100),
  title: z.string().trim().min(1).max(200),
  body: z.string().min(1).max(100_000),
  /** The search prompts that the article aims at. */
  targetPromptIds: z.array(z.string().trim().min(1).max(64)).max(50),
  referenceUrls: z.array(ReferenceLink).max(30),
  note: z.string().max(5000),
}

export const ContentDraftCreate = z.object({
  ...draftFields,
  targetPromptIds: draftFields.targetPromptIds.default([]),
  referenceUrls: draftFields.referenceUrls.default([]),
  note: draftFields.note.default(''),
})
export type ContentDraftCreate = z.infer<typeof ContentDraftCreate>

export const ContentDraftUpdate = z
  .object({
    ...draftFields,
    status: ContentDraftStatus,
    publishedUrl: ReferenceLink.nullable(),
  })
  .partial()
  .refine(
    (changes) => Object.values(changes).some((value) => value !== undefined),
    '没有要改的字段',
  )
export type ContentDraftUpdate = z.infer<typeof ContentDraftUpdate>

export const WritingExample = z.object({
  title: z.string().max(300),
  url: ReferenceLink,
  /** How often the example is cited. */
  citations: CountInt,
  type: z.string().max(50).default(''),
  titlePattern: z.string().max(300).default(''),
  structure: z.string().max(1000).default(''),
  takeaway: z.string().max(1000).default(''),
})
export type WritingExample = z.infer<typeof WritingExample>

export const WritingGuide = z.object({
  guide: z.string().min(1).max(100_000),
  examples: z.array(WritingExample).max(50).default([]),
  sourceNote: z.string().max(1000).default(''),
})
export type WritingGuide = z.infer<typeof WritingGuide>
