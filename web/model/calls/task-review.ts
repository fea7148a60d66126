import { z } from 'zod'
import {
  SharedTaskReview,
  TaskShareAccess,
  TaskShareLink,
  TaskShareLinkRequest,
  TaskShareUnlockRequest,
} from '@/web/model/applications/task-share'
import { ReplayEventsPage, ReplayVideoExport, TaskReplay } from '@/web/model/browsers/replay'
import { ReviewState } from '@/web/model/reviews/review'
import { ReviewFileAnswer } from '@/web/model/reviews/review-field'
import {
  ReviewDraftSave,
  ReviewFileUpload,
  ReviewMaterialConfirm,
  ReviewRoundSubmit,
} from '@/web/model/reviews/review-requests'
import type { CallTable } from './call'

/** What an agent did, to be looked at again. */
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

/** What was asked and captured for those who look after the materials, as the task's owner sees it. */
export const taskReviewCalls = {
  read: { method: 'GET', path: '/apply/tasks/:id/review', result: ReviewState },
  asset: { method: 'GET', path: '/apply/tasks/:id/review/assets/:assetId', bytes: true },
  /** A new link replaces the task's earlier one. */
  createLink: {
    method: 'POST',
    path: '/apply/tasks/:id/share-link',
    body: TaskShareLinkRequest,
    result: TaskShareLink,
  },
  revokeLink: {
    method: 'POST',
    path: '/apply/tasks/:id/share-link/revoke',
    body: z.object({}),
  },
} satisfies CallTable

const open = true
const patience = 120_000

/** For holders of a link. All but the first want the access token of the first in `X-Share-Access`. */
export const taskShareCalls = {
  unlock: {
    method: 'POST',
    path: '/apply/public-shares/:token/unlock',
    open,
    body: TaskShareUnlockRequest,
    result: TaskShareAccess,
  },
  read: { method: 'GET', path: '/apply/public-shares/:token', open, result: SharedTaskReview },
  draft: {
    method: 'POST',
    path: '/apply/public-shares/:token/draft',
    open,
    patience,
    body: ReviewDraftSave,
    result: ReviewState,
  },
  submit: {
    method: 'POST',
    path: '/apply/public-shares/:token/submit',
    open,
    patience,
    body: ReviewRoundSubmit,
  },
  upload: {
    method: 'POST',
    path: '/apply/public-shares/:token/upload',
    open,
    patience,
    heavy: true,
    body: ReviewFileUpload,
    result: ReviewFileAnswer,
  },
  confirm: {
    method: 'POST',
    path: '/apply/public-shares/:token/confirm',
    open,
    patience,
    body: ReviewMaterialConfirm,
  },
  asset: { method: 'GET', path: '/apply/public-shares/:token/assets/:assetId', open, bytes: true },
  archive: {
    method: 'GET',
    path: '/apply/public-shares/:token/materials/:version/zip',
    open,
    patience,
    bytes: true,
  },
  replay: {
    method: 'GET',
    path: '/apply/public-shares/:token/replay',
    open,
    query: z.object({ cursor: z.coerce.number().int().min(0) }),
    result: ReplayEventsPage,
  },
  /** A video of what is recorded by now. */
  orderVideo: {
    method: 'POST',
    path: '/apply/public-shares/:token/exports',
    open,
    patience,
    body: z.object({}),
    result: ReplayVideoExport,
  },
  videoState: {
    method: 'GET',
    path: '/apply/public-shares/:token/exports/:exportId',
    open,
    result: ReplayVideoExport,
  },
  video: {
    method: 'GET',
    path: '/apply/public-shares/:token/exports/:exportId/video',
    open,
    patience,
    bytes: true,
  },
} satisfies CallTable
