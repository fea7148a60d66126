import { z } from 'zod'
import { PositiveInt, QueryPositiveInt, paging } from '@/web/model/field-types'
import { joinedRules } from '@/web/model/record-rules'
import { ReferenceLink } from './content-draft'

export const PublishPostStatus = z.enum([
  'draft',
  'publishing',
  'published',
  'saving',
  'saved',
  'failed',
  'unknown',
])
export type PublishPostStatus = z.infer<typeof PublishPostStatus>

export const PublishPostListQuery = z.object({
  status: PublishPostStatus.optional(),
  executorId: QueryPositiveInt.optional(),
  accountId: QueryPositiveInt.optional(),
  ...paging(20),
})
export type PublishPostListQuery = z.infer<typeof PublishPostListQuery>

export const PublishPostCreate = z.object({
  accountId: PositiveInt,
  contentDraftId: PositiveInt.nullish(),
  title: z.string().trim().min(1).max(100),
  body: z.string().trim().min(1).max(100_000),
  coverText: z.string().max(300).default(''),
  /** Answers to the platform's options, by their keys. */
  options: z.record(z.string().regex(/^[a-z]{1,20}$/), z.string().trim().max(500)).default({}),
})
export type PublishPostCreate = z.infer<typeof PublishPostCreate>

/** A person confirms every post before it goes out. */
export const PublishPostConfirm = z.object({ confirm: z.literal(true) })
export type PublishPostConfirm = z.infer<typeof PublishPostConfirm>

/** Written down by a person once it is known what became of a post. */
export const PublishPostOutcome = z
  .object({ publishedUrl: ReferenceLink.optional(), notPublished: z.literal(true).optional() })
  .superRefine(
    joinedRules(({ publishedUrl, notPublished }, fail) => {
      if ((publishedUrl === undefined) === (notPublished === undefined)) {
        fail('publishedUrl', '填发布链接，或者标成没发出，二选一')
      }
    }),
  )
export type PublishPostOutcome = z.infer<typeof PublishPostOutcome>

export const PublishJobLogQuery = z.object({
  action: z
    .enum([
      'check_executor',
      'discover_accounts',
      'check_account',
      'publish',
      'list_options',
      'save_draft',
      'check_draft',
    ])
    .optional(),
  status: z.enum(['running', 'succeeded', 'failed', 'unknown']).optional(),
  executorId: QueryPositiveInt.optional(),
  postId: QueryPositiveInt.optional(),
  accountId: QueryPositiveInt.optional(),
  ...paging(30),
})
export type PublishJobLogQuery = z.infer<typeof PublishJobLogQuery>
