import { randomUUID } from 'node:crypto'
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { mkdir, open, rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'

const OWNER_FOLDER = 0o700
const OWNER_FILE = 0o600

const besideOf = (path: string) => `${path}.${randomUUID()}.tmp`

/** Writes beside the target and renames over it: a reader finds the old file or the new one, whole. */
export async function writeOwnFile(path: string, data: string | Uint8Array): Promise<void> {
  await mkdir(dirname(path), { recursive: true, mode: OWNER_FOLDER })
  const beside = besideOf(path)
  try {
    const file = await open(beside, 'wx', OWNER_FILE)
    try {
      await file.writeFile(data)
      // Without it a power cut can leave the new name on an empty file.
      await file.sync()
    } finally {
      await file.close()
    }
    await rename(beside, path)
  } catch (error) {
    await rm(beside, { force: true })
    throw error
  }
}

/** For the last save before the process ends. */
export function writeOwnFileSync(path: string, data: string | Uint8Array): void {
  mkdirSync(dirname(path), { recursive: true, mode: OWNER_FOLDER })
  const beside = besideOf(path)
  try {
    writeFileSync(beside, data, { flag: 'wx', mode: OWNER_FILE, flush: true })
    renameSync(beside, path)
  } catch (error) {
    rmSync(beside, { force: true })
    throw error
  }
}
