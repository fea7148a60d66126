import { z } from 'zod'
import {
  PositionCreateRequest,
  PositionUpdateRequest,
  TrackedPosition,
} from '@/web/model/applications/position'
import {
  PositionEvent,
  PositionEventCompletion,
  PositionEventForm,
} from '@/web/model/applications/position-event'
import { PositionStageMove } from '@/web/model/applications/position-stage'
import type { CallTable } from './call'

/** The progress board. */
export const positionCalls = {
  list: { method: 'GET', path: '/positions', result: z.array(TrackedPosition) },
  /** Answers the position that is there already when the job is on the board. */
  track: {
    method: 'POST',
    path: '/positions',
    once: true,
    body: PositionCreateRequest,
    result: TrackedPosition,
  },
  edit: {
    method: 'PATCH',
    path: '/positions/:id',
    body: PositionUpdateRequest,
    result: TrackedPosition,
  },
  move: {
    method: 'PATCH',
    path: '/positions/:id/status',
    body: PositionStageMove,
    result: TrackedPosition,
  },
  remove: { method: 'DELETE', path: '/positions/:id', once: true },
} satisfies CallTable

/** Interviews, tests and other dates of a position. */
export const positionEventCalls = {
  list: { method: 'GET', path: '/positions/events', result: z.array(PositionEvent) },
  add: {
    method: 'POST',
    path: '/positions/:id/events',
    once: true,
    body: PositionEventForm,
    result: PositionEvent,
  },
  edit: {
    method: 'PATCH',
    path: '/positions/:id/events/:eventId',
    body: PositionEventForm,
    result: PositionEvent,
  },
  complete: {
    method: 'PATCH',
    path: '/positions/:id/events/:eventId/completion',
    body: PositionEventCompletion,
    result: PositionEvent,
  },
  remove: { method: 'DELETE', path: '/positions/:id/events/:eventId', once: true },
} satisfies CallTable
