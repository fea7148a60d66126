import { createHash, randomBytes } from 'node:crypto'
import { mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gunzipSync } from 'node:zlib'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createAgentTelemetry, type AgentTelemetry } from './journal'
import { CHUNK } from './journal-file'

type Upload = Parameters<typeof createAgentTelemetry>[0]['upload']

let folder: string
let telemetry: AgentTelemetry
const upload = vi.fn<Upload>()

const sent = () => upload.mock.calls.map(([, body, finish]) => (finish ? 'finish' : body.seq))
const open = () => createAgentTelemetry({ directory: join(folder, 'traces'), upload })

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'journal-'))
  upload.mockReset().mockResolvedValue(null)
  telemetry = open()
})
afterEach(() => {
  telemetry.close()
  rmSync(folder, { recursive: true })
})

/** A run whose journal has exactly this many bytes. */
function writeRun(bytes: number) {
  const run = telemetry.begin('task', 60001, {})
  const frame = (text: string) => `${JSON.stringify(text)}\n`.length
  const around = '{"kind":"start","data":{}}\n{"kind":"finish","data":{}}\n'.length
  run.append('x'.repeat(bytes - around - frame('')))
  run.finish({})
}

test.each([
  [CHUNK, [0]],
  [CHUNK + 1, [0, 1]],
])('a journal of %s bytes goes up in chunks %s', async (bytes, chunks) => {
  writeRun(bytes)
  await vi.waitFor(() => expect(readdirSync(join(folder, 'traces'))).toEqual([]))
  expect(sent()).toEqual([...chunks, 'finish'])
  const raw = upload.mock.calls
    .slice(0, -1)
    .map(([, body]) => gunzipSync(Buffer.from(body.gzip as string, 'base64')))
  const journal = Buffer.concat(raw)
  expect(journal).toHaveLength(bytes)
  expect(upload.mock.lastCall?.[1]).toMatchObject({
    total: chunks.length,
    incomplete: false,
    sha256: createHash('sha256').update(journal).digest('hex'),
  })
})

test('an upload that broke off goes on where it was, and holds up no other run', async () => {
  upload.mockImplementation(async (_record, { seq }) => {
    if (seq === 1) throw new Error('offline')
  })
  writeRun(CHUNK * 3)
  await vi.waitFor(() => expect(sent()).toEqual([0, 1]))
  writeRun(100)
  await vi.waitFor(() => expect(sent()).toContain('finish'))
  upload.mockReset().mockResolvedValue(null)
  await telemetry.pump()
  expect(sent()).toEqual([1, 2, 'finish'])
})

test('a running turn is not uploaded, and one cut short by a crash is closed first', async () => {
  telemetry.begin('task', 60001, {}).append({ note: randomBytes(8).toString('hex') })
  await telemetry.pump()
  expect(upload).not.toHaveBeenCalled()

  telemetry.close()
  telemetry = open()
  await telemetry.pump()
  expect(upload.mock.lastCall?.[1]).toMatchObject({ incomplete: true })
})

test('only the owner can read it', () => {
  telemetry.begin('task', 60001, {})
  const traces = join(folder, 'traces')
  const modes = [traces, ...readdirSync(traces).map((name) => join(traces, name))].map(
    (path) => statSync(path).mode & 0o777,
  )
  expect(modes).toEqual([0o700, 0o600, 0o600])
})
