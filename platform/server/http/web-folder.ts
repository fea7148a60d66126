import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import { type Context, Hono } from 'hono'

const isFileName = (path: string) => /\.[^/.]+$/.test(path)

/** The public pages, rendered as whole documents, by their addresses. */
function renderedPages(folder: string): Map<string, string> {
  if (!existsSync(folder)) return new Map()
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  return new Map(
    files
      .filter((file) => file.endsWith('.html'))
      .map((file) => [`/${file.slice(0, -5).replace(/^index$/, '')}`, join(folder, file)]),
  )
}

/** Whether an address leads to a page, by the patterns that the build has noted. */
function knownAddresses(site: string): (path: string) => boolean {
  const noted = join(site, 'paths.json')
  if (!existsSync(noted)) return () => true
  const patterns = (JSON.parse(readFileSync(noted, 'utf8')) as string[]).map(
    (path) => new RegExp(`^${path.replaceAll(/:\w+/g, '[^/]+')}/?$`, 'i'),
  )
  return (path) => patterns.some((pattern) => pattern.test(path))
}

/**
 * The built workbench: its files as they are, its entry page for every page address. What stands beside
 * it in `site` comes first.
 */
export function webFolder(folder: string, site = join(folder, '../site')) {
  const entryPage = join(folder, 'index.html')
  if (!existsSync(entryPage)) {
    return new Hono().get('*', (c) => c.text('工作台尚未构建，请先运行 npm start', 404))
  }
  const files = serveStatic({
    root: folder,
    onFound(path, c) {
      // Built files carry a hash in their name, so their content never changes.
      const lasting = path.includes('/assets/')
      c.header('Cache-Control', lasting ? 'public, max-age=31536000, immutable' : 'no-cache')
    },
  })
  const pages = renderedPages(site)
  const isKnown = knownAddresses(site)
  const notFound = pages.get('/404') ?? entryPage
  pages.delete('/404')
  const texts = serveStatic({
    root: site,
    onFound: (path, c) => {
      if (path.endsWith('.md')) c.header('Content-Type', 'text/markdown; charset=utf-8')
    },
  })
  const show = async (c: Context, page: string, status: 200 | 404 = 200) =>
    c.html(await readFile(page, 'utf8'), status, { 'Cache-Control': 'no-cache' })

  return new Hono()
    .get('*', (c, next) => {
      const page = pages.get(c.req.path.replace(/(.)\/$/, '$1'))
      if (page) return show(c, page)
      return /\.(txt|md|xml)$/.test(c.req.path) ? texts(c, next) : next()
    })
    .get('*', files, (c) => {
      if (isFileName(c.req.path)) return c.text('404', 404)
      return isKnown(c.req.path) ? show(c, entryPage) : show(c, notFound, 404)
    })
}
