import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'libsql'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { Refusal } from '@/platform/server/http/envelope'
import { openDatabase } from './database'
import { openStore, type Store, type StoreOptions } from './store'

let folder: string
const opened: { close: () => void }[] = []
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lanzhou-store-'))
})
afterEach(() => {
  for (const store of opened.splice(0)) store.close()
  rmSync(folder, { recursive: true })
})

function open(options: StoreOptions = {}): Store {
  const store = openStore({ folder, ...options })
  opened.push(store)
  return store
}
function reopen(options?: StoreOptions): Store {
  opened.pop()?.close()
  return open(options)
}
/** A byte of the record's text goes bad on the disk. */
function damage(id: string) {
  const file = new Database(join(folder, 'records.db'))
  const broken = Buffer.from('{"name":"?"}').fill(0xff, 9, 10)
  file.prepare('UPDATE records SET value = CAST(? AS TEXT) WHERE id = ?').run(broken, id)
  file.close()
}
const job = { title: '前端开发', companyName: '青禾科技', subStatus: 'SAVED' as const }

it('keeps what was put or changed, and nothing else', () => {
  const store = open()
  const deadlineAt = new Date('2026-12-01T10:00:00Z')
  const put = store.positions.put({ uid: 1, ...job, deadlineAt })
  expect(() => Object.assign(put, { title: '后端开发' })).toThrow('read only')
  store.positions.change(put, { note: '已内推' })
  store.positions.change(put, { city: '杭州' })
  const expected = { ...put, note: '已内推', city: '杭州' }
  expect(reopen().positions.own(1, String(put.id))).toEqual(expected)
  expect(expected.deadlineAt).toEqual(deadlineAt)
})

it('hides an account’s records from others and drops them with it, ids never to return', () => {
  const store = open()
  const mine = store.positions.put({ uid: 1, ...job })
  const last = store.positions.put({ uid: 2, ...job })
  expect(() => store.positions.own(2, mine.id)).toThrow(Refusal)
  expect(() => store.positions.put({ ...job, id: mine.id, uid: 2 })).toThrow('编号已被占用')
  store.forget(2)
  expect(store.positions.all()).toEqual([mine])
  expect(reopen().positions.put({ uid: 3, ...job }).id).toBeGreaterThan(last.id)
})

it('keeps all of what belongs together, or none of it', () => {
  const store = open()
  const fail = () => {
    store.positions.put({ uid: 1, ...job })
    throw new Error('stopped')
  }
  expect(() => store.together(fail)).toThrow('stopped')
  expect(store.positions.all()).toEqual([])
})

it('reads older records with defaults and sets aside what it cannot read', () => {
  const before = openDatabase(folder)
  before.put('profiles', {
    id: '7',
    owner: 1,
    value: '{"id":7,"name":"校招","activeResumeId":null}',
  })
  before.put('profiles', { id: '8', owner: 1, value: '{"id":8}' })
  before.put('profiles', { id: '9', owner: 1, value: '{"id":9,' })
  before.put('profiles', { id: '10', owner: 1, value: '{"id":10,"name":"校招"}' })
  before.close()
  damage('10')
  const printed: string[] = []
  const { profiles } = open({ log: (line) => printed.push(line) })
  expect(profiles.of(1)).toMatchObject([{ id: 7, preferences: null, targetCities: [] }])
  expect(profiles.find(8)).toBeUndefined()
  expect(printed).toHaveLength(3)
  expect(printed[0]).toContain('profiles 8')
})

it('says so when another server uses the same data', () => {
  open().servedAt('http://127.0.0.1:5180')
  expect(() => open()).toThrow('正被另一个本地服务使用：http://127.0.0.1:5180')
})

it('leaves nothing of a deleted account in any of its files', () => {
  const store = open()
  for (let count = 0; count < 300; count += 1) {
    const position = store.positions.put({ uid: 1, ...job, companyName: `远帆${count}号科技` })
    store.positions.change(position, { note: '内推'.repeat(count) })
  }
  store.files.put(1, new TextEncoder().encode('简历'))
  store.forget(1)
  const left = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => readFileSync(join(entry.parentPath, entry.name), 'utf8'))
  expect(left.filter((text) => /远帆|简历/.test(text))).toEqual([])
})

it('keeps no file of a change that is taken back', () => {
  const store = open()
  const names: string[] = []
  const fail = () => {
    names.push(store.files.put(1, new Uint8Array(8)))
    throw new Error('stopped')
  }
  expect(() => store.together(fail)).toThrow('stopped')
  expect(names.map((name) => store.files.read(name))).toEqual([undefined])
})
