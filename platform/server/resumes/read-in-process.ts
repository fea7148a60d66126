import { fork } from 'node:child_process'
import { createTurns } from '@/web/model/in-turn'
import { tooDemanding } from './read-in-thread'
import type { ReadResume, ReadResumeFile } from './read-resume-file'

/**
 * Pictures are read by machine code: a process of its own can break down without the server, and
 * gives all its memory back.
 */
export function readInProcess(program: string): ReadResumeFile {
  const inTurn = createTurns()
  const read = (bytes: Uint8Array) =>
    new Promise<ReadResume>((resolve) => {
      const reader = fork(program, { serialization: 'advanced', stdio: 'ignore', execArgv: [] })
      reader.once('message', (outcome) => resolve(outcome as ReadResume))
      reader.once('error', () => resolve(tooDemanding))
      reader.once('exit', () => resolve(tooDemanding))
      // It may have ended before it heard of anything.
      reader.send(bytes, () => {})
    })
  return (bytes) => inTurn('read', () => read(bytes))
}
