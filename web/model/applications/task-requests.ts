import { z } from 'zod'
import {
  CountInt,
  PositiveInt,
  QueryPositiveInt,
  queryPositiveInt,
  HttpUrlText,
  UuidText,
} from '@/web/model/field-types'
import { RecommendationAttribution } from '@/web/model/jobs/recommendation'
import { joinedRules } from '@/web/model/record-rules'
import { ApplicationTask, CloudBrowserProvider } from './task'

export const SubmissionConfirmationAnswer = z.strictObject({
  confirmationId: UuidText,
  approved: z.boolean(),
})
export type SubmissionConfirmationAnswer = z.infer<typeof SubmissionConfirmationAnswer>

export const CreateTaskRequest = z
  .object({
    positionId: PositiveInt.optional(),
    recommendation: RecommendationAttribution.optional(),
    profileId: PositiveInt.optional(),
    url: HttpUrlText.optional(),
    /** Path in the object storage. */
    attachmentPath: z.string().optional(),
    browserProvider: CloudBrowserProvider.optional(),
    /** Progress made so far, when a task moves from the desktop client to the cloud. */
    handoffNote: z.string().max(12000).optional(),
    /** The user knows of the one that was sent or is under way, and wants another. */
    again: z.boolean().optional(),
  })
  .superRefine(
    joinedRules(({ positionId, url }, fail) => {
      if (!positionId && !url) fail('positionId', 'positionId 或 url 至少提供一个')
    }),
  )
export type CreateTaskRequest = z.infer<typeof CreateTaskRequest>

export const BatchCreateTasksRequest = z.object({
  tasks: z.array(CreateTaskRequest).min(1),
  /** Holds for every task. */
  browserProvider: CloudBrowserProvider.optional(),
})
export type BatchCreateTasksRequest = z.infer<typeof BatchCreateTasksRequest>

export const BatchCreateTasksResult = z.object({
  tasks: z.array(ApplicationTask),
  rejected: z
    .array(
      z.object({
        url: z.string().optional(),
        positionId: z.number().optional(),
        reason: z.string(),
        /** As a refused single start would name it. */
        code: z.union([z.string(), z.number()]).optional(),
      }),
    )
    .optional(),
  blocked: z.array(z.object({ url: z.string(), reason: z.string() })),
})
export type BatchCreateTasksResult = z.infer<typeof BatchCreateTasksResult>

export const TaskListQuery = z.object({
  /** Statuses separated by commas. */
  status: z.string().optional(),
  page: QueryPositiveInt.default(1),
  pageSize: queryPositiveInt(500).default(20),
})
export type TaskListQuery = z.infer<typeof TaskListQuery>

export const TaskListPage = z.object({
  items: z.array(ApplicationTask),
  total: CountInt,
  page: PositiveInt,
  pageSize: PositiveInt,
  totalPages: CountInt,
})
export type TaskListPage = z.infer<typeof TaskListPage>

export const SendTaskMessageRequest = z
  .object({
    clientMessageId: UuidText.optional(),
    message: z.string().trim().max(4000),
    attachmentIds: z.array(PositiveInt).max(5).optional(),
  })
  .superRefine(
    joinedRules(({ message, attachmentIds }, fail) => {
      if (!message && !attachmentIds?.length) fail('message', '请输入消息或添加附件')
    }),
  )
export type SendTaskMessageRequest = z.infer<typeof SendTaskMessageRequest>

export const TaskDetailsEdit = z.strictObject({
  company: z.string().trim().min(1, '请输入公司名称').max(200, '公司名称最多 200 字'),
  /** The empty text clears the title. */
  jobPosition: z.string().trim().max(200, '岗位名称最多 200 字'),
})
export type TaskDetailsEdit = z.infer<typeof TaskDetailsEdit>

export const DesktopApplicationRegistration = z.object({
  /** The desktop task's own id, so that both sides share it. */
  id: UuidText.optional(),
  url: HttpUrlText.max(8192),
  profileId: PositiveInt,
  positionId: PositiveInt.nullish(),
  recommendation: RecommendationAttribution.optional(),
  /** The user knows that it was sent before, and wants another. */
  again: z.boolean().optional(),
})
export type DesktopApplicationRegistration = z.infer<typeof DesktopApplicationRegistration>
