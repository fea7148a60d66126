import { randomUUID } from 'node:crypto'
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

type Bytes = Uint8Array<ArrayBuffer>

/** What users uploaded: one file each, in a folder for each account. */
export interface Files {
  /** Answers the name to read it by. */
  put: (uid: number, bytes: Bytes) => string
  read: (name: string) => Bytes | undefined
  drop: (name: string) => void
  /** All files of an account. */
  forget: (uid: number) => void
}

function filesInMemory(): Files {
  const files = new Map<string, Bytes>()
  return {
    put(uid, bytes) {
      const name = `${uid}/${randomUUID()}`
      files.set(name, bytes)
      return name
    },
    read: (name) => files.get(name),
    drop: (name) => void files.delete(name),
    forget(uid) {
      for (const name of files.keys()) if (name.startsWith(`${uid}/`)) files.delete(name)
    },
  }
}

export function openFiles(folder?: string): Files {
  if (!folder) return filesInMemory()
  const place = (name: string) => join(folder, name)

  return {
    put(uid, bytes) {
      const name = `${uid}/${randomUUID()}`
      mkdirSync(place(String(uid)), { recursive: true, mode: 0o700 })
      try {
        writeFileSync(place(name), bytes, { flag: 'wx', mode: 0o600, flush: true })
      } catch (error) {
        // What has come of it would take the last room from everything else.
        rmSync(place(name), { force: true })
        throw error
      }
      return name
    },
    read(name) {
      try {
        return new Uint8Array(readFileSync(place(name)))
      } catch {
        return undefined
      }
    },
    drop: (name) => rmSync(place(name), { force: true }),
    forget: (uid) => rmSync(place(String(uid)), { recursive: true, force: true }),
  }
}
