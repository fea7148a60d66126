import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, readdirSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { root } from './environment.mjs'
import { run } from './run.mjs'

const SOURCES = [
  'web',
  'src',
  'platform',
  'tools',
  'package-lock.json',
  'vite.config.ts',
  'vite.programs.config.ts',
  'vite.pages.config.ts',
  'vite.site.config.ts',
]
const BUILT_FROM = join(root, 'dist', '.built-from')

/** Builds pages and programs, unless what stands in dist/ came from these very sources. */
export async function build() {
  const sources = fingerprint()
  if (existsSync(BUILT_FROM) && readFileSync(BUILT_FROM, 'utf8') === sources) return []
  const [pages, programs, renderer] = await Promise.all([
    run({ name: 'build pages', program: 'vite', args: ['build'] }),
    run({
      name: 'build programs',
      program: 'vite',
      args: ['build', '--config', 'vite.programs.config.ts'],
    }),
    run({
      name: 'build the renderer of public pages',
      program: 'vite',
      args: ['build', '--config', 'vite.site.config.ts'],
    }),
  ])
  // They stand among the programs, whose build clears the folder first.
  const [clientPages, site] = await Promise.all([
    run({
      name: "build the client's pages",
      program: 'vite',
      args: ['build', '--config', 'vite.pages.config.ts'],
    }),
    run({ name: 'render public pages', program: 'render-site', args: [] }),
  ])
  const outcomes = [pages, programs, renderer, clientPages, site]
  if (outcomes.every(({ ok }) => ok)) {
    mkdirSync(join(root, 'dist'), { recursive: true })
    writeFileSync(BUILT_FROM, sources)
  }
  return outcomes
}

function fingerprint() {
  const hash = createHash('sha256')
  for (const source of SOURCES) addTo(hash, join(root, source))
  for (const [name, value] of Object.entries(process.env)) {
    if (name.startsWith('VITE_')) hash.update(`${name}=${value}\n`)
  }
  return hash.digest('hex')
}

/** @type {(hash: import('node:crypto').Hash, path: string) => void} */
function addTo(hash, path) {
  const found = statSync(path)
  if (found.isDirectory()) {
    for (const name of readdirSync(path).toSorted()) addTo(hash, join(path, name))
  } else if (!/\.test\.tsx?$/.test(path)) {
    hash.update(`${path} ${found.size} ${found.mtimeMs}\n`)
  }
}
