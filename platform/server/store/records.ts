import { z } from 'zod'
import { Refusal } from '@/platform/server/http/envelope'
import { readJson } from '@/web/model/read-json'
import type { RecordDatabase, Row } from './database'

type RecordSchema = z.ZodType<{ id?: number | string | undefined }>

/** A kind of record that lasts. Its schema also reads what earlier versions have stored. */
export interface Kind<Schema extends RecordSchema = RecordSchema> {
  schema: Schema
  /** Told to whoever asks for a record that is not there, or not theirs. */
  missing: string
  /** The field that names the record it belongs to, such as a message's task. */
  under?: keyof z.output<Schema> | undefined
}

export const kind = <Schema extends RecordSchema>(
  schema: Schema,
  missing: string,
  under?: keyof z.output<Schema>,
): Kind<Schema> => ({ schema, missing, under })

/** Owner of what all accounts share. */
export const EVERYBODY = 0

type IdOf<Schema extends RecordSchema> = NonNullable<z.output<Schema>['id']>

/** A stored record with the account it belongs to. */
export type Kept<Schema extends RecordSchema> = Readonly<
  Omit<z.output<Schema>, 'id' | 'uid'> & { id: IdOf<Schema>; uid: number }
>

type Content<Schema extends RecordSchema> = Omit<z.input<Schema>, 'id' | 'uid'>

/** A number is given out for a record that comes without an id. */
type New<Schema extends RecordSchema> = Content<Schema> & {
  uid: number
} & (number extends IdOf<Schema> ? { id?: IdOf<Schema> | undefined } : { id: IdOf<Schema> })

/**
 * The records of one kind. What they answer are read-only copies; only `put` and `change` keep
 * anything.
 */
export interface Records<Schema extends RecordSchema> {
  /** The account's record; another's is refused like a missing one. */
  own: (uid: number, id: string | number) => Kept<Schema>
  find: (id: string | number) => Kept<Schema> | undefined
  /** The account's records, oldest first. */
  of: (uid: number) => Kept<Schema>[]
  /** What belongs to another record, oldest first. */
  under: (id: string | number) => Kept<Schema>[]
  /** The newest of them. */
  lastUnder: (id: string | number) => Kept<Schema> | undefined
  all: () => Kept<Schema>[]
  /** A new record, or a known one in whole. */
  put: (record: New<Schema>) => Kept<Schema>
  /** Changes the fields named; the others stay as they are stored by now. */
  change: (record: { id: IdOf<Schema> }, changes: Partial<Content<Schema>>) => Kept<Schema>
  drop: (record: { id: IdOf<Schema> }) => void
}

const MOST_REMEMBERED = 5000

function freeze(value: unknown): void {
  if (typeof value !== 'object' || value === null) return
  Object.freeze(value)
  Object.values(value).forEach(freeze)
}

export function createRecords<Schema extends RecordSchema>(
  database: RecordDatabase,
  name: string,
  { schema, missing, under }: Kind<Schema>,
  log: (line: string) => void,
): Records<Schema> {
  type Record = Kept<Schema>

  /** What was read lately. Nobody can change a record, so the next reader may have the same one. */
  const lately = new Map<string, { value: string; record: Record }>()

  function remember(id: string, value: string, content: object, uid: number): Record {
    const record = { ...content, uid } as unknown as Record
    freeze(record)
    if (lately.size >= MOST_REMEMBERED) lately.clear()
    lately.set(id, { value, record })
    return record
  }

  function readStored(id: string, { owner, value }: Omit<Row, 'id'>): Record[] {
    const seen = lately.get(id)
    if (seen?.value === value && seen.record.uid === owner) return [seen.record]
    const read = schema.safeParse(readJson(value))
    if (read.success) return [remember(id, value, read.data, owner)]
    log(
      `数据中的一条记录（${name} ${id}）与现在的格式不符，已搁置：\n${z.prettifyError(read.error)}`,
    )
    database.setAside(name, id)
    return []
  }
  const readAll = (rows: Row[]) => rows.flatMap((row) => readStored(row.id, row))

  function find(id: string | number): Record | undefined {
    const row = database.find(name, String(id))
    return row && readStored(String(id), row)[0]
  }

  function keep(owner: number, record: { id: string | number }): Record {
    // Read as a later start will read it, so that a schema that cannot is found out at once.
    const checked = schema.parse(readJson(JSON.stringify(record)))
    const value = JSON.stringify(checked)
    const id = String(record.id)
    const parent = under === undefined ? null : String(checked[under])
    if (!database.put(name, { id, owner, parent, value })) throw new Refusal(409, '编号已被占用')
    return remember(id, value, checked, owner)
  }

  return {
    find,
    own(uid, id) {
      const record = find(id)
      if (record?.uid !== uid) throw new Refusal(404, missing)
      return record
    },
    of: (uid) => readAll(database.ofOwner(name, uid)),
    under: (id) => readAll(database.ofParent(name, String(id))),
    lastUnder: (id) => readAll(database.lastOfParent(name, String(id)))[0],
    all: () => readAll(database.all(name)),
    put: (record) => keep(record.uid, { ...record, id: record.id ?? database.nextId() }),
    change({ id }, changes) {
      const record = find(id)
      if (!record) throw new Refusal(404, missing)
      return keep(record.uid, { ...record, ...changes })
    },
    drop: ({ id }) => database.drop(name, String(id)),
  }
}
