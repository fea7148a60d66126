import { isAskedFirst } from '@/web/model/agents/message-texts'
import type { JsonObject } from '@/web/model/field-types'
import type { ChatItem, ToolResultContent } from './chat-items'

/** The user stopped the agent in the middle of this step. */
export const isInterruptedResult = (result: ToolResultContent | null | undefined): boolean =>
  !!result?.isError && !!result.interruptedBy

export function toolResultText(result: ToolResultContent): string {
  if (!isInterruptedResult(result)) return result.text ?? ''
  return result.interruptedBy === 'user_close'
    ? '你已关闭任务，本次操作已中断。'
    : '你已停止操作，本次操作已中断。'
}

export function summarizeToolResults(items: readonly ChatItem[]) {
  const results = items.flatMap((item) =>
    item.kind === 'tool' && item.resultContent ? [item.resultContent] : [],
  )
  return {
    failed: results.some((result) => result.isError && !isInterruptedResult(result)),
    interrupted: results.some(isInterruptedResult),
    completed: results.filter((result) => !result.isError && !isAskedFirst(result)).length,
  }
}

export const formatToolArguments = (toolArguments: JsonObject | null | undefined): string =>
  toolArguments && Object.keys(toolArguments).length > 0
    ? JSON.stringify(toolArguments, null, 2)
    : ''
