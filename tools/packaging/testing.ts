import { generateKeyPairSync } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { type SnapshotManifest, sha256 } from '@/src/releases'
import { writeFeed } from './feed'
import { signRelease } from './signing'
import { snapshotManifest } from './snapshot'

export function makeKey() {
  const { privateKey, publicKey } = generateKeyPairSync('ed25519')
  return {
    own: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
    public: publicKey.export({ type: 'spki', format: 'pem' }).toString(),
  }
}

export const day = (number: number) => `2027-01-0${number}T08:00:00.000Z`
export const FEED = 'http://127.0.0.1:1/feed'

interface Release {
  builtAt: string
  /** What the published manifest says in place of the true one. */
  forge?: (manifest: SnapshotManifest) => object
  key?: string
}

/** An installed client's folder, built on the first day, with an operator who publishes beside it. */
export function createOperator() {
  const root = mkdtempSync(join(tmpdir(), 'releases-'))
  const key = makeKey()
  const runtime = sha256('runtime')
  const installed = sha256('installed')
  const write = (path: string, content: string) => {
    mkdirSync(dirname(join(root, path)), { recursive: true })
    writeFileSync(join(root, path), content)
    return join(root, path)
  }
  const install = (builtAt: string) =>
    write('agent/hot-baseline.json', JSON.stringify({ version: installed, runtime, builtAt }))
  install(day(1))
  write('agent/worker.js', '')
  write('agent/node_modules/library/package.json', '{}')

  return {
    root,
    key,
    installed,
    install,
    /** Publishes a build of its own for each text. */
    release(text: string, { builtAt, forge = (same) => same, key: signs = key.own }: Release) {
      const contents = {
        'worker.js': `worker ${text}`,
        'material-reader.worker.js': 'reader',
        'package.json': '{}',
        'agent-plugins/one.js': 'plugin',
        'shell/main.js': `main ${text}`,
      }
      const sources = Object.entries(contents).map(([path, content]) => ({
        path,
        place: write(join('build', text, path), content),
      }))
      const facts = { channel: 'stable', runtime, revision: 'a'.repeat(40), builtAt }
      const manifest = snapshotManifest(sources, facts)
      const files = manifest.files.map((file, at) => ({
        sha256: file.sha256,
        place: sources[at]!.place,
      }))
      writeFeed(join(root, 'feed'), signRelease(forge(manifest), signs), files)
      return manifest
    },
    /** Answers as a plain web server with the feed in it. */
    fetch: (async (address: string) => {
      const path = join(root, new URL(address).pathname)
      return existsSync(path) ? new Response(readFileSync(path)) : new Response('', { status: 404 })
    }) as typeof fetch,
    remove: () => rmSync(root, { recursive: true }),
  }
}
export type Operator = ReturnType<typeof createOperator>
