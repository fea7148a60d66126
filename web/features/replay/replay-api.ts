import { apiOf } from '@/web/core/api/calls'
import { taskReplayCalls } from '@/web/model/calls/task-review'

const replays = apiOf(taskReplayCalls)
/** The replay itself says what is wrong. */
const silent = true

export const getTaskReplay = (id: string, includeRecordingEvents = false) =>
  replays.read({ id, query: { includeRecordingEvents } }, { silent })

export const getTaskReplayChunks = (id: string, cursor: number) =>
  replays.events({ id, query: { cursor } }, { silent })
