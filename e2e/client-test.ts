import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test as base } from '@playwright/test'

/** Gives each journey of the desktop client a data folder of its own. */
export const test = base.extend<{ dataDir: string }>({
  dataDir: async ({}, use) => {
    const folder = mkdtempSync(join(tmpdir(), 'desktop-'))
    await use(folder)
    // The browser of a client that was killed stays for a moment.
    await expect(async () => rmSync(folder, { recursive: true, force: true })).toPass({
      timeout: 10_000,
    })
  },
})
