import { z } from 'zod'
import { FeedbackCreate, FeedbackReply, FeedbackThread } from '@/web/model/accounts/feedback'
import { PositiveInt } from '@/web/model/field-types'
import type { CallTable, PushTable } from './call'

export const feedbackCalls = {
  submit: {
    method: 'POST',
    path: '/feedback',
    once: true,
    body: FeedbackCreate,
    result: z.object({ id: PositiveInt }),
  },
  list: {
    method: 'GET',
    path: '/feedback/mine',
    result: z.object({ items: z.array(FeedbackThread) }),
  },
  reply: {
    method: 'POST',
    path: '/feedback/:id/messages',
    once: true,
    body: FeedbackReply,
    result: FeedbackThread,
  },
  markRead: { method: 'POST', path: '/feedback/:id/read' },
} satisfies CallTable

export const feedbackPushes = {
  /** An operator answered one of the user's threads. */
  replied: { channel: 'feedback', event: 'REPLIED', payload: FeedbackThread },
} satisfies PushTable
