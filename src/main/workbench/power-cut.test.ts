import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { MANIFEST, sha256Of, workbenchManifest } from './manifest'
import { createWorkbenchSource } from './source'

/** How many more times the disk can be written to. */
const power = vi.hoisted(() => ({ left: Infinity }))

vi.mock('node:fs/promises', async (original) => {
  const real = await original<typeof import('node:fs/promises')>()
  const cutAt = <Args extends unknown[], T>(write: (...args: Args) => T) =>
    ((...args: Args) => {
      power.left -= 1
      if (power.left < 0) throw new Error('power cut')
      return write(...args)
    }) as typeof write
  const { mkdir, open, rename, rm, writeFile } = real
  return {
    ...real,
    mkdir: cutAt(mkdir),
    open: cutAt(open),
    rename: cutAt(rename),
    rm: cutAt(rm),
    writeFile: cutAt(writeFile),
  }
})

async function makeCopy(root: string, text: string, day: number) {
  mkdirSync(join(root, 'assets'), { recursive: true })
  writeFileSync(join(root, 'index.html'), text)
  writeFileSync(join(root, 'assets/app.js'), `script of ${text}`)
  const manifest = await workbenchManifest(root, { builtAt: `2026-01-0${day}T00:00:00.000Z` })
  writeFileSync(join(root, MANIFEST), JSON.stringify(manifest))
  return manifest
}

test('a client whose power was cut at any write of an update starts with a whole workbench', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'power-'))
  const [bundledRoot, published] = [join(folder, 'web'), join(folder, 'published')]
  await makeCopy(bundledRoot, 'old', 1)
  const manifest = await makeCopy(published, 'new', 2)
  const feed: typeof fetch = async (address) => {
    const wanted = manifest.files.find(({ sha256 }) => (address as string).endsWith(sha256))
    return new Response(readFileSync(join(published, wanted?.path ?? MANIFEST)))
  }
  let cuts = 0
  for (let isWhole = false; !isWhole; cuts += 1) {
    const cacheRoot = join(folder, `cache-${cuts}`)
    const start = () =>
      createWorkbenchSource({
        bundledRoot,
        cacheRoot,
        signer: null,
        minimumBridge: 0,
        remote: 'https://feed.example',
        fetch: feed,
      })
    power.left = cuts
    isWhole = await start()
      .refresh()
      .then(() => true)
      .catch(() => false)
    power.left = Infinity
    const next = start()
    const listed = JSON.parse(readFileSync(join(next.root, MANIFEST), 'utf8')) as typeof manifest
    for (const { path, sha256 } of listed.files) {
      expect(sha256Of(readFileSync(join(next.root, path))), `${path} after ${cuts}`).toBe(sha256)
    }
    await next.refresh()
    expect(start().version).toBe(manifest.version)
  }
  expect(cuts).toBeGreaterThan(10)
  rmSync(folder, { recursive: true })
})
