import { cpSync, existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export interface FeedFile {
  sha256: string
  place: string
}

/**
 * Files lie under their digests, so a client in the middle of an older download still finds its own.
 * The manifest comes last, and at once.
 */
export function writeFeed(folder: string, manifest: object, files: readonly FeedFile[]): void {
  mkdirSync(join(folder, 'files'), { recursive: true })
  for (const { sha256, place } of files) {
    const target = join(folder, 'files', sha256)
    if (existsSync(target)) continue
    cpSync(place, `${target}.new`)
    renameSync(`${target}.new`, target)
  }
  const path = join(folder, 'manifest.json')
  writeFileSync(`${path}.new`, JSON.stringify(manifest))
  renameSync(`${path}.new`, path)
}
