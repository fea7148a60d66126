import { mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { createSeal } from './seal'

it('opens after a restart what it has sealed, with a key that only its owner may read', () => {
  const folder = mkdtempSync(join(tmpdir(), 'lanzhou-seal-'))
  const sealed = createSeal(folder).close('授权码 abcd')
  expect(sealed).not.toContain('abcd')
  expect(createSeal(folder).open(sealed)).toBe('授权码 abcd')
  expect(createSeal().open(sealed)).toBeUndefined()
  expect(statSync(join(folder, 'secrets.key')).mode & 0o777).toBe(0o600)
  rmSync(folder, { recursive: true })
})

it('goes on with a new key when the old one was cut short, and says so', () => {
  const folder = mkdtempSync(join(tmpdir(), 'lanzhou-seal-'))
  writeFileSync(join(folder, 'secrets.key'), 'half')
  const printed: string[] = []
  const seal = createSeal(folder, (line) => printed.push(line))
  expect(seal.open(seal.close('授权码'))).toBe('授权码')
  expect(printed).toEqual([expect.stringContaining('secrets.key 已损坏')])
  rmSync(folder, { recursive: true })
})
