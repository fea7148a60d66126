import type { TaskEntry } from './desktop-state'

const statusLabels: Partial<Record<TaskEntry['status'], string>> = {
  running: '岚舟 AI 执行中',
  queued: '排队中',
  idle: '已暂停，等待继续',
  stopped: '已暂停',
  closed: '已结束',
  completed: '已完成',
  error: '需要检查',
  interrupted: '运行已中断',
}

/** How an application of the client stands, in words for its user. */
export function applicationStatusLabel({
  status,
  waitingLabel,
}: Pick<TaskEntry, 'status' | 'waitingLabel'>): string {
  if (status === 'needs_user') return waitingLabel || '需要你处理'
  return statusLabels[status] ?? status
}
