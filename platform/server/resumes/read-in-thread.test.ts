import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { readInThread } from './read-in-thread'

const folder = mkdtempSync(join(tmpdir(), 'resume-reader-'))
afterAll(() => rmSync(folder, { recursive: true }))

const reader = (program: string, time = 20_000) => {
  const path = join(folder, 'program.mjs')
  writeFileSync(path, `import { parentPort, workerData } from 'node:worker_threads'\n${program}`)
  return readInThread(path, { time, memory: 200 })(new Uint8Array([1, 2]))
}

it.each([
  ['answers', 'parentPort.postMessage({ status: "PARSED", text: `${workerData}` })', '1,2'],
  ['never ends', 'for (;;);', undefined, 500],
  ['takes all memory', 'const all = []; for (;;) all.push(new Uint8Array(5e6).fill(1))', undefined],
  ['breaks down', 'throw new Error("broken")', undefined],
])('goes on when a reader %s', async (_, program, text, time?: number) => {
  const outcome = await reader(program, time)
  expect(outcome.text).toBe(text)
  expect(outcome.status).toBe(text ? 'PARSED' : 'FAILED')
})
