import { randomUUID } from 'node:crypto'
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { mkdir, open, readdir, rename, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'

const OWNER_FOLDER = 0o700
const OWNER_FILE = 0o600

/** Its own name may be as long as names can be. */
const besideOf = (path: string) => join(dirname(path), `.${randomUUID()}.tmp`)
const BESIDE = /\.[0-9a-f-]{36}\.tmp$/

/** The files that are being written, with the paths they are for. */
const underWay = new Map<string, string>()

/** What a write fails with reaches the user, who can make room on a full disk. */
function inWords(error: unknown): unknown {
  const { code } = error as NodeJS.ErrnoException
  const isFull = code === 'ENOSPC' || code === 'EDQUOT'
  return isFull ? new Error('磁盘空间不足，请清理后重试', { cause: error }) : error
}

/**
 * Writes beside the target and renames over it: a reader finds the old file or the new one, whole.
 * When `writeOwnFileSync` comes to the same path meanwhile, its newer data stay.
 */
export async function writeOwnFile(
  path: string,
  data: string | Uint8Array | Iterable<Uint8Array>,
): Promise<void> {
  const beside = besideOf(path)
  underWay.set(beside, path)
  try {
    await mkdir(dirname(path), { recursive: true, mode: OWNER_FOLDER })
    const file = await open(beside, 'wx', OWNER_FILE)
    try {
      await writeFile(file, data)
      // Without it a power cut can leave the new name on an empty file.
      await file.sync()
    } finally {
      await file.close()
    }
    if (underWay.has(beside)) await rename(beside, path)
    else await rm(beside, { force: true })
  } catch (error) {
    await rm(beside, { force: true })
    if (underWay.has(beside)) throw inWords(error)
  } finally {
    underWay.delete(beside)
  }
}

/** For the last save before the process ends. */
export function writeOwnFileSync(path: string, data: string | Uint8Array): void {
  mkdirSync(dirname(path), { recursive: true, mode: OWNER_FOLDER })
  const beside = besideOf(path)
  try {
    writeFileSync(beside, data, { flag: 'wx', mode: OWNER_FILE, flush: true })
    overtake(path)
    renameSync(beside, path)
  } catch (error) {
    rmSync(beside, { force: true })
    throw inWords(error)
  }
}

/** A renaming that has already begun fails once its file is gone. */
function overtake(path: string): void {
  for (const [beside, target] of underWay) {
    if (target !== path) continue
    underWay.delete(beside)
    rmSync(beside, { force: true })
  }
}

/** Removes what writes into this folder left there when the client was killed. */
export async function removeAbandoned(folder: string): Promise<void> {
  const names = await readdir(folder).catch(() => [])
  const abandoned = names.filter((name) => BESIDE.test(name))
  // Where nothing can be removed they stay, and do no harm.
  await Promise.allSettled(abandoned.map((name) => rm(join(folder, name), { force: true })))
}
