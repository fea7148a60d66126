import { createHash } from 'node:crypto'
import {
  appendFileSync,
  closeSync,
  fstatSync,
  openSync,
  readdirSync,
  readFileSync,
  readSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { z } from 'zod'
import { CountInt } from '@/web/model/field-types'

export const CHUNK = 192 * 1024
const NEWLINE = 10

const JournalRecord = z.object({
  taskId: z.string(),
  ownerUid: z.number().int().nullable(),
  runId: z.string(),
  /** How many chunks the server has confirmed. */
  acknowledged: CountInt,
  done: z.boolean(),
  bytes: CountInt,
  /** A frame was lost, or the run was cut short. */
  incomplete: z.boolean().optional(),
})
export type JournalRecord = z.infer<typeof JournalRecord>

const sha256 = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

export const frameLine = (frame: unknown) => `${JSON.stringify(frame)}\n`

/** Every run has two files here: its lines, and a record of how far they have been uploaded. */
export function journalFiles(directory: string) {
  const linesPath = (runId: string) => join(directory, `${runId}.ndjson`)
  const recordPath = (runId: string) => join(directory, `${runId}.json`)

  return {
    usedBytes: () =>
      readdirSync(directory)
        .filter((name) => name.endsWith('.ndjson'))
        .reduce((sum, name) => sum + statSync(join(directory, name)).size, 0),
    runIds: () =>
      readdirSync(directory).flatMap((name) => /^([0-9a-f-]{36})\.json$/.exec(name)?.[1] ?? []),
    append: (runId: string, line: string) =>
      appendFileSync(linesPath(runId), line, { mode: 0o600 }),
    /** A write that broke off leaves half a line, which would swallow the one after it. */
    endsInMidLine(runId: string): boolean {
      const file = openSync(linesPath(runId), 'a+', 0o600)
      try {
        const { size } = fstatSync(file)
        const last = new Uint8Array(1)
        return size > 0 && readSync(file, last, 0, 1, size - 1) === 1 && last[0] !== NEWLINE
      } finally {
        closeSync(file)
      }
    },
    readLines: (runId: string) => readFileSync(linesPath(runId)),
    readRecord: (runId: string) =>
      JournalRecord.parse(JSON.parse(readFileSync(recordPath(runId), 'utf8'))),
    writeRecord(record: JournalRecord) {
      const path = recordPath(record.runId)
      writeFileSync(`${path}.tmp`, JSON.stringify(record), { mode: 0o600 })
      renameSync(`${path}.tmp`, path)
    },
    remove(runId: string) {
      rmSync(linesPath(runId), { force: true })
      rmSync(recordPath(runId), { force: true })
    },
  }
}

export const chunkCount = (journal: Uint8Array) => Math.ceil(journal.length / CHUNK)

export function chunkBody(runId: string, journal: Uint8Array, seq: number) {
  const raw = journal.subarray(seq * CHUNK, (seq + 1) * CHUNK)
  return { runId, seq, sha256: sha256(raw), gzip: gzipSync(raw).toString('base64') }
}

export const finishBody = ({ runId, incomplete = false }: JournalRecord, journal: Uint8Array) => ({
  runId,
  total: chunkCount(journal),
  sha256: sha256(journal),
  incomplete,
})
