import { mkdtempSync, readFileSync, readdirSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { writeOwnFile, writeOwnFileSync } from './write-own-file'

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
  const path = join(folder, 'data', 'tasks.json')
  await write(path, 'first')
  await write(path, 'second')
  expect(readFileSync(path, 'utf8')).toBe('second')
  expect(readdirSync(join(folder, 'data'))).toEqual(['tasks.json'])
  expect([permissions(join(folder, 'data')), permissions(path)]).toEqual([0o700, 0o600])
})

test('a write that fails leaves nothing behind', async () => {
  await expect(writeOwnFile(folder, 'over a folder')).rejects.toThrow()
  expect(
    readdirSync(join(folder, '..')).filter((name) =>
      name.startsWith(`${folder.split('/').pop()}.`),
    ),
  ).toEqual([])
})
