import type { MessageFromWorker, MessageToWorker } from '@/web/model/agents/agent-messages'
import { createMainLine } from './main-line'
import { readMaterial } from './read-material'
import { createWorker } from './worker'

const MODEL_SILENCE = 120_000

/** The agent without a process of its own, for development and tests. */
export function launchInProcess(hear: (message: MessageFromWorker) => void) {
  const line = createMainLine((message) => queueMicrotask(() => hear(structuredClone(message))))
  const worker = createWorker({
    line,
    telemetry: null,
    revision: '',
    silence: MODEL_SILENCE,
    readMaterial,
  })
  return {
    post: (message: MessageToWorker) => void worker.receive(structuredClone(message)),
    end: () => void worker.close(),
  }
}
