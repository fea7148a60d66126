import { readFile } from 'node:fs/promises'
import { dirname, extname, sep } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { SchemeHandler } from '@/platform/shell/port'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.woff2': 'font/woff2',
}

/** Serves the client's own pages: the files beside those that a window was told to show. */
export class OwnFiles {
  readonly #folders = new Set<string>()

  allow(page: string): void {
    this.#folders.add(dirname(page) + sep)
  }

  readonly handler: SchemeHandler = async ({ url }) => {
    const path = fileURLToPath(url.replace(/[?#].*/, ''))
    if (![...this.#folders].some((folder) => path.startsWith(folder))) return notFound()
    try {
      const type = TYPES[extname(path)] ?? 'application/octet-stream'
      return new Response(await readFile(path), { headers: { 'content-type': type } })
    } catch {
      return notFound()
    }
  }
}

function notFound(): Response {
  return new Response('Not found', { status: 404 })
}
