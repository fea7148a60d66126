import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, vi } from 'vitest'
import type { Shell } from '@/platform/shell'
import type { BootRecord } from '@/src/boot-record'
import { startClient } from './start'
import { workbenchManifest } from './workbench/manifest'

/** The window system without any window. */
interface MemoryShell extends Shell {
  app: Shell['app'] & { exitStatus: number | null }
  windows: { visible: boolean }[]
}

/** What the launcher hands over when everything lies in this folder. */
export function bootIn(root: string, shell: Shell): BootRecord {
  const builtAgent = join(root, 'agent')
  return {
    shell,
    appConfig: {},
    installDir: root,
    shellRoot: root,
    shellVersion: null,
    builtAgent,
    standalone: false,
    repoRoot: root,
    dataRoot: join(root, 'data'),
    releaseKey: null,
    agentSource: {
      enabled: false,
      cacheRoot: root,
      version: 'bundled',
      manifest: { version: 'bundled' },
      shellRoot: null,
      shellVersion: null,
      beginBoot: () => builtAgent,
      confirmBoot: () => {},
      abandonBoot: () => {},
      rollback: () => false,
      activatePending: () => false,
      refresh: async () => ({ status: 'disabled', version: 'bundled' }),
    },
    installActivation: { report: async () => false },
    setTrack: () => {},
  }
}

/** A folder with an empty workbench, in which clients start without any window. */
export async function makeWorkspace() {
  const root = mkdtempSync(join(tmpdir(), 'client-'))
  const web = join(root, 'dist/web')
  mkdirSync(web, { recursive: true })
  writeFileSync(join(web, 'index.html'), 'workbench')
  writeFileSync(join(web, 'manifest.json'), JSON.stringify(await workbenchManifest(web)))
  mkdirSync(join(root, 'data'))
  cpSync('src/pages/public/demo.html', join(root, 'demo.html'))
  const shells: MemoryShell[] = []

  return {
    root,
    start: (shell: MemoryShell, env: Record<string, string> = {}) => {
      shells.push(shell)
      const client = startClient(bootIn(root, shell), {
        VANDU_DESKTOP_API_BASE: 'http://127.0.0.1:1',
        ...env,
      })
      const shows = () => vi.waitFor(() => expect(shell.windows[0]?.visible).toBe(true))
      return { client, shows }
    },
    remove: async () => {
      for (const shell of shells) shell.app.quit()
      await vi.waitUntil(() => shells.every(({ app }) => app.exitStatus !== null))
      rmSync(root, { recursive: true })
    },
  }
}
