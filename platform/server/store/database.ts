import {
  accessSync,
  chmodSync,
  constants,
  mkdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import Database from 'libsql'
import { isDiskFull } from './disk-full'
import { IN_USE } from './files-in-use'
import { KEY_FILE } from './seal'

/** Below it are the ids of samples. */
const FIRST_ID = 100_000
const IDS_AT_ONCE = 100

const TABLES = `
  CREATE TABLE IF NOT EXISTS records (
    place INTEGER PRIMARY KEY AUTOINCREMENT,
    kind TEXT NOT NULL,
    id TEXT NOT NULL,
    owner INTEGER NOT NULL,
    parent TEXT,
    value TEXT NOT NULL,
    UNIQUE (kind, id)
  );
  CREATE INDEX IF NOT EXISTS records_of_owner ON records (owner, kind);
  CREATE INDEX IF NOT EXISTS records_of_parent ON records (parent, kind) WHERE parent IS NOT NULL;
  CREATE TABLE IF NOT EXISTS last_id (value INTEGER NOT NULL);
  INSERT INTO last_id SELECT ${FIRST_ID} WHERE NOT EXISTS (SELECT 1 FROM last_id);
`

/** Tells where the data is served, to whoever else wants to use it. */
const addressFile = (folder: string) => join(folder, 'address')

function servingAddress(folder: string): string {
  try {
    return readFileSync(addressFile(folder), 'utf8')
  } catch {
    return ''
  }
}

class DataInUse extends Error {
  constructor(folder: string) {
    super(`${folder} 的数据正被另一个本地服务使用：${servingAddress(folder)}`)
  }
}

const utf8 = new TextDecoder('utf-8', { fatal: true })

/** The driver ends the whole process over a damaged text, so it hands out bytes. */
function readText(bytes: Uint8Array): string {
  try {
    return utf8.decode(bytes)
  } catch {
    return ''
  }
}

const isLocked = (error: unknown) =>
  error instanceof Error && 'code' in error && String(error.code).startsWith('SQLITE_BUSY')

function open(folder: string | undefined): Database.Database {
  if (!folder) return new Database(':memory:')
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  // The driver's own error doesn't say what is wrong.
  accessSync(folder, constants.W_OK | constants.X_OK)
  const file = join(folder, 'records.db')
  const database = new Database(file)
  // Its companions take the same mode.
  chmodSync(file, 0o600)
  return database
}

/** Deletes everything in the folder that the store has put there. */
export function emptyFolder(folder: string): void {
  try {
    openDatabase(folder).close()
  } catch (error) {
    // Whatever else is wrong with the data ends here.
    if (error instanceof DataInUse) throw error
  }
  const own = [
    'records.db',
    'records.db-wal',
    'records.db-shm',
    'records.db-journal',
    'files',
    IN_USE,
    KEY_FILE,
    `${KEY_FILE}.damaged`,
  ]
  for (const name of own) rmSync(join(folder, name), { recursive: true, force: true })
}

/** Every record in one table, so that an account goes with all its records in one statement. */
export function openDatabase(folder?: string) {
  const database = open(folder)
  try {
    // The lock lasts as long as the process, however it ends.
    database.pragma('locking_mode = EXCLUSIVE')
    database.pragma('journal_mode = WAL')
    // What is deleted can't be read in the file any more.
    database.pragma('secure_delete = ON')
    database.exec(`BEGIN EXCLUSIVE; ${TABLES} COMMIT`)
  } catch (error) {
    database.close()
    throw folder && isLocked(error) ? new DataInUse(folder) : error
  }

  const isNew = !database.prepare('SELECT 1 FROM last_id WHERE value > ?').get(FIRST_ID)
  const findAll = (where: string) => {
    const statement = database.prepare(
      `SELECT id, owner, CAST(value AS BLOB) AS bytes FROM records WHERE ${where} ORDER BY place`,
    )
    return (...of: (string | number)[]): Row[] =>
      (statement.all(...of) as Stored[]).map(({ bytes, ...row }) => ({
        ...row,
        value: readText(bytes),
      }))
  }
  const find = findAll('kind = ? AND id = ?')
  const ofOwner = findAll('owner = ? AND kind = ?')
  const ofParent = findAll('parent = ? AND kind = ?')
  const lastOfParent = findAll(
    'place = (SELECT MAX(place) FROM records WHERE parent = ? AND kind = ?)',
  )
  const put = database.prepare(
    `INSERT INTO records (kind, id, owner, parent, value) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT (kind, id) DO UPDATE SET value = excluded.value, parent = excluded.parent
     WHERE owner = excluded.owner`,
  )
  const drop = database.prepare('DELETE FROM records WHERE kind = ? AND id = ?')
  const setAside = database.prepare(
    `UPDATE OR REPLACE records SET kind = 'set aside: ' || kind WHERE kind = ? AND id = ?`,
  )
  const forget = database.prepare('DELETE FROM records WHERE owner = ?')
  const reserveIds = database.prepare(
    `UPDATE last_id SET value = value + ${IDS_AT_ONCE} RETURNING value`,
  )

  let isOpen = true
  let waiting: (() => void)[] = []
  let undoing: (() => void)[] = []
  let reserved = { next: 0, last: -1 }

  /** All that `run` changes is kept together; nothing of it when it fails. */
  function together<Result>(run: () => Result): Result {
    // The driver ends the whole process when a closed database is asked for more.
    if (!isOpen) throw new Error('The data is closed')
    if (database.inTransaction) return run()
    database.exec('BEGIN')
    try {
      const result = run()
      database.exec('COMMIT')
      undoing = []
      for (const tell of waiting.splice(0)) tell()
      return result
    } catch (error) {
      waiting = []
      for (const undo of undoing.splice(0)) undo()
      reserved = { next: 0, last: -1 }
      if (database.inTransaction) database.exec('ROLLBACK')
      throw error
    }
  }

  /** For what cannot be taken back, such as telling pages: done once the changes are kept. */
  function afterwards(run: () => void): void {
    if (isOpen && database.inTransaction) waiting.push(run)
    else run()
  }

  /** For what lies outside the records: undone when the changes under way are not kept. */
  function otherwise(undo: () => void): void {
    if (isOpen && database.inTransaction) undoing.push(undo)
  }

  /** For what takes room only to put the files in order. */
  function tidy(statement: string): void {
    try {
      database.exec(statement)
    } catch (error) {
      if (!isDiskFull(error)) throw error
    }
  }

  /** Earlier states of records lie in the file's free places and in its journal. */
  function clearOut(): void {
    const emptyJournal = 'PRAGMA wal_checkpoint(TRUNCATE)'
    // Its room may be what the others need.
    for (const step of [emptyJournal, 'VACUUM', emptyJournal]) tidy(step)
  }

  /** What is left of a reservation when the server stops is never given out. */
  function nextId(): number {
    if (reserved.next > reserved.last) {
      const { value: last } = reserveIds.get() as { value: number }
      reserved = { next: last - IDS_AT_ONCE + 1, last }
    }
    return reserved.next++
  }

  return {
    isNew,
    find: (kind: string, id: string) => find(kind, id)[0],
    ofOwner: (kind: string, owner: number) => ofOwner(owner, kind),
    ofParent: (kind: string, parent: string) => ofParent(parent, kind),
    lastOfParent: (kind: string, parent: string) => lastOfParent(parent, kind),
    all: findAll('kind = ?'),
    /** False when the record belongs to somebody else. */
    put: (kind: string, { id, owner, parent = null, value }: Row) =>
      put.run(kind, id, owner, parent, value).changes > 0,
    drop: (kind: string, id: string) => void drop.run(kind, id),
    setAside: (kind: string, id: string) => void setAside.run(kind, id),
    forget(owner: number) {
      forget.run(owner)
      afterwards(clearOut)
    },
    nextId,
    together,
    afterwards,
    otherwise,
    /** Where this server can be reached. */
    servedAt(address: string) {
      if (folder) writeFileSync(addressFile(folder), address)
    },
    close() {
      if (!isOpen) return
      isOpen = false
      // The next server at this address may be one with other data.
      if (folder) rmSync(addressFile(folder), { force: true })
      // Closing alone keeps the lock until the last statement is collected. A journal that stays is read next time.
      tidy('PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL')
      tidy('BEGIN IMMEDIATE; COMMIT')
      database.close()
    },
  }
}

export type RecordDatabase = ReturnType<typeof openDatabase>

interface Stored {
  id: string
  owner: number
  bytes: Uint8Array
}

export interface Row {
  id: string
  owner: number
  parent?: string | null
  /** JSON. */
  value: string
}
