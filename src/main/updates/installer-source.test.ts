import { generateKeyPairSync, sign } from 'node:crypto'
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PackageInstaller } from '@/platform/shell'
import { sha256 } from '@/src/releases'
import { createInstallerSource } from './installer-source'

const { publicKey, privateKey } = generateKeyPairSync('ed25519')
const key = publicKey.export({ type: 'spki', format: 'pem' }) as string
const digest = sha256('package')

let folder = ''
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'installers-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

function follow(version: string, bytes = 'package') {
  const { platform, arch } = process
  const packages = [{ platform, arch, name: 'client.deb', sha256: digest, size: 7 }]
  const builtAt = '2027-01-01T00:00:00Z'
  const release = { kind: 'installer', channel: 'stable', version, builtAt, packages }
  const payload = JSON.stringify(release)
  const signature = sign(null, Buffer.from(payload), privateKey).toString('base64')
  const asked: string[] = []
  const install = vi.fn<PackageInstaller['install']>(async () => true)
  const source = createInstallerSource({
    feed: 'https://feed.example',
    client: { version: '1.0.0', channel: 'stable', key },
    folder: join(folder, 'update'),
    installer: { install, installAfterEnd: () => {} },
    fetch: async (address) => {
      const path = (address as string).replace('https://feed.example/', '')
      asked.push(path.replace(/=\d+$/, ''))
      return path.startsWith('manifest')
        ? Response.json({ payload, signature })
        : new Response(bytes)
    },
  })
  return { source, asked, install }
}

test('a newer client is downloaded once, for the program that installs it', async () => {
  const { source, asked, install } = follow('1.0.1')
  for (let launch = 0; launch < 2; launch += 1) {
    const found = await source.find()
    await found?.download()
    await found?.install()
  }
  expect(asked).toEqual(['manifest.json?t', `files/${digest}`, 'manifest.json?t'])
  const place = install.mock.calls[0]![0]
  expect(readdirSync(place).toSorted()).toEqual([digest, 'manifest.json'].toSorted())
  expect(readFileSync(join(place, digest), 'utf8')).toBe('package')
})

test('bytes that were changed on their way are not kept', async () => {
  const { source } = follow('1.0.1', 'changed')
  await expect((await source.find())?.download()).rejects.toThrow('安装包校验不符')
  expect(readdirSync(folder)).toEqual([])
})

test('the installed client is no news, and its installer is no longer needed', async () => {
  await (await follow('1.0.1').source.find())?.download()
  expect(await follow('1.0.0').source.find()).toBeNull()
  expect(readdirSync(folder)).toEqual([])
})
