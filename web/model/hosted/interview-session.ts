import { z } from 'zod'
import { required } from '@/web/model/described-fields'
import { DateTime, UrlText } from '@/web/model/field-types'

export const InterviewSessionMessage = z.object({
  role: z
    .enum(['interviewer', 'user-inquiry', 'user-answer', 'ai'])
    .describe('角色 (interviewer/user-inquiry/user-answer/ai)'),
  content: z
    .object({
      text: required('文本内容'),
      images: z.array(UrlText).optional().describe('图片内容 (URL 列表)'),
    })
    .describe('消息内容'),
  createdAt: DateTime.optional().describe('创建时间'),
})
export type InterviewSessionMessage = z.infer<typeof InterviewSessionMessage>

const SessionType = z.string().default('interview').describe('类型 (interview/written/mock)')

/** One interview, written test or mock interview. */
export const InterviewSession = z.object({
  id: z.number().optional(),
  uid: z.number().describe('UID'),
  type: SessionType,
  positionId: z.number().nullish().describe('关联职位ID'),
  messages: z.array(InterviewSessionMessage).nullish().describe('对话历史'),
  createdAt: DateTime.optional(),
  updatedAt: DateTime.optional(),
})
export type InterviewSession = z.infer<typeof InterviewSession>

export const InterviewSessionKey = z.object({
  id: z.number().describe('面试ID'),
  type: SessionType,
})
export type InterviewSessionKey = z.infer<typeof InterviewSessionKey>
