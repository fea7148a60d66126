import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { PackageInstaller } from '@/platform/shell'
import { writeOwnFile } from '@/src/files'
import { isSecureOrLoopback } from '@/src/main/workbench'
import { askFeed, findNewer, type InstalledClient, sha256 } from '@/src/releases'
import type { InstallerSource, NewInstaller } from './installer-updater'

/** An installer has some 40 MB, and nobody waits for it. */
const PACKAGE_MS = 30 * 60_000

export interface InstallerSourceParts {
  /** Without a trailing slash. */
  feed: string
  client: InstalledClient
  /** Holds the one download. */
  folder: string
  installer: PackageInstaller
  fetch: typeof fetch
}

/** The operator's feed of signed installers. */
export function createInstallerSource(parts: InstallerSourceParts): InstallerSource {
  const { feed, client, folder, installer } = parts
  // Everything is signed, but whoever stands on the way could hold an update back.
  if (!isSecureOrLoopback(feed)) throw new Error('客户端更新地址必须使用 HTTPS')

  async function get(path: string, within?: number): Promise<Response> {
    const answer = await askFeed(parts.fetch, `${feed}/${path}`, within)
    if (answer.ok) return answer
    await answer.body?.cancel()
    throw Object.assign(new Error(`更新服务器 HTTP ${answer.status}`), {
      statusCode: answer.status,
    })
  }

  async function bring(envelope: unknown, digest: string): Promise<void> {
    const place = join(folder, digest)
    const here = await readFile(place).catch(() => null)
    if (!here || sha256(here) !== digest) {
      await rm(folder, { recursive: true, force: true })
      const answer = await get(`files/${digest}`, PACKAGE_MS)
      const bytes = new Uint8Array(await answer.arrayBuffer())
      if (sha256(bytes) !== digest) throw new Error('安装包校验不符')
      await writeOwnFile(place, bytes)
    }
    await writeOwnFile(join(folder, 'manifest.json'), JSON.stringify(envelope))
  }

  return {
    async find(): Promise<NewInstaller | null> {
      const answer = await get(`manifest.json?t=${Date.now()}`)
      const envelope: unknown = await answer.json()
      const found = findNewer(envelope, client)
      // What this client was installed from.
      if (!found) await rm(folder, { recursive: true, force: true })
      return (
        found && {
          version: found.version,
          download: () => bring(envelope, found.sha256),
          install: () => installer.install(folder),
          installAfterEnd: () => installer.installAfterEnd(folder),
        }
      )
    },
  }
}
