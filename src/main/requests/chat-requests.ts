import { chatState, ownsTask } from '@/src/main/tasks'
import type { chatBridge } from '@/web/model/desktop-bridges'
import type { BridgeHandlers } from '@/web/model/page-bridge'
import type { RequestParts } from './request-parts'

/** The conversation of the selected task. */
export function chatRequests({
  state,
  control,
  publisher,
}: RequestParts): BridgeHandlers<typeof chatBridge> {
  return {
    state: () => chatState(publisher.snapshot()),
    async stop(taskId) {
      if (!ownsTask(state, state.tasks.get(taskId))) throw new Error('对话不存在')
      await control.stopTask(taskId)
    },
  }
}
