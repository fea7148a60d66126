import { mkdirSync, mkdtempSync, readdirSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { removeAbandoned, writeOwnFile } from '@/src/files'
import type { ReleaseEnvelope, SnapshotFile, SnapshotManifest } from '@/src/releases'
import type { SnapshotFeed } from './feed'
import { MANIFEST, readListed } from './folder'

const UNDER_WAY = '.download-'

/** A folder with files that it may have in common with the download. */
export interface Store {
  root: string
  files?: readonly SnapshotFile[] | undefined
}

export interface DownloadParts {
  feed: SnapshotFeed
  cacheRoot: string
  stores: readonly Store[]
  /** Fails unless the folder may be used as a snapshot. */
  check: (root: string) => unknown
}

/** Brings a snapshot under its version's name once it is whole and proven, and answers the place. */
export async function downloadSnapshot(
  { version, files }: SnapshotManifest,
  envelope: ReleaseEnvelope,
  { feed, cacheRoot, stores, check }: DownloadParts,
): Promise<string> {
  const root = join(cacheRoot, version)
  mkdirSync(cacheRoot, { recursive: true, mode: 0o700 })
  await removeAbandoned(cacheRoot)
  removeDownloads(cacheRoot)
  const folder = mkdtempSync(join(cacheRoot, UNDER_WAY))
  try {
    for (const file of files) {
      const bytes = findIn(stores, file) ?? (await feed.file(file))
      await writeOwnFile(join(folder, file.path), bytes)
    }
    await writeOwnFile(join(folder, MANIFEST), JSON.stringify(envelope))
    check(folder)
    renameSync(folder, root)
    return root
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}

/** A client that was killed has left its own behind. */
function removeDownloads(cacheRoot: string): void {
  for (const name of readdirSync(cacheRoot)) {
    if (name.startsWith(UNDER_WAY)) rmSync(join(cacheRoot, name), { recursive: true, force: true })
  }
}

function findIn(stores: readonly Store[], wanted: SnapshotFile): Uint8Array | null {
  for (const { root, files = [] } of stores) {
    const same = files.find(({ sha256 }) => sha256 === wanted.sha256)
    const bytes = same && readListed(root, { ...wanted, path: same.path })
    if (bytes) return bytes
  }
  return null
}
