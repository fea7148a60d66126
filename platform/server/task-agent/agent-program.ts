import { fork } from 'node:child_process'
import { MessageFromWorker, type MessageToWorker } from '@/web/model/agents/agent-messages'

/** The agent's program, running. */
export interface AgentProgram {
  post: (message: MessageToWorker) => void
  end: () => void
}

export type LaunchAgent = (
  hear: (message: MessageFromWorker) => void,
  onEnded: () => void,
) => AgentProgram

/** What a program needs to run at all; the rest of this process's settings are none of its business. */
const NEEDED = ['PATH', 'HOME', 'TMPDIR', 'TEMP', 'SystemRoot', 'LANG', 'TZ']

/** The program as a process of its own, which ends with this one. */
export const launchProgram =
  (path: string): LaunchAgent =>
  (hear, onEnded) => {
    const env = Object.fromEntries(NEEDED.map((name) => [name, process.env[name]]))
    // What it prints may quote pages and messages.
    const stdio: ('ignore' | 'ipc')[] = ['ignore', 'ignore', 'ignore', 'ipc']
    const child = fork(path, [], { env, stdio, execArgv: [] })
    child.on('message', (message) => {
      const known = MessageFromWorker.safeParse(message)
      if (known.success) hear(known.data)
    })
    child.once('error', onEnded)
    child.once('exit', onEnded)
    return {
      post(message) {
        // A channel that closes meanwhile is told by the exit.
        if (child.connected) child.send(message, () => {})
      },
      end() {
        if (child.connected) child.disconnect()
      },
    }
  }
