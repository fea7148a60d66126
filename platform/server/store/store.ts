import { keptKinds } from '@/platform/server/kept-kinds'
import { openDatabase } from './database'
import { createRecords, type Kind, type Records } from './records'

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
  const records = Object.entries<Kind>(keptKinds).map(([name, kind]) => [
    name,
    createRecords(database, name, kind, log),
  ])
  return {
    ...(Object.fromEntries(records) as AllRecords),
    together: database.together,
    /** Numbers that no record has had. */
    nextId: database.nextId,
    /** Everything that belongs to an account. */
    forget: database.forget,
    close: () => database.close(),
  }
}

export type Store = ReturnType<typeof openStore>
