import type { AgentCommand } from '@/web/model/agents/agent-commands'
import type { MessageFromWorker, RunMessage } from '@/web/model/agents/agent-messages'
import { createTurns } from '@/web/model/in-turn'
import type { AgentProgram, LaunchAgent } from './agent-program'

export const STOPPED = '操作已暂停，请重新观察页面后继续'
const GONE = '助手的程序意外结束了。请核对网页后，发送消息继续。'

export type Heard<Type extends MessageFromWorker['type']> = Extract<
  MessageFromWorker,
  { type: Type }
>
/** What a turn tells; `result` and `error` are its last words. */
export type AgentReport = Heard<'chat-message' | 'chat-delta' | 'result' | 'error'>

/** Whoever has a turn done. */
export interface RunOwner {
  /** Does what the agent wants done outside its own process. */
  carryOut: (command: AgentCommand) => Promise<unknown>
  hear: (report: AgentReport) => void
}

/** The turns that are under way in the agents' program, at most one of each task or conversation. */
export function createAgentRuns(launch: LaunchAgent | undefined, log: (line: string) => void) {
  const runs = new Map<string, RunOwner & { epoch: string }>()
  const splices = new Map<string, (isTaken: boolean) => void>()
  const inTurn = createTurns()
  let program: AgentProgram | undefined
  let isClosed = false

  function takeProgram(): AgentProgram {
    program ??= launch!(hear, () => {
      program = undefined
      const lost = [...runs]
      runs.clear()
      for (const settle of splices.values()) settle(false)
      splices.clear()
      if (isClosed) return
      log('The agents’ program has ended unexpectedly.')
      for (const [taskId, { epoch, hear: tell }] of lost) {
        tell({ type: 'error', taskId, epoch, message: GONE })
      }
    })
    return program
  }

  const answer = (id: string, outcome: { result?: unknown; error?: string }) =>
    program?.post({ type: 'browser-result', id, ...outcome })

  async function serve({ id, taskId, epoch, command }: Heard<'browser-request'>): Promise<void> {
    try {
      const run = runs.get(taskId)
      if (run?.epoch !== epoch) throw new Error(STOPPED)
      answer(id, { result: await run.carryOut(command) })
    } catch (error) {
      answer(id, { error: error instanceof Error ? error.message : String(error) })
    }
  }

  function hear(message: MessageFromWorker): void {
    if (isClosed) return
    switch (message.type) {
      case 'browser-request':
        void inTurn(message.taskId, () => serve(message))
        break
      case 'agent-telemetry':
        answer(message.id, { error: 'trace upload pending' })
        break
      case 'reply': {
        const { accepted } = (message.result ?? {}) as { accepted?: boolean }
        splices.get(message.id)?.(accepted === true)
        splices.delete(message.id)
        break
      }
      case 'chat-message':
      case 'chat-delta':
      case 'result':
      case 'error': {
        const { taskId, epoch, type } = message
        const run = runs.get(taskId)
        if (run?.epoch !== epoch) return
        if (type === 'result' || type === 'error') runs.delete(taskId)
        if (type === 'error') log(`The agent of ${taskId} has failed: ${message.fault}`)
        run.hear(message)
        break
      }
      // Only a client waits for these, or shows them.
      case 'ready':
      case 'fatal':
      case 'stopped':
      case 'trace':
    }
  }

  return {
    /** There is a program to do them. */
    exist: launch !== undefined,
    begin(message: RunMessage, owner: RunOwner): void {
      runs.set(message.taskId, { epoch: message.epoch, ...owner })
      takeProgram().post(message)
    },
    /** Its owner hears nothing more of it. */
    stop(taskId: string): void {
      if (runs.delete(taskId)) program?.post({ type: 'stop', taskId })
    },
    /** Offers a text to a turn under way; answers whether it has been taken in. */
    splice(taskId: string, text: string): Promise<boolean> {
      const epoch = runs.get(taskId)?.epoch
      if (epoch === undefined) return Promise.resolve(false)
      const id = crypto.randomUUID()
      return new Promise((resolve) => {
        splices.set(id, resolve)
        program?.post({ type: 'splice', id, taskId, epoch, text })
      })
    },
    close(): void {
      isClosed = true
      program?.end()
    },
  }
}
export type AgentRuns = ReturnType<typeof createAgentRuns>
