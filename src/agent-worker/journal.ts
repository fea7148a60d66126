import { randomUUID } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import type { JsonObject } from '@/web/model/field-types'
import {
  chunkBody,
  chunkCount,
  finishBody,
  frameLine,
  journalFiles,
  type JournalRecord,
} from './journal-file'

const LARGEST_RUN = 64 * 1024 * 1024
const LARGEST_SPOOL = 512 * 1024 * 1024
const UPLOAD_EVERY = 30_000

type Warning = 'trace spool full' | 'trace journal incomplete' | 'trace upload pending'

export interface JournalParts {
  directory: string
  /** Settles once the server has the piece. */
  upload: (record: JournalRecord, body: JsonObject, finish: boolean) => Promise<unknown>
  warn?: (text: Warning) => void
}

export interface JournalRun {
  append: (frame: unknown) => void
  finish: (data: unknown) => void
}

export const noJournal: JournalRun = { append: () => {}, finish: () => {} }

/** Writes down what the agent does in each run and uploads it once the run has ended. */
export function createAgentTelemetry({ directory, upload, warn = () => {} }: JournalParts) {
  mkdirSync(directory, { recursive: true, mode: 0o700 })
  const files = journalFiles(directory)
  /** Runs that this process still writes. */
  const active = new Set<string>()
  let pumping = false

  function writeFrame(record: JournalRecord, frame: unknown) {
    try {
      const line = (files.endsInMidLine(record.runId) ? '\n' : '') + frameLine(frame)
      const length = Buffer.byteLength(line)
      if (record.bytes + length > LARGEST_RUN) throw new Error('full')
      files.append(record.runId, line)
      record.bytes += length
      files.writeRecord(record)
    } catch {
      record.incomplete = true
      warn('trace journal incomplete')
    }
  }

  function closeInterrupted(record: JournalRecord) {
    const finish = frameLine({ kind: 'finish', data: { interrupted: true } })
    const line = (files.endsInMidLine(record.runId) ? '\n' : '') + finish
    files.append(record.runId, line)
    Object.assign(record, { done: true, incomplete: true })
    record.bytes += Buffer.byteLength(line)
    files.writeRecord(record)
  }

  async function uploadRun(runId: string) {
    const record = files.readRecord(runId)
    if (!record.done) closeInterrupted(record)
    const journal = files.readLines(runId)
    for (let seq = record.acknowledged; seq < chunkCount(journal); seq++) {
      await upload(record, chunkBody(runId, journal, seq), false)
      record.acknowledged = seq + 1
      files.writeRecord(record)
    }
    await upload(record, finishBody(record, journal), true)
    files.remove(runId)
  }

  async function pump() {
    if (pumping) return
    pumping = true
    try {
      for (const runId of files.runIds().filter((one) => !active.has(one))) {
        await uploadRun(runId).catch(() => warn('trace upload pending'))
      }
    } finally {
      pumping = false
    }
  }

  const tryPump = () => void pump().catch(() => warn('trace upload pending'))
  const timer = setInterval(tryPump, UPLOAD_EVERY)
  timer.unref()

  return {
    begin(taskId: string, ownerUid: number | null, start: unknown): JournalRun {
      if (files.usedBytes() >= LARGEST_SPOOL) {
        warn('trace spool full')
        return noJournal
      }
      const runId = randomUUID()
      const record = { taskId, ownerUid, runId, acknowledged: 0, done: false, bytes: 0 }
      active.add(runId)
      writeFrame(record, { kind: 'start', data: start })
      return {
        append: (frame) => writeFrame(record, frame),
        finish(data) {
          writeFrame(record, { kind: 'finish', data })
          record.done = true
          active.delete(runId)
          try {
            files.writeRecord(record)
          } catch {
            warn('trace journal incomplete')
          }
          tryPump()
        },
      }
    },
    pump,
    close: () => clearInterval(timer),
  }
}

export type AgentTelemetry = ReturnType<typeof createAgentTelemetry>
