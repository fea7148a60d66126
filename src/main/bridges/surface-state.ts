import type { ShellSnapshot, SurfaceState } from '@/web/model/desktop-state'

/** What the workbench may know of the client's state. */
export function surfaceState(snapshot: ShellSnapshot): SurfaceState {
  const { revision, taskId = null, activeTabId, task, tabs, preview, tasks } = snapshot
  return {
    revision,
    taskId,
    activeTabId,
    task: task && {
      id: task.id,
      title: task.title,
      kind: task.kind,
      status: task.status,
      browserMode: task.browserMode,
    },
    tabs: tabs.filter((tab) => tab.taskId === taskId),
    preview,
    conversations: tasks
      .filter(({ kind, archived }) => kind === 'conversation' && !archived)
      .map(({ id, title, updatedAt }) => ({ id, title, updatedAt })),
  }
}
