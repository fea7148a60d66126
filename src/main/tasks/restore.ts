import { isDeepStrictEqual } from 'node:util'
import type { ClientState } from './client-state'
import { type DesktopTask, SavedTask, TaskId } from './desktop-task'
import { newTask } from './new-task'
import { hideInternalMessages } from './task-messages'
import { settleAnswered, settleCard } from './transitions'

export interface RestoredTask {
  task: DesktopTask
  /** Its page was the client's own demo page. */
  isDemo: boolean
}

/** Field by field: one that cannot be read takes its default, and the others stay. */
function readFields(entry: object): Partial<SavedTask> {
  const values = new Map(Object.entries(entry))
  return Object.fromEntries(
    Object.entries(SavedTask.shape).flatMap(([field, schema]) => {
      const value = values.has(field) ? schema.safeParse(values.get(field)) : null
      return value?.success ? [[field, value.data]] : []
    }),
  )
}

/** Whether this client reads all of a saved task: a newer one may have written more. */
export function isUnderstood(entry: unknown): boolean {
  if (typeof entry !== 'object' || entry === null) return false
  const read: unknown = JSON.parse(JSON.stringify(readFields(entry)))
  return isDeepStrictEqual(read, entry) && TaskId.safeParse((read as Partial<SavedTask>).id).success
}

/** Makes the saved tasks again, in their order. */
export function restoreTasks(state: ClientState, entries: readonly unknown[]): RestoredTask[] {
  return entries.flatMap((entry) => {
    if (typeof entry !== 'object' || entry === null) return []
    const { isDemo = false, ...saved } = readFields(entry)
    if (!TaskId.safeParse(saved.id).success) return []
    const browserUsed = saved.browserUsed ?? (!!saved.url && !isDemo)
    const task = newTask(state, { ...saved, browserUsed })
    hideInternalMessages(task)
    if (task.status === 'interrupted') settleAnswered(task)
    else settleCard(task)
    return [{ task, isDemo }]
  })
}
