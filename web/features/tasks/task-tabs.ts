import type { TaskStatus } from '@/web/model/applications/task'

export type ApplyTaskTab = 'all' | 'queued' | 'needs_action' | 'ongoing' | 'completed' | 'closed'

export const taskTabStatuses: Record<ApplyTaskTab, readonly TaskStatus[]> = {
  all: ['QUEUED', 'RUNNING', 'IDLE', 'SUCCEEDED', 'CLOSED'],
  queued: ['QUEUED'],
  needs_action: ['IDLE'],
  ongoing: ['RUNNING'],
  completed: ['SUCCEEDED'],
  closed: ['CLOSED'],
}

const tabs = Object.keys(taskTabStatuses) as ApplyTaskTab[]

/** All of them: those, too, whose status is a new word. */
export const isListedUnder = (tab: ApplyTaskTab, status: string): boolean =>
  tab === 'all' || taskTabStatuses[tab].some((listed) => listed === status)

export const taskTabOf = (status: string | null | undefined): ApplyTaskTab | undefined =>
  tabs.find((tab) => tab !== 'all' && isListedUnder(tab, status ?? ''))

export function countTabs(tasks: readonly { status: string }[]): Record<ApplyTaskTab, number> {
  const counts = { all: 0, queued: 0, needs_action: 0, ongoing: 0, completed: 0, closed: 0 }
  for (const { status } of tasks) {
    counts.all++
    const tab = taskTabOf(status)
    if (tab) counts[tab]++
  }
  return counts
}

/** Tabs that show a task from the click on, before the server knows it. */
export const placeholderTabs: readonly ApplyTaskTab[] = ['all', 'ongoing']
