import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { readLaunchSettings } from './launch-settings'
import { loadPreferences, savePreferences } from './preferences-file'

const folder = mkdtempSync(join(tmpdir(), 'preferences-'))
afterAll(() => rmSync(folder, { recursive: true }))

test('each preference that cannot be read falls back alone', () => {
  const path = join(folder, 'preferences.json')
  const fresh = loadPreferences(path)
  expect(fresh).toMatchObject({ maxConcurrent: 5, tray: true, notifications: false })
  writeFileSync(path, '{"maxConcurrent":2,"tray":"yes","section":"gone","conversationId":1}')
  expect(loadPreferences(path)).toEqual({ ...fresh, maxConcurrent: 2 })
  savePreferences(path, { ...fresh, conversationId: 'a' })
  expect(loadPreferences(path)).toEqual({ ...fresh, conversationId: 'a' })
  writeFileSync(path, '{"maxConcurrent":2')
  expect(loadPreferences(path)).toEqual(fresh)
})

test('the workbench is the installed one unless an address is named', () => {
  expect(readLaunchSettings({}, {})).toMatchObject({
    workbenchUrl: 'vandu://workbench/dashboard/jobs',
    workbenchOrigin: 'vandu://workbench',
    isShared: true,
  })
  const config = { webUrl: 'https://config.example/x', workbenchRemote: 'https://feed.example' }
  const env = { VANDU_DESKTOP_WEB_URL: 'https://a.example/dashboard' }
  expect(readLaunchSettings(config, env)).toMatchObject({
    workbenchOrigin: 'https://a.example',
    isShared: false,
    workbenchRemote: 'https://feed.example',
  })
  const off = readLaunchSettings(config, { VANDU_DESKTOP_WORKBENCH_REMOTE: '' })
  expect(off.workbenchRemote).toBeUndefined()
})
