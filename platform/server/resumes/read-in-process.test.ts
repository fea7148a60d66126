import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { readInProcess } from './read-in-process'

const folder = mkdtempSync(join(tmpdir(), 'resume-process-'))
afterAll(() => rmSync(folder, { recursive: true }))

it.each([
  [
    'answers',
    'process.once("message", (file) => process.send({ status: "PARSED", text: `${file}` }))',
    '1,2',
  ],
  [
    'is brought down by a damaged picture',
    'process.once("message", () => process.abort())',
    undefined,
  ],
  ['ends before it has heard of anything', 'process.exit()', undefined],
])('goes on when a reader %s', async (_, program, text) => {
  const path = join(folder, 'program.mjs')
  writeFileSync(path, program)
  const outcome = await readInProcess(path)(new Uint8Array([1, 2]))
  expect(outcome).toMatchObject({ status: text ? 'PARSED' : 'FAILED', ...(text && { text }) })
})
