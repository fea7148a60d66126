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
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { signInPlace } from '@/tools/packaging/signing'
import { makeKey } from '@/tools/packaging/testing'
import {
  BRIDGE,
  MANIFEST,
  WorkbenchManifest,
  safePath,
  sha256Of,
  workbenchManifest,
} from './manifest'
import { readPublished } from './release'
import { createWorkbenchSource } from './source'

type Files = Record<string, string>

let folder = ''
let cacheRoot = ''
let bundledRoot = ''
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'copies-'))
  cacheRoot = join(folder, 'cache')
  bundledRoot = join(folder, 'web')
})
afterEach(() => rmSync(folder, { recursive: true }))

const day = (number: number) => `2026-01-0${number}T00:00:00.000Z`

async function writeCopy(root: string, files: Files, builtAt: string) {
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(dirname(join(root, path)), { recursive: true })
    writeFileSync(join(root, path), text)
  }
  const manifest = await workbenchManifest(root, { builtAt })
  writeFileSync(join(root, MANIFEST), JSON.stringify(manifest))
  return manifest
}

const operator = makeKey()
const signer = { channel: 'stable', key: operator.public }
const sign = (manifest: object, { channel = 'stable', key = operator.own } = {}) =>
  signInPlace({ kind: 'workbench', channel, ...manifest }, key)

/** A published copy, as the feed answers it. */
async function publish(
  files: Files,
  builtAt: string,
  change: Partial<WorkbenchManifest> = {},
  wrap: (manifest: WorkbenchManifest) => object = sign,
) {
  const place = mkdtempSync(join(folder, 'published-'))
  const manifest = { ...(await writeCopy(place, files, builtAt)), ...change }
  const envelope = wrap(manifest)
  const blobs = new Map(Object.values(files).map((text) => [sha256Of(text), text]))
  const asked: string[] = []
  const feed: typeof fetch = async (address) => {
    const path = (address as string).replace('https://feed.example/', '')
    asked.push(path)
    if (path.startsWith('manifest.json?t=')) return Response.json(envelope)
    const text = blobs.get(path.replace('files/', ''))
    return new Response(text ?? null, { status: text === undefined ? 404 : 200 })
  }
  return { manifest, envelope, feed, blobs, asked }
}

const source = (feed: typeof fetch = async () => Response.error()) =>
  createWorkbenchSource({
    bundledRoot,
    cacheRoot,
    signer,
    remote: 'https://feed.example',
    minimumBridge: 3,
    fetch: feed,
  })

test('a newer copy is put together from what is here and the feed, and waits for the next launch', async () => {
  await writeCopy(bundledRoot, { 'index.html': 'old', 'same.js': 'same' }, day(1))
  const { manifest, feed, asked } = await publish(
    { 'index.html': 'new', 'same.js': 'same' },
    day(2),
  )
  mkdirSync(join(cacheRoot, 'abandoned.partial'), { recursive: true })
  const running = source(feed)

  expect(await running.refresh()).toEqual({ status: 'downloaded', version: manifest.version })
  expect(asked.filter((path) => path.startsWith('files/'))).toEqual([`files/${sha256Of('new')}`])
  expect(running.root).toBe(bundledRoot)
  expect(await running.refresh()).toEqual({ status: 'current', version: manifest.version })
  expect(readdirSync(cacheRoot)).toEqual([manifest.version])
  expect(readFileSync(join(source().root, 'index.html'), 'utf8')).toBe('new')
})

test('bytes that do not match leave nothing behind, neither for a launch nor on the disk', async () => {
  await writeCopy(bundledRoot, { 'index.html': 'old' }, day(1))
  const { feed, blobs } = await publish({ 'a.js': 'whole', 'index.html': 'new' }, day(2))
  blobs.set(sha256Of('new'), 'changed on its way')
  await expect(source(feed).refresh()).rejects.toThrow('工作台文件 index.html 校验不符')
  expect(readdirSync(cacheRoot)).toEqual([])
  blobs.delete(sha256Of('new'))
  await expect(source(feed).refresh()).rejects.toThrow('工作台文件 index.html HTTP 404')
  expect(source().root).toBe(bundledRoot)
})

test('the copy in use keeps its files when it is published again after a newer one', async () => {
  await writeCopy(bundledRoot, { 'index.html': 'installer' }, day(1))
  const first = await publish({ 'index.html': 'A' }, day(2))
  await source(first.feed).refresh()
  const running = source((...asked) => now(...asked))
  const second = await publish({ 'index.html': 'B' }, day(3))
  let now = second.feed
  await running.refresh()
  const again = await publish({ 'index.html': 'A' }, day(4))
  now = again.feed
  const page = () => statSync(join(running.root, 'index.html')).ino
  const open = page()

  expect(await running.refresh()).toEqual({ status: 'current', version: running.version })
  expect(page()).toBe(open)
  expect(source().version).toBe(running.version)
})

const FAR = '9999-01-01T00:00:00.000Z'

test.each<[string, (manifest: WorkbenchManifest) => object]>([
  ['nobody signed', (manifest) => manifest],
  ['somebody else signed', (manifest) => sign(manifest, { key: makeKey().own })],
  ['is for testers', (manifest) => sign(manifest, { channel: 'test' })],
  ['was signed as something else', (manifest) => sign({ ...manifest, kind: 'installer' })],
  ['was dated anew', (manifest) => ({ ...sign({ ...manifest, builtAt: day(2) }), builtAt: FAR })],
])('a copy that %s is not taken, nor shown, and keeps no true one out', async (_name, wrap) => {
  await writeCopy(bundledRoot, { 'index.html': 'installer' }, day(1))
  const files = { 'index.html': 'stranger' }
  const { manifest, envelope, feed } = await publish(files, FAR, {}, wrap)
  await expect(source(feed).refresh()).rejects.toThrow('工作台清单的签名无效')

  const planted = join(cacheRoot, manifest.version)
  await writeCopy(planted, files, FAR)
  writeFileSync(join(planted, MANIFEST), JSON.stringify(envelope))
  const genuine = await publish({ 'index.html': 'new' }, day(2))
  const running = source(genuine.feed)
  expect(running.root).toBe(bundledRoot)
  await running.refresh()
  expect(source().version).toBe(genuine.manifest.version)
})

test('what is signed can be read without a key, too', async () => {
  const { manifest, envelope } = await publish({ 'index.html': 'new' }, day(2))
  expect(readPublished(envelope, null)).toEqual(manifest)
})

test.each<[string, (root: string) => void]>([
  ['a changed file', (root) => writeFileSync(join(root, 'app.js'), 'changed')],
  ['a file too many', (root) => writeFileSync(join(root, 'more.js'), 'more')],
  ['a file too few', (root) => rmSync(join(root, 'app.js'))],
])('a copy with %s is not shown, and downloaded anew', async (_name, change) => {
  await writeCopy(bundledRoot, { 'index.html': 'installer' }, day(1))
  const { manifest, feed } = await publish({ 'index.html': 'new', 'app.js': 'true' }, day(2))
  await source(feed).refresh()
  change(source().root)
  const running = source(feed)
  expect(running.root).toBe(bundledRoot)
  expect(await running.refresh()).toEqual({ status: 'downloaded', version: manifest.version })
  expect(readFileSync(join(source().root, 'app.js'), 'utf8')).toBe('true')
})

test('a copy for a newer client waits for the installer', async () => {
  await writeCopy(bundledRoot, { 'index.html': 'old' }, day(1))
  const { manifest, feed } = await publish({ 'index.html': 'new' }, day(2), { bridge: BRIDGE + 1 })
  expect(await source(feed).refresh()).toEqual({
    status: 'needs-app-update',
    version: manifest.version,
  })
})

test('a listed file that is not here is fetched once', async () => {
  const files = { 'index.html': 'page', 'resume-fonts/a.ttf': 'font' }
  await writeCopy(bundledRoot, files, day(1))
  rmSync(join(bundledRoot, 'resume-fonts'), { recursive: true })
  const { feed, asked } = await publish(files, day(1))
  const running = source(feed)
  const path = await running.missing('resume-fonts/a.ttf')
  expect(readFileSync(path!, 'utf8')).toBe('font')
  expect(await running.missing('resume-fonts/a.ttf')).toBe(path)
  expect(await running.missing('other.ttf')).toBeNull()
  expect(asked).toHaveLength(1)
})

test('a newer copy leaves the fonts of résumés to their first use, and takes those that are here', async () => {
  const fonts = { 'resume-fonts/here.ttf': 'here', 'resume-fonts/new.ttf': 'new' }
  await writeCopy(bundledRoot, { 'resume-fonts/here.ttf': 'here' }, day(1))
  const { feed, asked } = await publish({ 'index.html': 'page', ...fonts }, day(2))
  await source(feed).refresh()
  const next = source(feed)
  expect(asked).not.toContain(`files/${sha256Of('new')}`)

  const path = await next.missing('resume-fonts/here.ttf')
  expect(path).toBe(join(bundledRoot, 'resume-fonts/here.ttf'))
  const paths = await Promise.all([1, 2].map(() => next.missing('resume-fonts/new.ttf')))
  expect(paths.map((font) => readFileSync(font!, 'utf8'))).toEqual(['new', 'new'])
  expect(asked.filter((address) => address === `files/${sha256Of('new')}`)).toHaveLength(1)
})

test('without a copy that suits the client there is no workbench', async () => {
  mkdirSync(bundledRoot)
  expect(() => source()).toThrow('客户端界面资源不兼容，请重新安装最新客户端')
})

test('the feed must not be readable on its way', async () => {
  await writeCopy(bundledRoot, { 'index.html': 'old' }, day(1))
  expect(() =>
    createWorkbenchSource({
      bundledRoot,
      cacheRoot,
      signer,
      minimumBridge: 3,
      remote: 'http://feed.example',
    }),
  ).toThrow('界面更新地址必须使用 HTTPS')
})

describe('a manifest', () => {
  test.each([
    '../x',
    'a/../../x',
    '/x',
    'a//b',
    'a/',
    'C:x',
    'C:\\x',
    '..\\x',
    '\\\\host\\x',
    'a.js:b',
    '',
  ])('with the path "%s" is refused', (path) => expect(safePath(path)).toBe(false))

  test('names the same files by the same version', async () => {
    const files = { 'b.js': '1', '_a.js': '2', 'sub/manifest.json': '3' }
    const [one, other] = [join(folder, 'one'), join(folder, 'other')]
    const first = await writeCopy(one, files, day(1))
    const second = await writeCopy(other, files, day(2))
    expect(first.files.map(({ path }) => path)).toEqual(['_a.js', 'b.js', 'sub/manifest.json'])
    expect(second.version).toBe(first.version)
    expect(WorkbenchManifest.parse(second)).toEqual(second)
  })
})
