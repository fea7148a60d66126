import { copyFileSync, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { findNewer, type InstalledClient, sha256 } from '@/src/releases'

/**
 * Installs what a client has downloaded to this folder. This runs with the system's rights, while
 * the folder is its user's: only a copy that nobody else can change is checked, and installed.
 */
export function installPackage(
  folder: string,
  client: InstalledClient,
  install: (path: string) => void,
): void {
  const found = findNewer(JSON.parse(readFileSync(join(folder, 'manifest.json'), 'utf8')), client)
  if (!found) throw new Error('没有比现在更新的版本')
  const download = join(folder, found.sha256)
  if (statSync(download).size !== found.size) throw new Error('安装包校验不符')
  const own = mkdtempSync(join(tmpdir(), 'install-'))
  try {
    const path = join(own, found.name)
    copyFileSync(download, path)
    if (sha256(readFileSync(path)) !== found.sha256) throw new Error('安装包校验不符')
    install(path)
  } finally {
    rmSync(own, { recursive: true })
  }
}
