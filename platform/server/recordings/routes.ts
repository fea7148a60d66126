import { resource } from '@/platform/server/http/resource'
import { taskReplayCalls } from '@/web/model/calls/task-review'

export const taskReplayRoutes = resource(taskReplayCalls, ({ store, recordings }) => ({
  read({ uid, id, query: { includeRecordingEvents } }) {
    const task = store.tasks.own(uid, id)
    return {
      taskId: task.id,
      messages: store.taskMessages.under(task.id),
      recording: recordings.whole(task.id, { isBrief: !includeRecordingEvents }),
    }
  },
  events: ({ uid, id, query: { cursor } }) => recordings.page(store.tasks.own(uid, id).id, cursor),
}))
