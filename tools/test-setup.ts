import { afterAll, vi } from 'vitest'

/** What is waited for mostly comes at once; a busy machine may need longer than a second. */
const PATIENCE = 15_000

const { waitFor } = vi
vi.waitFor = (callback, options = {}) =>
  waitFor(callback, typeof options === 'number' ? options : { timeout: PATIENCE, ...options })

// What a page loads late must not arrive after the file's window is gone. All of the page may follow.
afterAll(() => vi.dynamicImportSettled(), 180_000)
