import {
  appendFileSync,
  cpSync,
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SnapshotEvent, SnapshotSource } from '@/src/boot-record'
import { type SnapshotFile, type SnapshotManifest, sha256 } from '@/src/releases'
import { createOperator, day, FEED, makeKey, type Operator } from '@/tools/packaging/testing'
import { createAgentSource } from './source'

/** How many more changes reach the disk. A killed process makes none, not even to clean up. */
const power = vi.hoisted(() => ({ left: Infinity }))

type Module = Record<string, unknown>
const cutOff = vi.hoisted(() => (module: Module, names: string[]) => {
  const guarded = names.map((name) => {
    const change = module[name] as (...given: unknown[]) => unknown
    return [
      name,
      (...given: unknown[]) => {
        if (power.left <= 0) throw new Error('killed')
        power.left -= 1
        return change(...given)
      },
    ]
  })
  return { ...module, ...Object.fromEntries(guarded) }
})
vi.mock('node:fs', async (original) =>
  cutOff(await original<Module>(), [
    'mkdirSync',
    'mkdtempSync',
    'renameSync',
    'rmSync',
    'symlinkSync',
    'unlinkSync',
    'writeFileSync',
  ]),
)
vi.mock('node:fs/promises', async (original) =>
  cutOff(await original<Module>(), ['mkdir', 'open', 'rename', 'rm', 'writeFile']),
)

let operator: Operator
let events: SnapshotEvent[]
beforeEach(() => {
  operator = createOperator()
  events = []
})
afterEach(() => {
  power.left = Infinity
  operator.remove()
})

/** A start of the client, as far as its snapshots are concerned. */
const open = () =>
  createAgentSource({
    builtAgent: join(operator.root, 'agent'),
    cacheRoot: join(operator.root, 'cache'),
    remote: FEED,
    channel: 'stable',
    key: operator.key.public,
    fetch: operator.fetch,
    track: (event) => events.push(event),
  })

function becomeReady(source: SnapshotSource): void {
  source.beginBoot()
  source.confirmBoot()
}

/** Publishes a release, and has its agent work on this computer. */
async function useRelease(text: string, builtAt: string): Promise<string> {
  const { version } = operator.release(text, { builtAt })
  expect(await open().refresh()).toEqual({ status: 'ready', version })
  becomeReady(open())
  return version
}

test('a release is downloaded, used from the next start on, and borrows the installed libraries', async () => {
  const { version } = operator.release('one', { builtAt: day(2) })
  const source = open()
  expect(await source.refresh()).toEqual({ status: 'ready', version })
  expect(source.version).toBe(operator.installed)

  const next = open()
  const folder = next.beginBoot()
  expect([next.version, next.shellRoot]).toEqual([version, join(folder, 'shell')])
  expect(existsSync(join(folder, 'node_modules/library'))).toBe(true)
  next.confirmBoot()
  expect(events.map(({ action }) => action)).toEqual(['agent_downloaded', 'agent_activated'])
  expect(await next.refresh()).toEqual({ status: 'current', version })
})

const listing = (change: (files: SnapshotFile[]) => unknown[]) => (manifest: SnapshotManifest) => {
  const files = change(manifest.files)
  return { ...manifest, files, version: sha256(JSON.stringify(files)) }
}
const renamed = (path: string) =>
  listing(([first, ...others]) => [...others, first!, { ...first!, path }])

test.each<[string, (manifest: SnapshotManifest) => object, string?]>([
  ['that somebody else has signed', (same) => same, makeKey().own],
  ['of another channel', (manifest) => ({ ...manifest, channel: 'test' })],
  ['of another version than its files', (manifest) => ({ ...manifest, version: sha256('other') })],
  [
    'that lists other files than its version',
    ({ files, ...rest }) => ({ ...rest, files: files.toReversed() }),
  ],
  ['with a path that leaves the folder', renamed('../worker.js')],
  ['with a path that leaves a folder in it', renamed('shell/../../worker.js')],
  ['with a path of two folders', renamed('shell/pages/page.js')],
  ['with a path in capital letters', renamed('shell/Page.js')],
  ['with two files at one place', listing((files) => [...files, files[0]!])],
  ['without the main process', listing((files) => files.slice(0, -1))],
  ['with an empty file', listing(([first, ...others]) => [{ ...first!, size: 0 }, ...others])],
])('a manifest %s is refused, published or stored', async (_, forge, key) => {
  const confirmed = await useRelease('one', day(2))
  operator.release('two', { builtAt: day(3), forge, ...(key && { key }) })
  await expect(open().refresh()).rejects.toThrow(/^Agent update (signature|manifest) invalid$/)

  const { version } = operator.release('two', { builtAt: day(3) })
  const source = open()
  await source.refresh()
  operator.release('two', { builtAt: day(3), forge, ...(key && { key }) })
  cpSync(
    join(operator.root, 'feed/manifest.json'),
    join(source.cacheRoot, version, 'manifest.json'),
  )
  expect(open().version).toBe(confirmed)
})

const worker = (folder: string) => join(folder, 'worker.js')

test.each<[string, (folder: string, older: string) => void]>([
  ['a changed file', (folder) => writeFileSync(worker(folder), 'worker owt')],
  ['a longer file', (folder) => appendFileSync(worker(folder), ' ')],
  ['a missing file', (folder) => rmSync(worker(folder))],
  ['a file too many', (folder) => writeFileSync(join(folder, 'more.js'), '')],
  [
    'a file too many beside the main process',
    (folder) => writeFileSync(join(folder, 'shell/more.js'), ''),
  ],
  ['a file of another release', (folder, older) => cpSync(worker(older), worker(folder))],
  [
    'a link in place of a file',
    (folder) => {
      renameSync(worker(folder), join(folder, '../moved.js'))
      symlinkSync('../moved.js', worker(folder))
    },
  ],
  [
    'a link in place of a folder',
    (folder) => {
      renameSync(join(folder, 'shell'), join(folder, '../moved'))
      symlinkSync('../moved', join(folder, 'shell'))
    },
  ],
  [
    'a link in place of it all',
    (folder) => {
      renameSync(folder, join(folder, '../moved'))
      symlinkSync('moved', folder)
    },
  ],
])(
  'a stored release with %s is not used, and comes whole with the next look',
  async (_, tamper) => {
    const confirmed = await useRelease('one', day(2))
    const { version } = operator.release('two', { builtAt: day(3) })
    await open().refresh()
    const found = open()
    expect(found.version).toBe(version)

    tamper(join(found.cacheRoot, version), join(found.cacheRoot, confirmed))
    expect(() => found.beginBoot()).toThrow(/^(Agent|Unexpected)/)
    const source = open()
    expect(source.version).toBe(confirmed)
    expect(await source.refresh()).toEqual({ status: 'ready', version })
    expect(open().version).toBe(version)
  },
)

test('other bytes in the feed leave nothing behind', async () => {
  const { version, files } = operator.release('one', { builtAt: day(2) })
  const published = join(operator.root, 'feed/files', files[0]!.sha256)
  const right = readFileSync(published)
  const source = open()
  for (const [bytes, failure] of [
    ['worker eno', 'Agent download checksum invalid'],
    ['worker one, and more', 'Agent download too large'],
  ] as const) {
    writeFileSync(published, bytes)
    await expect(source.refresh()).rejects.toThrow(failure)
    expect(readdirSync(source.cacheRoot)).toEqual([])
  }
  writeFileSync(published, right)
  expect(await source.refresh()).toEqual({ status: 'ready', version })
})

test('an older release never takes the place of a newer one', async () => {
  const newest = await useRelease('three', day(4))
  operator.release('two', { builtAt: day(3) })
  expect(await open().refresh()).toEqual({ status: 'current', version: newest })
  operator.install(day(5))
  expect(open().version).toBe(operator.installed)
  // The same build is signed again for those who have the newer installer.
  operator.release('three', { builtAt: day(6) })
  expect(await open().refresh()).toEqual({ status: 'ready', version: newest })
  expect(open().version).toBe(newest)
})

test('a release that fails is given up for the one that worked, and never comes back', async () => {
  const confirmed = await useRelease('one', day(2))
  const { version } = operator.release('two', { builtAt: day(3) })
  await open().refresh()
  const source = open()
  source.beginBoot()
  expect([source.rollback(), source.version]).toEqual([true, confirmed])
  expect(events.at(-1)).toEqual({ action: 'agent_rollback', version, activeVersion: confirmed })
  expect(await source.refresh()).toEqual({ status: 'current', version: confirmed })
  expect(open().version).toBe(confirmed)
  expect([source.rollback(), source.version, source.rollback()]).toEqual([
    true,
    operator.installed,
    false,
  ])
})

test('old releases go, and the installed libraries stay', async () => {
  const versions: string[] = []
  for (const number of [2, 3, 4, 5, 6]) versions.push(await useRelease(`${number}`, day(number)))
  const { cacheRoot } = open()
  const kept = readdirSync(cacheRoot).filter((name) => versions.includes(name))
  expect(kept.toSorted()).toEqual(versions.slice(-3).toSorted())
  expect(existsSync(join(operator.root, 'agent/node_modules/library/package.json'))).toBe(true)
})

test('a client killed at any step of an update starts, and gets the update later', async () => {
  const confirmed = await useRelease('one', day(2))
  const before = join(operator.root, 'before')
  const cache = join(operator.root, 'cache')
  cpSync(cache, before, { recursive: true, verbatimSymlinks: true })
  const { version } = operator.release('two', { builtAt: day(3) })
  const names = { [confirmed]: 'one', [version]: 'two' }
  const seen = new Set<string>()
  for (let steps = 0, isWhole = false; !isWhole; steps += 1) {
    rmSync(cache, { recursive: true })
    cpSync(before, cache, { recursive: true, verbatimSymlinks: true })
    power.left = steps
    isWhole = await open()
      .refresh()
      .then(() => becomeReady(open()))
      .then(
        () => true,
        () => false,
      )
    power.left = Infinity
    const next = open()
    becomeReady(next)
    await next.refresh()
    seen.add([next, open()].map((source) => names[source.version]).join(', then '))
  }
  // The last one had been killed while the new release started, which counts against it.
  expect([...seen]).toEqual(['one, then two', 'two, then two', 'one, then one'])
})
