import { EventEmitter } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type MemoryShellOptions, createMemoryShell } from '@/platform/shell/memory'
import { launch } from './launch'

let folder = ''
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'launch-'))
})
afterEach(() => {
  globalThis.__vanduBoot = undefined
  rmSync(folder, { recursive: true })
})

async function start(options: MemoryShellOptions = {}, env: Record<string, string> = {}) {
  const shell = createMemoryShell({
    resourcesDir: folder,
    userDataRoot: join(folder, 'user'),
    ...options,
  })
  const load = vi.fn<(shellRoot: string) => Promise<void>>(async () => {})
  await launch(shell, {
    installDir: join(folder, 'repo/dist/programs/desktop'),
    env,
    process: new EventEmitter() as unknown as NodeJS.Process,
    start: load,
  })
  return { shell, load, boot: globalThis.__vanduBoot }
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
