import { randomUUID } from 'node:crypto'
import {
  mkdirSync,
  mkdtempSync,
  readFileSync,
  readdirSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { removeAbandoned, writeOwnFile, writeOwnFileSync } from './write-own-file'

let folder = ''
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'own-file-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

const permissions = (path: string) => statSync(path).mode & 0o777

test.each([
  ['later', writeOwnFile],
  ['at once', writeOwnFileSync],
])('a file written %s is whole, alone and its owner’s', async (_name, write) => {
  // No name can be longer.
  const name = '表'.repeat(85)
  const path = join(folder, 'data', name)
  await write(path, 'first')
  await write(path, 'second')
  expect(readFileSync(path, 'utf8')).toBe('second')
  expect(readdirSync(join(folder, 'data'))).toEqual([name])
  expect([permissions(join(folder, 'data')), permissions(path)]).toEqual([0o700, 0o600])
})

test('a write that fails leaves nothing behind', async () => {
  mkdirSync(join(folder, 'taken'))
  await expect(writeOwnFile(join(folder, 'taken'), 'over a folder')).rejects.toThrow()
  expect(readdirSync(folder)).toEqual(['taken'])
})

test('a full disk is told in words that its user can act on', async () => {
  const full = Object.assign(new Error('ENOSPC: no space left on device, write'), {
    code: 'ENOSPC',
  })
  function* data() {
    yield new Uint8Array(1)
    throw full
  }
  await expect(writeOwnFile(join(folder, 'a'), data())).rejects.toThrow('磁盘空间不足')
})

test('a write at once is never covered by one that was under way', async () => {
  const path = join(folder, 'data', 'tasks.json')
  for (let turns = 0; turns < 60; turns += 1) {
    const earlier = writeOwnFile(path, 'old')
    for (let turn = 0; turn < turns; turn += 1) await nextTurn()
    writeOwnFileSync(path, 'new')
    await earlier
    expect([readFileSync(path, 'utf8'), readdirSync(join(folder, 'data'))]).toEqual([
      'new',
      ['tasks.json'],
    ])
  }
})

test('what a killed client left beside its files is removed', async () => {
  // Earlier clients have put the file's own name before it.
  const beside = (name = '') => `${name}.${randomUUID()}.tmp`
  const others = ['notes.tmp', 'tasks.json']
  for (const name of [...others, beside('tasks.json'), beside()]) {
    writeFileSync(join(folder, name), '')
  }
  await removeAbandoned(folder)
  expect(readdirSync(folder)).toEqual(others)
})
