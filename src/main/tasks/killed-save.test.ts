import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { build } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'

const rounds = Number(process.env.KILLED_SAVES ?? 3)
const folder = mkdtempSync(join(tmpdir(), 'killed-'))
const path = join(folder, 'data', 'tasks.json')

beforeAll(() =>
  build({
    configFile: false,
    logLevel: 'error',
    resolve: { alias: { '@': process.cwd() } },
    ssr: { noExternal: true },
    build: {
      ssr: join(import.meta.dirname, 'endless-saves.ts'),
      outDir: join(folder, 'program'),
      rolldownOptions: { output: { entryFileNames: 'client.mjs' } },
    },
  }),
)
afterAll(() => rmSync(folder, { recursive: true }))

test('a client killed while it saves leaves all its tasks', { timeout: 600_000 }, async () => {
  for (let round = 0; round < rounds; round += 1) {
    const client = spawn(process.execPath, [join(folder, 'program', 'client.mjs'), path])
    await once(client.stdout, 'data')
    await wait(round % 2 === 0 ? Math.random() * 20 : 125 + Math.random() * 40)
    client.kill('SIGKILL')
    await once(client, 'exit')
    const titles = (JSON.parse(readFileSync(path, 'utf8')) as { title: string }[]).map(
      ({ title }) => title,
    )
    expect([titles.length, new Set(titles).size]).toEqual([50, 1])
  }
})
