import { spawn, spawnSync, type ChildProcess } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { build } from 'vite'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { inPageScripts } from '@/tools/in-page-scripts.mjs'

vi.setConfig({ testTimeout: 90_000, hookTimeout: 90_000 })

const folder = mkdtempSync(join(tmpdir(), 'shell-run-'))
const dataDir = join(folder, 'data')
const started: ChildProcess[] = []

const program = `
  export default (shell) => {
    const { app } = shell
    app.setBrowserDataDir(${JSON.stringify(dataDir)})
    if (!app.requestSingleInstanceLock()) app.exit(7)
    app.on('secondInstance', () => console.log('second'))
    app.whenReady().then(() => {
      console.log('ready')
      shell.createWindow({ title: 'test', width: 400, height: 300 }).opened
        .then(tellOfQuestions)
        .catch(() => {})
    })
  }

  async function tellOfQuestions({ session }) {
    const expression = "document.querySelector('h1')?.textContent"
    for (;;) {
      const { result } = await session.send('Runtime.evaluate', { expression })
      if (result.value) return console.log(process.pid, result.value)
      await new Promise((done) => setTimeout(done, 50))
    }
  }`

/** Starts the bundled runtime as the client's users do, and collects what it says. */
function start(env: Record<string, string> = {}) {
  const child = spawn(process.execPath, [join(folder, 'run.js'), join(folder, 'program.js')], {
    env: { ...process.env, VANDU_SHELL_HEADLESS: '1', ...env },
  })
  started.push(child)
  const said = { text: '' }
  for (const stream of [child.stdout, child.stderr]) {
    stream.on('data', (data: Buffer) => (said.text += data.toString()))
  }
  const ended = new Promise<number | null>((settle) => child.once('exit', settle))
  return { child, said, ended }
}

function browsers(): string[] {
  return readdirSync('/proc').filter((pid) => {
    try {
      return readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes(`--user-data-dir=${dataDir}`)
    } catch {
      return false
    }
  })
}

beforeAll(async () => {
  const root = resolve(import.meta.dirname, '../..')
  await build({
    configFile: false,
    plugins: [inPageScripts],
    ssr: { noExternal: true },
    logLevel: 'error',
    resolve: { alias: { '@': root } },
    build: { ssr: join(root, 'platform/shell/run.ts'), outDir: folder, emptyOutDir: false },
  })
  writeFileSync(join(folder, 'package.json'), '{ "type": "module", "name": "t", "version": "1" }')
  writeFileSync(join(folder, 'program.js'), program)
})

afterAll(async () => {
  for (const child of started) child.kill('SIGKILL')
  // A browser's last processes still write for a moment.
  await vi.waitFor(() => rmSync(folder, { recursive: true, force: true }))
})

test('without the browser it says in one sentence what to install', async () => {
  const { said, ended } = start({ VANDU_CHROMIUM: '/nowhere/chromium' })
  expect(await ended).toBe(1)
  expect(said.text.trim()).toMatch(/^没有找到客户端显示页面所需的 Chromium，请安装[^\n]+$/)
})

test('a second start tells the first and ends; a killed client leaves no browser', async () => {
  const first = start()
  await expect.poll(() => first.said.text, { timeout: 60_000 }).toContain('ready')
  expect(browsers()).not.toEqual([])
  expect(await start().ended).toBe(7)
  await expect.poll(() => first.said.text).toContain('second')

  first.child.kill('SIGKILL')
  await expect.poll(browsers).toEqual([])
})

test('a client that is told to end while its window opens ends well, and its browser with it', async () => {
  const { child, said, ended } = start()
  await expect.poll(() => said.text, { timeout: 60_000 }).toContain('ready')
  child.kill('SIGTERM')
  expect([await ended, said.text.trim(), browsers()]).toEqual([0, 'ready', []])
})

test('when the browser dies the client starts anew and says so', async () => {
  const { said, ended } = start()
  await expect.poll(() => said.text, { timeout: 60_000 }).toContain('ready')
  spawnSync('kill', ['-KILL', ...browsers()])
  expect(await ended).toBe(0)
  await expect.poll(() => said.text, { timeout: 60_000 }).toContain('客户端意外退出，已重新打开')
  const [, next] = /(\d+) 客户端/.exec(said.text)!
  process.kill(Number(next), 'SIGKILL')
  await expect.poll(browsers).toEqual([])
})
