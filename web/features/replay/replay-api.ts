import { apiOf } from '@/web/core/api/calls'
import { taskReplayCalls } from '@/web/model/calls/task-review'

const replays = apiOf(taskReplayCalls)

export const getTaskReplay = (id: string, includeRecordingEvents = false) =>
  replays.read({ id, query: { includeRecordingEvents } })

export const getTaskReplayChunks = (id: string, cursor: number) =>
  replays.events({ id, query: { cursor } })
