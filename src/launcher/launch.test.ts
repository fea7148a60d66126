import { EventEmitter } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { type MemoryShellOptions, createMemoryShell } from '@/platform/shell/memory'
import { createOperator, day, FEED, type Operator } from '@/tools/packaging/testing'
import { launch } from './launch'

let folder = ''
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'launch-'))
})
afterEach(() => {
  globalThis.__vanduBoot = undefined
  rmSync(folder, { recursive: true })
})

async function start(
  options: MemoryShellOptions = {},
  env: Record<string, string> = {},
  load = vi.fn<(shellRoot: string) => Promise<void>>(async () => {}),
) {
  const shell = createMemoryShell({
    resourcesDir: folder,
    userDataRoot: join(folder, 'user'),
    ...options,
  })
  const process = new EventEmitter()
  await launch(shell, {
    installDir: join(folder, 'repo/dist/programs/desktop'),
    env,
    process: process as NodeJS.Process,
    start: load,
  })
  return { shell, load, boot: globalThis.__vanduBoot, process }
}

test('the workspace keeps its data beside the code, owner-only, with the browser’s inside', async () => {
  writeFileSync(join(folder, 'app-config.json'), '{"apiBase":"https://a.example"}')
  const { shell, load, boot } = await start()
  const dataRoot = join(folder, 'repo/.runtime/desktop-trial')
  expect(boot).toMatchObject({ dataRoot, standalone: false, repoRoot: join(folder, 'repo') })
  expect(boot?.appConfig.apiBase).toBe('https://a.example')
  expect(Object.isFrozen(boot)).toBe(true)
  expect(statSync(dataRoot).mode & 0o777).toBe(0o700)
  expect(shell.app.browserDataDir).toBe(join(dataRoot, 'browser-data'))
  expect([shell.app.name, load.mock.calls]).toEqual(['岚舟求职', [[boot?.shellRoot]]])
})

test('a packaged client keeps its data with the user’s', async () => {
  mkdirSync(join(folder, 'agent'))
  writeFileSync(join(folder, 'agent/worker.js'), '')
  const { boot } = await start()
  expect(boot).toMatchObject({ standalone: true, dataRoot: join(folder, 'user/vandu-desktop') })
})

test('a second client ends quietly before anything of the first is touched', async () => {
  const { shell, load, boot } = await start({ locked: true })
  expect([shell.app.exitStatus, load.mock.calls.length, boot]).toEqual([0, 0, undefined])
})

test('a broken configuration stops the start before anything is made', async () => {
  writeFileSync(join(folder, 'app-config.json'), '{')
  const dataRoot = join(folder, 'data')
  await expect(start({}, { VANDU_DESKTOP_DATA_DIR: dataRoot })).rejects.toThrow(SyntaxError)
  expect(existsSync(dataRoot)).toBe(false)
})

describe('a new release', () => {
  let operator: Operator
  beforeEach(() => {
    operator = createOperator()
    mkdirSync(join(folder, 'repo/dist/programs/desktop'), { recursive: true })
    writeFileSync(join(folder, 'repo/dist/programs/desktop/release-key.pem'), operator.key.public)
    vi.stubGlobal('fetch', operator.fetch)
  })
  afterEach(() => {
    vi.unstubAllGlobals()
    operator.remove()
  })

  const begin = async (load?: Parameters<typeof start>[2]) => {
    const builtAgent = join(operator.root, 'agent')
    const env = { VANDU_DESKTOP_AGENT_DIR: builtAgent, VANDU_DESKTOP_AGENT_REMOTE: FEED }
    const started = await start({}, env, load)
    return { ...started, source: started.boot!.agentSource }
  }
  /** The first one works, the second one is about to start for the first time. */
  async function publish() {
    const versions = []
    for (const [text, builtAt] of [
      ['one', day(2)],
      ['two', day(3)],
    ] as const) {
      versions.push(operator.release(text, { builtAt }).version)
      const { source } = await begin()
      source.confirmBoot()
      await source.refresh()
    }
    return versions
  }

  test.each<[string, 'stays' | 'is given up', (process: EventEmitter) => void]>([
    ['quits before its agent is ready', 'stays', (process) => process.emit('exit', 0)],
    ['is killed before that', 'is given up', () => {}],
    ['ends with a failure', 'is given up', (process) => process.emit('exit', 1)],
    [
      'ends by a fault',
      'is given up',
      (process) => {
        process.emit('uncaughtExceptionMonitor')
        process.emit('exit', 0)
      },
    ],
  ])('when the client %s, it %s', async (_, outcome, end) => {
    const [confirmed, fresh] = await publish()
    const first = await begin()
    expect(first.load).toHaveBeenCalledWith(join(first.source.cacheRoot, fresh!, 'shell'))
    end(first.process)
    expect((await begin()).source.version).toBe(outcome === 'stays' ? fresh : confirmed)
  })

  test('that does not load is given up at once, and the client starts anew', async () => {
    const [confirmed] = await publish()
    vi.spyOn(console, 'error').mockImplementationOnce(() => {})
    const { shell } = await begin(vi.fn(() => Promise.reject(new Error('broken'))))
    expect([shell.app.relaunches, shell.app.exitStatus]).toEqual([true, 0])
    expect((await begin()).source.version).toBe(confirmed)
  })
})
