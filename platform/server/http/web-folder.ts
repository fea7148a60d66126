import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'

const isFileName = (path: string) => /\.[^/.]+$/.test(path)

/** The built workbench: its files as they are, its entry page for every page address. */
export function webFolder(folder: string) {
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
  return new Hono().get('*', files, async (c) => {
    if (isFileName(c.req.path)) return c.text('404', 404)
    return c.html(await readFile(entryPage, 'utf8'), 200, { 'Cache-Control': 'no-cache' })
  })
}
