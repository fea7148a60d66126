import { z } from 'zod'
import { ReplayEventsPage, TaskReplay } from '@/web/model/replay'
import {
  SharedTaskReview,
  TaskShareAccess,
  TaskShareLink,
  TaskShareLinkRequest,
  TaskShareUnlockRequest,
} from '@/web/model/task-share'
import type { CallTable } from './call'

/** What an agent did, to be looked at again. The local server records nothing yet. */
export const taskReplayCalls = {
  read: {
    method: 'GET',
    path: '/apply/tasks/:id/replay',
    query: z.object({ includeRecordingEvents: z.stringbool().default(false) }),
    result: TaskReplay,
    patience: 120_000,
  },
  events: {
    method: 'GET',
    path: '/apply/tasks/:id/replay/chunks',
    query: z.object({ cursor: z.coerce.number().int().min(0) }),
    result: ReplayEventsPage,
  },
} satisfies CallTable

/** Links that let others look at an application. The local server hands out none yet. */
export const taskShareCalls = {
  /** A new link replaces the task's earlier one. */
  create: {
    method: 'POST',
    path: '/apply/tasks/:id/share-link',
    body: TaskShareLinkRequest,
    result: TaskShareLink,
  },
  revoke: { method: 'POST', path: '/apply/tasks/:id/share-link/revoke' },
  unlock: {
    method: 'POST',
    path: '/apply/public-shares/:token/unlock',
    open: true,
    body: TaskShareUnlockRequest,
    result: TaskShareAccess,
  },
  read: {
    method: 'GET',
    path: '/apply/public-shares/:token',
    open: true,
    result: SharedTaskReview,
  },
} satisfies CallTable
