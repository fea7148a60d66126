import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createLocalServer } from '@/platform/server'
import { writeFeed } from './feed'
import { AGENT, CLIENT, KEY, packed } from './places'
import { signRelease } from './signing'
import { snapshotManifest } from './snapshot'
import { makeKey } from './testing'

// Starts the client that `npm run package` has made, and updates it.

vi.setConfig({ testTimeout: 300_000, hookTimeout: 300_000 })
const PATIENCE = { timeout: 120_000, interval: 100 }

const operator = makeKey()
const root = mkdtempSync(join(tmpdir(), 'packaged-'))
const client = join(root, 'client')
const api = createLocalServer()
const web = createServer((request, response) => {
  const path = join(root, 'feed', new URL(request.url ?? '', 'http://feed').pathname)
  if (existsSync(path)) response.end(readFileSync(path))
  else response.writeHead(404).end()
})
let env: NodeJS.ProcessEnv

beforeAll(async () => {
  cpSync(packed, client, { recursive: true, verbatimSymlinks: true })
  writeFileSync(join(client, CLIENT, KEY), operator.public)
  web.listen(0, '127.0.0.1')
  await once(web, 'listening')
  env = {
    PATH: process.env.PATH,
    HOME: root,
    VANDU_SHELL_HEADLESS: '1',
    VANDU_CHROMIUM: process.env.CHROMIUM,
    VANDU_DESKTOP_API_BASE: await api.listen(),
    VANDU_DESKTOP_WORKBENCH_REMOTE: '',
    VANDU_DESKTOP_AGENT_REMOTE: `http://127.0.0.1:${(web.address() as AddressInfo).port}/agent`,
  }
})
afterAll(async () => {
  web.close()
  await api.close()
  // A browser's last processes still write for a moment.
  await vi.waitFor(() => rmSync(root, { recursive: true, force: true }), PATIENCE)
})

let data = ''
let running: ChildProcess | null = null
beforeEach(() => {
  data = mkdtempSync(join(root, 'data-'))
})
afterEach(async () => {
  if (running) await end('SIGKILL')
})

async function end(signal: NodeJS.Signals): Promise<void> {
  const child = running!
  child.off('exit', start)
  running = null
  if (child.exitCode !== null || child.signalCode !== null) return
  const ended = once(child, 'exit')
  child.kill(signal)
  await ended
}

/** With a channel to its parent the client asks to be started anew rather than doing so. */
function start(): ChildProcess {
  const child = spawn(join(client, 'lanzhou'), {
    env: { ...env, VANDU_DESKTOP_DATA_DIR: data },
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  })
  child.on('message', (said) => {
    if (said === 'relaunch') child.once('exit', start)
  })
  running = child
  return child
}

const baseline = () => JSON.parse(readFileSync(join(client, AGENT, 'hot-baseline.json'), 'utf8'))

function state(): Record<string, unknown> {
  const path = join(data, 'agent-updates/stable', baseline().runtime, 'state.json')
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : {}
}

let releases = 0

/** Publishes the packed programs with something before them. */
function publish(before: Record<string, string>): string {
  releases += 1
  const build = join(root, `build-${releases}`)
  const sources = baseline().files.map(({ path }: { path: string }) => {
    const place = join(build, path)
    mkdirSync(dirname(place), { recursive: true })
    const own = readFileSync(join(client, AGENT, path), 'latin1')
    writeFileSync(place, path in before ? `${before[path]}\n${own}` : own, 'latin1')
    return { path, place }
  })
  const manifest = snapshotManifest(sources, {
    channel: 'stable',
    runtime: baseline().runtime,
    revision: '0'.repeat(40),
    builtAt: new Date(Date.now() + releases).toISOString(),
  })
  const files = manifest.files.map(({ sha256 }, at) => ({ sha256, place: sources[at].place }))
  writeFeed(join(root, 'feed/agent'), signRelease(manifest, operator.own), files)
  return manifest.version
}

const WORKS = (name: string) => ({ 'shell/main.js': `// ${name}` })

async function download(version: string): Promise<void> {
  start()
  await expect.poll(state, PATIENCE).toMatchObject({ downloaded: version })
  await end('SIGTERM')
}

/** The folder of the agent at work. */
function runningAgent(): string | undefined {
  return readdirSync('/proc')
    .map((pid) => {
      try {
        return readFileSync(`/proc/${pid}/cmdline`, 'utf8').split('\0')[1] ?? ''
      } catch {
        return ''
      }
    })
    .find((program) => program.startsWith(data) && program.endsWith('/worker.js'))
}

/** This release runs, and its agent has become ready. */
async function runs(version: string): Promise<void> {
  await expect.poll(runningAgent, PATIENCE).toContain(version)
  await expect.poll(state, PATIENCE).toMatchObject({ confirmed: version, pendingBoot: null })
}

async function useRelease(): Promise<string> {
  const version = publish(WORKS(`release ${releases}`))
  await download(version)
  start()
  await runs(version)
  await end('SIGTERM')
  return version
}

test('a release whose main process crashes at its start is given up for the last good one', async () => {
  const good = await useRelease()
  const bad = publish({ 'shell/main.js': `setImmediate(() => { throw new Error('crash') })` })
  await download(bad)
  await once(start(), 'exit')
  expect(state()).toMatchObject({ pendingBoot: bad, confirmed: good })
  start()
  await runs(good)
  expect(state()).toMatchObject({ rejected: [bad] })
})

test('a release whose main process does not load is given up at once', async () => {
  const good = await useRelease()
  const bad = publish({ 'shell/main.js': `throw new Error('broken')` })
  await download(bad)
  start()
  await expect.poll(state, PATIENCE).toMatchObject({ rejected: [bad] })
  await runs(good)
})

const SLOW = `await new Promise((done) => setTimeout(done, 15_000))`

test('a client killed before its agent is ready gives the release up, one that quits does not', async () => {
  const good = await useRelease()
  const slow = publish({ ...WORKS('slow'), 'worker.js': SLOW })
  await download(slow)
  start()
  await expect.poll(state, PATIENCE).toMatchObject({ pendingBoot: slow })
  await end('SIGTERM')
  expect(state()).toMatchObject({ pendingBoot: null, rejected: [], downloaded: slow })
  start()
  await expect.poll(state, PATIENCE).toMatchObject({ pendingBoot: slow })
  await end('SIGKILL')
  start()
  await runs(good)
  expect(state()).toMatchObject({ rejected: [slow] })
})

test('an agent that is not ready within 20 seconds is replaced by the last good one', async () => {
  const good = await useRelease()
  const hangs = publish({ 'worker.js': `await new Promise((done) => setTimeout(done, 1e9))` })
  await download(hangs)
  start()
  await expect.poll(state, PATIENCE).toMatchObject({ pendingBoot: hangs })
  await expect.poll(state, PATIENCE).toMatchObject({ rejected: [hangs] })
  await runs(good)
})
