import { afterAll, vi } from 'vitest'

// Test files share a process, or each would load Vue, the server's packages and all else anew,
// which takes several times as long. So each begins with new modules of ours and nothing of the last.
vi.resetModules()
vi.useRealTimers()
vi.unstubAllGlobals()
vi.unstubAllEnvs()
vi.restoreAllMocks()

/** What is waited for mostly comes at once; a busy machine may need longer than a second. */
const PATIENCE = 30_000

const { waitFor } = vi
vi.waitFor = (callback, options = {}) =>
  waitFor(callback, typeof options === 'number' ? options : { timeout: PATIENCE, ...options })

// What a page loads late must not arrive after the file's window is gone. All of the page may follow.
afterAll(() => vi.dynamicImportSettled(), 180_000)
