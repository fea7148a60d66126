import { Worker } from 'node:worker_threads'
import { createTurns } from '@/web/model/in-turn'
import type { ReadResume, ReadResumeFile } from './read-resume-file'

const MEGABYTE = 1_048_576

interface Limits {
  /** In milliseconds: an ordinary résumé takes one second, on a busy machine ten. */
  time: number
  /** In megabytes. */
  memory: number
}

export const tooDemanding: ReadResume = {
  status: 'FAILED',
  error: '文件内容过于复杂，无法解析，请另存为 PDF 或 Word 后重新上传',
}

/**
 * Reads each file in a thread of its own, one at a time: whatever a file does to its reader, the
 * server goes on answering, and stops the reader that takes too much.
 */
export function readInThread(
  program: string,
  { time, memory }: Limits = { time: 60_000, memory: 1024 },
): ReadResumeFile {
  const inTurn = createTurns()

  const read = (bytes: Uint8Array) =>
    new Promise<ReadResume>((resolve) => {
      const thread = new Worker(program, {
        workerData: bytes,
        resourceLimits: { maxOldGenerationSizeMb: memory },
        stdout: true,
        stderr: true,
      })
      const before = process.memoryUsage.rss()
      const finish = (outcome: ReadResume) => {
        clearTimeout(timeout)
        clearInterval(watch)
        resolve(outcome)
        void thread.terminate()
      }
      const timeout = setTimeout(() => finish(tooDemanding), time)
      // Unpacked files lie outside the memory that the thread's own limit counts.
      const watch = setInterval(() => {
        if (process.memoryUsage.rss() - before > memory * MEGABYTE) finish(tooDemanding)
      }, 200)
      thread.once('message', finish)
      thread.once('error', () => finish(tooDemanding))
      thread.once('exit', () => finish(tooDemanding))
    })

  return (bytes) => inTurn('read', () => read(bytes))
}
