import { existsSync } from 'node:fs'
import { readFile, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { writeOwnFile } from '@/src/files'
import { SINGLE_FILES, type WorkbenchCopy, namesIn } from './copies'
import type { PublishedWorkbench, WorkbenchFeed } from './feed'
import { isFetchedOnUse, MANIFEST, sha256Of } from './manifest'

/** Puts a copy together below the cache folder, of files that are here already and the feed's. */
export async function downloadCopy(
  { manifest, envelope }: PublishedWorkbench,
  cacheRoot: string,
  installed: readonly WorkbenchCopy[],
  feed: WorkbenchFeed,
): Promise<void> {
  const here = filesHere(cacheRoot, installed)
  const root = join(cacheRoot, manifest.version)
  const partial = `${root}.partial`
  await rm(partial, { recursive: true, force: true })
  try {
    for (const { path, sha256 } of manifest.files) {
      if (isFetchedOnUse(path)) continue
      await writeOwnFile(join(partial, path), await bytesOf(path, sha256, here.get(sha256), feed))
    }
    // A folder without a manifest is an interrupted download and is never served.
    await writeOwnFile(join(partial, MANIFEST), JSON.stringify(envelope))
    await rm(root, { recursive: true, force: true })
    await rename(partial, root)
  } finally {
    // On a full disk it would be in the way of what the client has to save.
    await rm(partial, { recursive: true, force: true })
  }
}

/** Files by their hash, whichever copy holds them. */
export function filesHere(
  cacheRoot: string,
  installed: readonly WorkbenchCopy[],
): Map<string, string> {
  const single = join(cacheRoot, SINGLE_FILES)
  const files = [
    ...namesIn(single).map((sha256) => ({ sha256, file: join(single, sha256) })),
    ...installed.flatMap(({ root, manifest }) =>
      manifest.files.map(({ sha256, path }) => ({ sha256, file: join(root, path) })),
    ),
  ]
  const here = new Map<string, string>()
  for (const { sha256, file } of files) {
    if (!here.has(sha256) && existsSync(file)) here.set(sha256, file)
  }
  return here
}

async function bytesOf(
  path: string,
  sha256: string,
  local: string | undefined,
  feed: WorkbenchFeed,
): Promise<Uint8Array> {
  const found = local === undefined ? null : await readFile(local).catch(() => null)
  if (found && sha256Of(found) === sha256) return found
  const { bytes, failure } = await feed.file(sha256)
  if (failure !== undefined) throw new Error(`工作台文件 ${path} ${failure}`)
  return bytes
}

/** Leaves the named copies and the store of single files. */
export async function pruneCopies(cacheRoot: string, keep: readonly string[]): Promise<void> {
  const kept = new Set([SINGLE_FILES, ...keep])
  const gone = namesIn(cacheRoot).filter((name) => !kept.has(name))
  await Promise.all(gone.map((name) => rm(join(cacheRoot, name), { recursive: true, force: true })))
}
