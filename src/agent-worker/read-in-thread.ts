import { Worker } from 'node:worker_threads'
import type { ReadMaterial } from './read-material'
import type { ToolOutcome } from './tools'

const READ_MS = 60_000
const MEMORY_MB = 1024

const tooDemanding: ToolOutcome = {
  text: '文件内容过于复杂，无法读取，请用户另存为 PDF 或文字版',
  isError: true,
}

/** Whatever a file does to its reader, the agent and its other tasks go on. */
export const readInThread =
  (program: string): ReadMaterial =>
  (request) =>
    new Promise((resolve) => {
      const thread = new Worker(program, {
        workerData: request,
        resourceLimits: { maxOldGenerationSizeMb: MEMORY_MB },
        stdout: true,
        stderr: true,
      })
      const finish = (outcome: ToolOutcome | string) => {
        clearTimeout(timeout)
        resolve(outcome)
        void thread.terminate()
      }
      const timeout = setTimeout(() => finish(tooDemanding), READ_MS)
      thread.once('message', finish)
      thread.once('error', () => finish(tooDemanding))
      thread.once('exit', () => finish(tooDemanding))
    })
