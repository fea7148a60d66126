import type { MessageFromWorker } from '@/web/model/agent-messages'

export type CommandRequest = Extract<MessageFromWorker, { type: 'browser-request' }>

/** Runs the commands of one task one after the other, those of different tasks side by side. */
export function createCommandQueue(carryOut: (request: CommandRequest) => Promise<unknown>) {
  const last = new Map<string, Promise<unknown>>()

  /** The user's verification code expires while it waits. */
  const isUrgent = ({ command }: CommandRequest) =>
    command.action === 'agent_api' && command.op === 'captcha.solve'

  return async function run(request: CommandRequest): Promise<unknown> {
    if (isUrgent(request)) return carryOut(request)
    const { taskId } = request
    const turn = (last.get(taskId) ?? Promise.resolve()).then(
      () => carryOut(request),
      () => carryOut(request),
    )
    last.set(taskId, turn)
    try {
      return await turn
    } finally {
      if (last.get(taskId) === turn) last.delete(taskId)
    }
  }
}
