import { apiOf } from '@/web/core/api/calls'
import type { TrackedPosition } from '@/web/model/applications/position'
import { positionCalls, positionEventCalls } from '@/web/model/calls/positions'

export const positionApi = apiOf(positionCalls)
export const positionEventApi = apiOf(positionEventCalls)

/** The server gives every position that it keeps an id. */
export type SavedPosition = TrackedPosition & { id: number }

export const isSaved = (position: TrackedPosition): position is SavedPosition =>
  position.id !== undefined
