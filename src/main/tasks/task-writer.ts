import { type ClientState, tabUrl, taskTab, taskWebsiteUrl } from './client-state'
import { type DesktopTask, SavedTask } from './desktop-task'
import { keptMessages } from './task-messages'

type Field = keyof SavedTask
const fields = Object.keys(SavedTask.shape) as Field[]

interface Written {
  values: unknown[]
  bytes: Uint8Array
}

/** Turns tasks into the saved form; a task that has not changed costs only a look at its fields. */
export function createTaskWriter(state: ClientState, demoUrl: () => string) {
  const written = new WeakMap<DesktopTask, Written>()

  function valueOf(task: DesktopTask, field: Field): unknown {
    if (field === 'url') {
      return taskWebsiteUrl(task, state.workbenchOrigin, taskTab(state, task)?.url)
    }
    if (field === 'isDemo') return tabUrl(state, task) === demoUrl()
    return task[field]
  }

  /** A comma and the task as JSON, the same object as before when nothing has changed. */
  return function bytesOf(task: DesktopTask, onWritten?: () => void): Uint8Array {
    const values = fields.map((field) => valueOf(task, field))
    const last = written.get(task)
    if (last && values.every((value, at) => value === last.values[at])) return last.bytes
    const record = Object.fromEntries(fields.map((field, at) => [field, values[at]]))
    const bytes = Buffer.from(
      `,${JSON.stringify({ ...record, messages: keptMessages(task.messages) })}`,
    )
    written.set(task, { values, bytes })
    onWritten?.()
    return bytes
  }
}

/** The tasks as one JSON list. Nothing is copied: the whole list may be large. */
export function* listOf(parts: readonly Uint8Array[]): Generator<Uint8Array> {
  yield Buffer.from('[')
  for (const [at, part] of parts.entries()) yield at === 0 ? part.subarray(1) : part
  yield Buffer.from(']')
}
