import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { takeLock } from './lock'

let folder = ''
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lock-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

test.each([
  ['a', ''],
  ['a deep', '/deep'.repeat(30)],
])(
  '%s data folder is one client’s, until that lets go of it at once for the next',
  async (_name, below) => {
    const dataDir = folder + below
    const onSecond = vi.fn<() => void>()
    const first = takeLock(dataDir, onSecond)
    expect(takeLock(dataDir, () => {})).toBeNull()
    await vi.waitFor(() => expect(onSecond).toHaveBeenCalledOnce())
    first?.close()
    const next = takeLock(dataDir, () => {})
    expect(next).not.toBeNull()
    next?.close()
  },
)
