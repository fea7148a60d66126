import { join } from 'node:path'
import { keptKinds } from '@/platform/server/kept-kinds'
import { openDatabase } from './database'
import { openFiles } from './files'
import { openFilesInUse } from './files-in-use'
import { createRecords, type Kind, type Records } from './records'
import { createSeal } from './seal'

type KeptKinds = typeof keptKinds
type AllRecords = { readonly [Name in keyof KeptKinds]: Records<KeptKinds[Name]['schema']> }

export interface StoreOptions {
  /** Where the data lies; without one it is gone with the process. */
  folder?: string | undefined
  log?: (line: string) => void
}

/** What the server remembers, by kind: `store.positions.own(uid, id)`. */
export function openStore({ folder, log = () => {} }: StoreOptions = {}) {
  const database = openDatabase(folder)
  const files = openFiles(folder && join(folder, 'files'))
  const records = Object.entries<Kind>(keptKinds).map(([name, kind]) => [
    name,
    createRecords(database, name, kind, log),
  ])
  const { together, afterwards, nextId } = database

  return {
    ...(Object.fromEntries(records) as AllRecords),
    /** Nothing has ever been kept here. */
    isNew: database.isNew,
    together,
    afterwards,
    /** Numbers that no record has had. */
    nextId,
    files: {
      put(uid: number, bytes: Uint8Array<ArrayBuffer>) {
        const name = files.put(uid, bytes)
        database.otherwise(() => files.drop(name))
        return name
      },
      read: files.read,
      drop: (name: string) => afterwards(() => files.drop(name)),
    },
    /** For secrets of users, which no record holds in the clear. */
    seal: createSeal(folder, log),
    /** Where files lie while programs work with them. */
    inUse: openFilesInUse(folder),
    /** Drops everything that belongs to an account. */
    forget(uid: number) {
      // First, as their room may be the last there is.
      afterwards(() => files.forget(uid))
      database.forget(uid)
    },
    servedAt: (address: string) => database.servedAt(address),
    close: () => database.close(),
  }
}

export type Store = ReturnType<typeof openStore>
