import { createHash } from 'node:crypto'
// Writes the public pages as whole documents: for search engines, previews of links and readers
// without scripts. They stand apart from dist/web, of which the desktop client has a copy.
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { Window } from 'happy-dom'
import { build } from 'vite'
import { root } from './environment.mjs'

const BORROWED = [
  'document',
  'location',
  'localStorage',
  'sessionStorage',
  'navigator',
  'Element',
  'MutationObserver',
  'history',
]

const site = join(root, 'dist/site')
/** @param {string} file */
const built = (file) => readFileSync(join(root, 'dist/web', file), 'utf8')
const entry = built('index.html')
/** Of the site's own components, which otherwise come with the application. */
const styles = Object.values(JSON.parse(built('.vite/manifest.json')))
  .filter(({ name }) => name === 'site')
  .flatMap(({ css }) => css.map(built))
  .join('')

/** @param {string} file @param {string} text */
function write(file, text) {
  const path = join(site, file)
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, text)
}

/** In place of the application, which it starts later. */
const [{ output }] = /** @type {[import('vite').Rollup.RollupOutput]} */ (
  await build({
    configFile: false,
    logLevel: 'warn',
    root: join(root, 'web'),
    publicDir: false,
    resolve: { alias: { '@': root.replace(/\/$/, '') } },
    build: {
      write: false,
      target: 'es2022',
      lib: { entry: 'app/early-start.ts', name: 'earlyStart', formats: ['iife'] },
    },
  })
)
const earlyStart = output[0].code.trim()
const digest = createHash('sha256').update(earlyStart).digest('base64')

/** @param {import('happy-dom').Document} page */
function startLater(page) {
  const application = /** @type {import('happy-dom').HTMLScriptElement} */ (
    page.querySelector('script[type=module][src]')
  )
  const script = page.createElement('script')
  script.dataset['application'] = application.getAttribute('src') ?? ''
  script.textContent = earlyStart
  application.replaceWith(script)
  const policy = page.querySelector('meta[http-equiv=Content-Security-Policy]')
  const rules = policy?.getAttribute('content') ?? ''
  policy?.setAttribute('content', rules.replace("'self'", `'self' 'sha256-${digest}'`))
}

const window = new Window({ url: 'http://site.example/' })
Object.defineProperty(globalThis, 'window', { value: window })
for (const name of BORROWED) {
  Object.defineProperty(globalThis, name, { value: Reflect.get(window, name), configurable: true })
}

const { knownPaths, publicPaths, renderInto, textFiles } = await import(
  new URL('../dist/site-renderer/public-renderer.js', import.meta.url).href
)
rmSync(site, { recursive: true, force: true })
for (const path of publicPaths) {
  const page = new window.DOMParser().parseFromString(entry, 'text/html')
  page.querySelector('noscript')?.remove()
  await renderInto(page, path)
  page.head.append(Object.assign(page.createElement('style'), { textContent: styles }))
  startLater(page)
  write(
    path === '/' ? 'index.html' : `${path}.html`,
    `<!doctype html>${page.documentElement.outerHTML}`,
  )
}
write('paths.json', JSON.stringify(knownPaths()))
write('404.html', entry.replace(/这个页面需要[^<]*/, '当前页面似乎不存在。'))
for (const [file, text] of Object.entries(textFiles())) write(file, text)
await window.happyDOM.close()
process.exit(0)
