import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'libsql'

const TABLES = `
  CREATE TABLE IF NOT EXISTS records (
    place INTEGER PRIMARY KEY AUTOINCREMENT,
    kind TEXT NOT NULL,
    id TEXT NOT NULL,
    owner INTEGER NOT NULL,
    value TEXT NOT NULL,
    UNIQUE (kind, id)
  );
  CREATE INDEX IF NOT EXISTS records_of_owner ON records (owner, kind);
  CREATE TABLE IF NOT EXISTS last_id (value INTEGER NOT NULL);
  INSERT INTO last_id SELECT 100000 WHERE NOT EXISTS (SELECT 1 FROM last_id);
`

export class DataInUse extends Error {
  constructor(folder: string) {
    super(`数据目录 ${folder} 正被另一个本地服务使用，请先停止它。`)
  }
}

const isLocked = (error: unknown) =>
  error instanceof Error && 'code' in error && String(error.code).startsWith('SQLITE_BUSY')

function open(folder: string | undefined): Database.Database {
  if (!folder) return new Database(':memory:')
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  return new Database(join(folder, 'records.db'))
}

/** Every record in one table, so that an account goes with all its records in one statement. */
export function openDatabase(folder?: string) {
  const database = open(folder)
  try {
    // The lock lasts as long as the process, however it ends.
    database.pragma('locking_mode = EXCLUSIVE')
    database.pragma('journal_mode = WAL')
    database.exec(`BEGIN EXCLUSIVE; ${TABLES} COMMIT`)
  } catch (error) {
    database.close()
    throw folder && isLocked(error) ? new DataInUse(folder) : error
  }

  const find = database.prepare('SELECT owner, value FROM records WHERE kind = ? AND id = ?')
  const ofOwner = database.prepare(
    'SELECT id, owner, value FROM records WHERE owner = ? AND kind = ? ORDER BY place',
  )
  const all = database.prepare('SELECT id, owner, value FROM records WHERE kind = ? ORDER BY place')
  const put = database.prepare(
    `INSERT INTO records (kind, id, owner, value) VALUES (?, ?, ?, ?)
     ON CONFLICT (kind, id) DO UPDATE SET value = excluded.value WHERE owner = excluded.owner`,
  )
  const drop = database.prepare('DELETE FROM records WHERE kind = ? AND id = ?')
  const setAside = database.prepare(
    `UPDATE OR REPLACE records SET kind = 'set aside: ' || kind WHERE kind = ? AND id = ?`,
  )
  const forget = database.prepare('DELETE FROM records WHERE owner = ?')
  const nextId = database.prepare('UPDATE last_id SET value = value + 1 RETURNING value')

  /** All that `run` changes is kept together; nothing of it when it fails. */
  function together<Result>(run: () => Result): Result {
    if (database.inTransaction) return run()
    database.exec('BEGIN')
    try {
      const result = run()
      database.exec('COMMIT')
      return result
    } catch (error) {
      database.exec('ROLLBACK')
      throw error
    }
  }

  return {
    find: (kind: string, id: string) => find.get(kind, id) as Omit<Row, 'id'> | undefined,
    ofOwner: (kind: string, owner: number) => ofOwner.all(owner, kind) as Row[],
    all: (kind: string) => all.all(kind) as Row[],
    /** False when the record belongs to somebody else. */
    put: (kind: string, { id, owner, value }: Row) => put.run(kind, id, owner, value).changes > 0,
    drop: (kind: string, id: string) => void drop.run(kind, id),
    setAside: (kind: string, id: string) => void setAside.run(kind, id),
    forget: (owner: number) => void forget.run(owner),
    nextId: () => (nextId.get() as { value: number }).value,

    together,
    close() {
      // Closing alone keeps the lock until the last statement is collected.
      database.exec('PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL')
      database.exec('BEGIN IMMEDIATE; COMMIT')
      database.close()
    },
  }
}

export type RecordDatabase = ReturnType<typeof openDatabase>

export interface Row {
  id: string
  owner: number
  /** JSON. */
  value: string
}
