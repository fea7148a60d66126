// What a browser has to load before it can show a page: the entry and the page's own code, gzipped.
import { existsSync, readFileSync, readdirSync } from 'node:fs'
import { join, posix, relative, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { gzipSync } from 'node:zlib'
import { root } from './environment.mjs'

/** @typedef {{ file: string, css?: string[], imports?: string[] }} Chunk */
/** @typedef {{ page: string, limit: number, js: number, css: number, own: string[] }} FirstLoad */
/** @typedef {import('vite').Rollup.OutputBundle} Bundle */

const AUTH_LIMIT = 125_000
const DASHBOARD_LIMIT = 205_000
const ADVICE = `A page is too heavy. What it shows only after a click or an event comes later, by
defineAsyncComponent or import() of that one file; a type alone by "import type". More in
docs/roads.md, "First load"; npx vite build names the page's largest modules.`
const DASHBOARD_PAGES = [
  'home',
  'onboarding',
  'jobHall',
  'jobEntry',
  'taskList',
  'taskDetail',
  'progress',
  'profileCentre',
  'resumes',
  'attachments',
  'interviewReports',
  'accountSettings',
  'sandboxDemo',
]

/**
 * The source of a page as its feature's routes load it; none while it is not built.
 * @param {string} name
 */
function pageSource(name) {
  const features = readdirSync(join(root, 'web/features')).map((feature) => `features/${feature}`)
  for (const folder of ['app/routes', ...features]) {
    const file = join(root, 'web', folder, folder === 'app/routes' ? 'pages.ts' : 'routes.ts')
    const text = existsSync(file) ? readFileSync(file, 'utf8') : ''
    const path = new RegExp(`\\b${name}:[^,]*?import\\(\\s*'([^']+)'`).exec(text)?.[1]
    if (path) return path.startsWith('@/web/') ? path.slice(6) : posix.join(folder, path)
  }
  return undefined
}

/**
 * @param {Record<string, Chunk>} manifest
 * @param {string[]} sources
 */
function filesOf(manifest, sources) {
  const waiting = [...sources]
  const chunks = new Set()
  const files = new Set()
  for (const key of waiting) {
    const chunk = manifest[key]
    if (!chunk || chunks.has(key)) continue
    chunks.add(key)
    for (const file of [chunk.file, ...(chunk.css ?? [])]) files.add(file)
    waiting.push(...(chunk.imports ?? []))
  }
  return [...files]
}

/**
 * @param {string} dir
 * @returns {{ loads: FirstLoad[], missing: string[] }}
 */
function measureFirstLoads(dir) {
  /** @type {Record<string, Chunk>} */
  const manifest = JSON.parse(readFileSync(join(dir, '.vite/manifest.json'), 'utf8'))
  /** @type {(files: string[], kind: string) => number} */
  const weigh = (files, kind) =>
    files
      .filter((file) => file.endsWith(kind))
      .reduce((sum, file) => sum + gzipSync(readFileSync(join(dir, file))).length, 0)

  /** @type {string[]} */
  const missing = []
  /** @type {(page: string, limit: number, frame: string[]) => FirstLoad[]} */
  const measure = (page, limit, frame) => {
    const source = pageSource(page)
    if (!source || !manifest[source]) {
      missing.push(page)
      return []
    }
    const sources = ['index.html', ...frame, source]
    const lost = sources.find((one) => !manifest[one])
    if (lost) throw new Error(`The build has no file of its own for ${lost}: nobody can weigh it`)
    const files = filesOf(manifest, sources)
    const entry = filesOf(manifest, ['index.html'])
    const own = files.filter((file) => !entry.includes(file))
    return [{ page, limit, js: weigh(files, '.js'), css: weigh(files, '.css'), own }]
  }

  const frame = ['app/dashboard/Entry.vue', 'app/dashboard/SignedInLayout.vue']
  const loads = [
    ...measure('login', AUTH_LIMIT, []),
    ...DASHBOARD_PAGES.flatMap((page) => measure(page, DASHBOARD_LIMIT, frame)),
  ]
  return { loads, missing }
}

/**
 * The largest modules in files of the build, by their code before it is compressed.
 * @type {(files: string[], bundle: Bundle) => string[]}
 */
function largestModules(files, bundle) {
  return files
    .map((file) => bundle[file])
    .flatMap((written) => (written?.type === 'chunk' ? Object.entries(written.modules) : []))
    .toSorted(([, one], [, other]) => other.renderedLength - one.renderedLength)
    .slice(0, 25)
    .map(
      ([id, { renderedLength }]) => `${Math.round(renderedLength / 1000)} kB ${relative(root, id)}`,
    )
}

/**
 * Prints the sizes; false when one is over its limit.
 * @param {string} dir
 * @param {Bundle} [bundle] what the build has just written
 */
export function printFirstLoads(dir, bundle = {}) {
  const { loads, missing } = measureFirstLoads(dir)
  const kb = (/** @type {number} */ bytes) => `${(bytes / 1000).toFixed(1)} kB`
  console.log('\nFirst load (gzip):')
  for (const { page, limit, js, css, own } of loads) {
    const verdict = js > limit ? `  OVER the limit of ${kb(limit)}` : ''
    console.log(
      `  ${page.padEnd(18)} JS ${kb(js).padStart(9)}  CSS ${kb(css).padStart(8)}${verdict}`,
    )
    if (js > limit) for (const line of largestModules(own, bundle)) console.log(`    ${line}`)
  }
  if (missing.length > 0) console.log(`  not built yet: ${missing.join(', ')}`)
  const isLight = loads.every(({ js, limit }) => js <= limit)
  if (!isLight) console.error(`\n${ADVICE}`)
  return isLight
}

if (process.argv[1] && resolve(process.argv[1]) === fileURLToPath(import.meta.url)) {
  const dir = resolve(process.argv[2] ?? join(root, 'dist/web'))
  if (!existsSync(join(dir, '.vite/manifest.json'))) {
    console.error(`No build in ${dir}: run npx vite build first.`)
    process.exit(1)
  }
  process.exit(printFirstLoads(dir) ? 0 : 1)
}
