import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { takeLock } from './lock'

test('a data folder is one client’s, until that lets go of it at once for the next', async () => {
  const folder = join(tmpdir(), `lock-${crypto.randomUUID()}`)
  const onSecond = vi.fn<() => void>()
  const first = takeLock(folder, onSecond)
  expect(takeLock(folder, () => {})).toBeNull()
  await vi.waitFor(() => expect(onSecond).toHaveBeenCalledOnce())
  first?.close()
  const next = takeLock(folder, () => {})
  expect(next).not.toBeNull()
  next?.close()
})
