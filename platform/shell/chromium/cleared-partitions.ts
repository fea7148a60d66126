import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'

/** The browser names a partition's folder after it so. */
const folderOf = (name: string) =>
  createHash('sha256').update(name).digest('hex').slice(0, 12).toUpperCase()

/**
 * Partitions whose data was deleted. The browser only marks it so in its files, which can be taken
 * away while it doesn't run: when it ends, and once more before the next one, for its last processes
 * still write for a moment.
 */
export class ClearedPartitions {
  readonly #note: string
  readonly #names: Set<string>

  constructor(readonly dataDir: string) {
    this.#note = join(dataDir, 'cleared-partitions.json')
    this.#names = new Set(readNames(this.#note))
    this.removeFiles()
    this.#names.clear()
    rmSync(this.#note, { force: true })
  }

  add(name: string): void {
    this.#names.add(name)
    this.#write()
  }

  /** Somebody uses it again. */
  drop(name: string): void {
    if (this.#names.delete(name)) this.#write()
  }

  removeFiles(): void {
    if (this.#names.size === 0) return
    const folders = new Set([...this.#names].map(folderOf))
    const place = join(this.dataDir, 'Default', 'Storage', 'ext')
    for (const folder of partitionFolders(place)) {
      if (folders.has(basename(folder))) rmSync(folder, ALL)
    }
  }

  #write(): void {
    writeFileSync(this.#note, JSON.stringify([...this.#names]))
  }
}

const ALL = { recursive: true, force: true, maxRetries: 5, retryDelay: 100 }

/** They lie below their app's id, in which a slash makes one folder more. */
function partitionFolders(place: string): string[] {
  if (!existsSync(place)) return []
  return readdirSync(place).flatMap((name) => {
    const path = join(place, name)
    return name === 'def' || /^[0-9A-F]{12}$/.test(name) ? path : partitionFolders(path)
  })
}

function readNames(path: string): string[] {
  try {
    return JSON.parse(readFileSync(path, 'utf8')) as string[]
  } catch {
    return []
  }
}
