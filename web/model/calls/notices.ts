import { z } from 'zod'
import { UserNotice } from '@/web/model/accounts/notice'
import type { CallTable, PushTable } from './call'

/** What an operator tells one user. */
export const noticeCalls = {
  unread: {
    method: 'GET',
    path: '/notices/unread',
    result: z.object({ items: z.array(UserNotice) }),
  },
  markRead: { method: 'POST', path: '/notices/:id/read' },
} satisfies CallTable

export const noticePushes = {
  created: { channel: 'notice', event: 'CREATED', payload: UserNotice },
} satisfies PushTable
