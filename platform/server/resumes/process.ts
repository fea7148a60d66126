import { join } from 'node:path'
import { readInThread } from './read-in-thread'

/** The program of a process that reads one file and ends. */
const read = readInThread(join(import.meta.dirname, 'resume-reader.js'))
process.once('message', (bytes: Uint8Array) => {
  void read(bytes).then((outcome) => process.send?.(outcome, () => process.exit()))
})
