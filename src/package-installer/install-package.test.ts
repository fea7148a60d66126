import { generateKeyPairSync, sign } from 'node:crypto'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type InstallerRelease, sha256 } from '@/src/releases'
import { installPackage } from './install-package'

const operator = generateKeyPairSync('ed25519')
const stranger = generateKeyPairSync('ed25519')
const client = {
  version: '1.9.0',
  channel: 'stable',
  key: operator.publicKey.export({ type: 'spki', format: 'pem' }) as string,
}

let folder = ''
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'release-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

const { platform, arch } = process
const own = { platform, arch, name: 'client.deb', sha256: sha256('package'), size: 7 }

function publish(change: Partial<InstallerRelease> = {}, { privateKey } = operator) {
  const builtAt = '2027-01-01T00:00:00Z'
  const release = {
    kind: 'installer',
    channel: 'stable',
    version: '1.10.0',
    builtAt,
    packages: [own],
  }
  const payload = JSON.stringify({ ...release, ...change })
  const signature = sign(null, Buffer.from(payload), privateKey).toString('base64')
  writeFileSync(join(folder, 'manifest.json'), JSON.stringify({ payload, signature }))
  writeFileSync(join(folder, own.sha256), 'package')
}

function install(): string[] {
  const installed: string[] = []
  installPackage(folder, client, (path) => void installed.push(readFileSync(path, 'utf8')))
  return installed
}

test('a newer client that the operator has signed is installed', () => {
  publish()
  expect(install()).toEqual(['package'])
})

test.each<[string, () => void, string]>([
  ['of somebody else', () => publish({}, stranger), '签名无效'],
  ['of another channel', () => publish({ channel: 'test' }), '签名无效'],
  ['of another kind', () => publish({ kind: 'agent' as 'installer' }), '签名无效'],
  ['older than the installed one', () => publish({ version: '1.8.7' }), '没有比现在更新的版本'],
  [
    'for other computers',
    () => publish({ packages: [{ ...own, arch: 's390' }] }),
    '没有比现在更新',
  ],
  [
    'changed after the download',
    () => {
      publish()
      writeFileSync(join(folder, own.sha256), 'changed')
    },
    '校验不符',
  ],
  ['of another size', () => publish({ packages: [{ ...own, size: 8 }] }), '校验不符'],
])('a package %s is refused', (_name, prepare, reason) => {
  prepare()
  expect(install).toThrow(reason)
})
