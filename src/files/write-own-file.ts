import { randomUUID } from 'node:crypto'
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { mkdir, open, readdir, rm, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'

const OWNER_FOLDER = 0o700
const OWNER_FILE = 0o600

const besideOf = (path: string) => `${path}.${randomUUID()}.tmp`

/**
 * Writes beside the target and renames over it: a reader finds the old file or the new one, whole.
 * `isOvertaken` is asked last; when newer data was written meanwhile, the file stays as it is.
 */
export async function writeOwnFile(
  path: string,
  data: string | Uint8Array | Iterable<Uint8Array>,
  isOvertaken = () => false,
): Promise<void> {
  await mkdir(dirname(path), { recursive: true, mode: OWNER_FOLDER })
  const beside = besideOf(path)
  try {
    const file = await open(beside, 'wx', OWNER_FILE)
    try {
      await writeFile(file, data)
      // Without it a power cut can leave the new name on an empty file.
      await file.sync()
    } finally {
      await file.close()
    }
    if (isOvertaken()) await rm(beside)
    // At once, since the answer holds for this turn of the loop only.
    else renameSync(beside, path)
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

/** Removes what writes to this path left beside it when the client was killed. */
export async function removeAbandoned(path: string): Promise<void> {
  const names = await readdir(dirname(path)).catch(() => [])
  const abandoned = names.filter(
    (name) => name.startsWith(`${basename(path)}.`) && name.endsWith('.tmp'),
  )
  await Promise.all(abandoned.map((name) => rm(join(dirname(path), name), { force: true })))
}
