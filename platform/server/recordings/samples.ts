import { gunzipSync } from 'node:zlib'
import type { ServerParts } from '@/platform/server/parts'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import type { TaskMessage } from '@/web/model/applications/task-message'
import type { RecordedEvent } from '@/web/model/browsers/recording'
import packed from './sample-application.txt?raw'

/** An application on the sample recruiting site, with what was said. Times count from its start. */
interface SampleApplication {
  events: (RecordedEvent & { timestamp: number })[]
  messages: (Pick<TaskMessage, 'turn' | 'seq' | 'role' | 'type' | 'content'> & { at: number })[]
}

const inJson = (text: string) => JSON.stringify(text).slice(1, -1)

/** Gives a task that has ended the conversation and the recording of a real one. */
export function addRecordedApplication(
  { tasks, recordings }: Pick<ServerParts, 'tasks' | 'recordings'>,
  task: StoredTask,
  endedAt: number,
) {
  const text = gunzipSync(Buffer.from(packed, 'base64'))
    .toString()
    .replaceAll('示例企业', inJson(task.company ?? '示例企业'))
    .replaceAll('校招职位 2', inJson(task.jobPosition ?? '校招职位'))
  const { events, messages } = JSON.parse(text) as SampleApplication
  const startedAt = endedAt - Math.max(...messages.map(({ at }) => at))
  for (const { at, ...message } of messages) {
    const id = `${task.id}:${message.turn}:${message.seq}`
    tasks.put(task, { id, ...message, createdAt: new Date(startedAt + at).toISOString() })
  }
  recordings.add(
    task.id,
    events.map((event) => ({ ...event, timestamp: startedAt + event.timestamp })),
  )
  recordings.save(task.id)
}
