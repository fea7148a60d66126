import type { CallOptions } from '@/web/core/api/calls'
import type { ApplicationTask } from '@/web/model/applications/task'
import { listApplyTasks } from './task-api'

export type TaskPatch = Partial<ApplicationTask> & { id: string }

const PAGE_SIZE = 500

/** Every page of the user's tasks, or null once somebody else is signed in. */
export async function loadWholeList(
  current: () => boolean,
  options?: CallOptions,
): Promise<ApplicationTask[] | null> {
  const found: ApplicationTask[] = []
  for (let page = 1, pages = 1; page <= pages; page++) {
    const { items, totalPages } = await listApplyTasks({ page, pageSize: PAGE_SIZE }, options)
    if (!current()) return null
    found.push(...items)
    pages = totalPages
  }
  return found
}

/**
 * The loaded list with what events changed while it was loading: the pages may be older than they.
 * Tasks that came up meanwhile stand first.
 */
export function mergeLoaded(
  loaded: readonly ApplicationTask[],
  changed: ReadonlyMap<string, TaskPatch>,
  listed: readonly ApplicationTask[],
): ApplicationTask[] {
  const tasks = new Map(loaded.map((task) => [task.id, task]))
  const isNew = ({ id }: ApplicationTask) => changed.has(id) && !tasks.has(id)
  const added = listed.filter(isNew)
  return [...added, ...tasks.values()].map((task) => ({ ...task, ...changed.get(task.id) }))
}
