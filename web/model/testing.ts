import { ApplicationTask, type ApplicationTaskInput } from './task'

/** Builders for tests: a case names only what it is about. */
const sentAt = '2026-12-31T08:00:00.000Z'

/** A task as the server sends it. */
export const taskRecord = (fields: Partial<ApplicationTaskInput> = {}): ApplicationTaskInput => ({
  id: 'task-1',
  uid: 7,
  status: 'RUNNING',
  pendingSubmission: null,
  attention: null,
  createdAt: sentAt,
  updatedAt: sentAt,
  ...fields,
})

export const applicationTask = (fields: Partial<ApplicationTaskInput> = {}): ApplicationTask =>
  ApplicationTask.parse(taskRecord(fields))
