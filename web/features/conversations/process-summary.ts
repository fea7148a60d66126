import { toolActivityLabel } from '@/web/features/tasks'
import type { ChatItem } from './chat-items'
import { isInterruptedResult, summarizeToolResults } from './tool-results'

export interface ProcessSummary {
  state: 'running' | 'failed' | 'interrupted' | 'done'
  label: string
  /** How far it came; empty when there is nothing to tell. */
  meta: string
}

export function processSummary(items: readonly ChatItem[], running: boolean): ProcessSummary {
  const steps = items.filter((item) => item.kind === 'tool')
  const current = steps.at(-1)
  if (running) {
    const label = current ? toolActivityLabel(current) : '思考中…'
    return { state: 'running', label, meta: current ? `进行到第 ${steps.length} 步` : '' }
  }
  const { interrupted, completed } = summarizeToolResults(steps)
  // What a later step has put right is nothing to be told of.
  const lastDone = steps.findLastIndex(({ resultContent }) => resultContent?.isError === false)
  const place = steps.findIndex(
    ({ resultContent: result }, at) =>
      at > lastDone && result?.isError && !isInterruptedResult(result),
  )
  if (place >= 0) {
    return { state: 'failed', label: '执行过程有异常', meta: `第 ${place + 1} 步失败` }
  }
  const meta = completed > 0 ? `已完成 ${completed} 步` : ''
  return interrupted
    ? { state: 'interrupted', label: '操作已中断', meta }
    : { state: 'done', label: '执行过程', meta }
}

export const chatItemStartTime = (item: ChatItem): Date =>
  item.kind === 'tool' ? (item.call?.createdAt ?? item.createdAt) : item.message.createdAt

const chatItemEndTime = (item: ChatItem): Date =>
  item.kind === 'tool' ? (item.result?.createdAt ?? item.createdAt) : item.message.createdAt

/** Milliseconds from the user's request, else the first step, to the reply, else the last step. */
export function processDuration(
  items: readonly ChatItem[],
  startedAt?: number,
  endedAt?: number,
): number | null {
  const start = startedAt ?? Math.min(...items.map((item) => chatItemStartTime(item).getTime()))
  const end = endedAt ?? Math.max(...items.map((item) => chatItemEndTime(item).getTime()))
  return Number.isFinite(end - start) ? Math.max(0, end - start) : null
}

export function durationText(duration: number | null): string {
  if (duration === null) return '查看过程'
  const seconds = Math.floor(duration / 1000)
  if (seconds < 1) return '用时不足 1 秒'
  if (seconds < 60) return `用时 ${seconds} 秒`
  const rest = seconds % 60
  return `用时 ${Math.floor(seconds / 60)} 分${rest ? ` ${rest} 秒` : ''}`
}

/** What the agent is at, as the last row of the conversation tells. */
export function workLabel(lastItem: ChatItem | undefined): string {
  const isUnderWay = lastItem?.kind === 'tool' && !lastItem.result
  return isUnderWay ? `${toolActivityLabel(lastItem)}…` : '正在处理…'
}
