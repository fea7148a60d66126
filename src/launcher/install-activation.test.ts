import { mkdirSync, mkdtempSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TrackEvent } from '@/src/boot-record'
import { createInstallActivation } from './install-activation'

let folder = ''
let root = ''
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'activation-'))
  root = join(folder, 'data')
})
afterEach(() => rmSync(folder, { recursive: true }))

const start = (enabled = true) => createInstallActivation({ root, enabled, version: '1.2.3' })
const trackWith = (...answers: boolean[]) => vi.fn<TrackEvent>(async () => answers.shift() ?? true)

test('a new installation counts once, however often the workbench opens', async () => {
  const track = trackWith(false)
  const first = start()
  expect(await first.report(track)).toBe(false)
  expect(await Promise.all([first.report(track), first.report(track)])).toEqual([true, true])
  expect(await first.report(track)).toBe(false)
  expect(await start().report(track)).toBe(false)
  const [refused, counted] = track.mock.calls
  expect(counted).toEqual(refused)
  expect(counted).toEqual([
    'desktop_install_activated',
    {
      installationOrigin: 'fresh',
      firstVersion: '1.2.3',
      firstSeenAt: expect.any(String),
      activationStage: 'workbench_document_loaded',
    },
    { eventId: expect.stringMatching(/^[0-9a-f-]{36}$/), anonymous: true },
  ])
  expect(track).toHaveBeenCalledTimes(2)
  expect(readdirSync(root)).toEqual(['install-activation.json'])
})

test('a restart before the server has answered sends the same event again', async () => {
  const track = trackWith(false)
  await start().report(track)
  await start().report(track)
  const [first, second] = track.mock.calls.map(([, , options]) => options?.eventId)
  expect([first, track.mock.calls.length]).toEqual([second, 2])
})

test.each([
  ['a folder that held files', () => writeFileSync(join(root, 'tasks.json'), '[]')],
  ['a damaged record', () => writeFileSync(join(root, 'install-activation.json'), '{"schema":1')],
])('%s never counts', async (_name, prepare) => {
  mkdirSync(root)
  prepare()
  const track = trackWith()
  expect(await start().report(track)).toBe(false)
  expect(await start().report(track)).toBe(false)
  expect(track).not.toHaveBeenCalled()
})

test('a client of the workspace leaves no record', async () => {
  const track = trackWith()
  expect(await start(false).report(track)).toBe(false)
  expect(readdirSync(folder)).toEqual([])
  // The folder that the launcher makes later is empty still.
  mkdirSync(root)
  expect(await start().report(track)).toBe(true)
  expect(JSON.parse(readFileSync(join(root, 'install-activation.json'), 'utf8')).delivered).toBe(
    true,
  )
})
