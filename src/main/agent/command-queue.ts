import type { MessageFromWorker } from '@/web/model/agents/agent-messages'
import { createTurns } from '@/web/model/in-turn'

export type CommandRequest = Extract<MessageFromWorker, { type: 'browser-request' }>

/** Runs the commands of one task one after the other, those of different tasks side by side. */
export function createCommandQueue(carryOut: (request: CommandRequest) => Promise<unknown>) {
  const inTurn = createTurns()

  /** The user's verification code expires while it waits. */
  const isUrgent = ({ command }: CommandRequest) =>
    command.action === 'agent_api' && command.op === 'captcha.solve'

  return (request: CommandRequest): Promise<unknown> =>
    isUrgent(request) ? carryOut(request) : inTurn(request.taskId, () => carryOut(request))
}
