import { readFile, stat } from 'node:fs/promises'
import { extname, join, resolve, sep } from 'node:path'
import type { SchemeHandler, SchemeRequest } from '@/platform/shell'
import { PRODUCTION_API, WORKBENCH_ORIGIN, isSecureOrLoopback } from './addresses'

const MIME: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
  '.pdf': 'application/pdf',
}

// The page's own user agent goes along: the server drops usage events of script runtimes.
const PASSED_ON = [
  'authorization',
  'content-type',
  'accept',
  'last-event-id',
  'user-agent',
  'idempotency-key',
]
const KEPT_BACK = [
  'connection',
  'transfer-encoding',
  'content-length',
  'content-encoding',
  'set-cookie',
]

export interface WorkbenchHandlerOptions {
  /** Added to every relayed request. */
  headers?: Record<string, string>
  /** The server answers this client version no longer. */
  onUpgradeRequired?: () => void
  /** The local path of a file that the copy lists but does not hold. */
  missing?: (relative: string) => Promise<string | null>
}

/** Answers the pages of "vandu://workbench": files of one copy, and the server's API below "/api/". */
export function createWorkbenchHandler(
  root: string,
  apiBase = PRODUCTION_API,
  requestFetch: typeof fetch = fetch,
  { headers = {}, onUpgradeRequired, missing }: WorkbenchHandlerOptions = {},
): SchemeHandler {
  if (!isSecureOrLoopback(apiBase)) throw new Error('后端必须使用 HTTPS')
  const relay = createRelay(apiBase, requestFetch, headers, onUpgradeRequired)
  const serveFile = createFileServer(root, apiBase, missing)

  return async (request) => {
    const url = new URL(request.url)
    if (url.hostname !== 'workbench' || url.username !== '' || url.password !== '') {
      return refusal(404, 'Not found')
    }
    return url.pathname.startsWith('/api/') ? relay(request, url) : serveFile(request.method, url)
  }
}

const refusal = (status: number, text: string) =>
  new Response(text, { status, headers: { 'content-type': 'text/plain; charset=utf-8' } })

function createRelay(
  apiBase: string,
  requestFetch: typeof fetch,
  added: Record<string, string>,
  onUpgradeRequired?: () => void,
) {
  const backend = new URL(apiBase)
  return async (request: SchemeRequest, { pathname, search }: URL): Promise<Response> => {
    if (request.initiator !== null && request.initiator !== WORKBENCH_ORIGIN) {
      return refusal(403, 'Forbidden')
    }
    const path = pathname.slice('/api'.length)
    if (path.startsWith('//')) return refusal(400, 'Bad API path')
    const target = new URL(path + search, backend)
    if (target.origin !== backend.origin) return refusal(400, 'Bad API destination')
    try {
      const answer = await requestFetch(target, {
        method: request.method,
        headers: relayedHeaders(request.headers, added),
        body: /^(GET|HEAD)$/.test(request.method) ? null : await request.body(),
        redirect: 'error',
        signal: request.signal,
      })
      if (answer.status === 426) onUpgradeRequired?.()
      return new Response(answer.body, {
        status: answer.status,
        headers: answerHeaders(answer.headers),
      })
    } catch {
      return Response.json(
        { code: 502, message: '线上服务暂时无法连接，请稍后重试' },
        { status: 502 },
      )
    }
  }
}

function relayedHeaders(from: Headers, added: Record<string, string>): Headers {
  const headers = new Headers()
  for (const name of PASSED_ON) {
    const value = from.get(name)
    if (value) headers.set(name, value)
  }
  for (const [name, value] of Object.entries(added)) headers.set(name, value)
  return headers
}

function answerHeaders(from: Headers): Headers {
  const headers = new Headers(from)
  for (const name of KEPT_BACK) headers.delete(name)
  headers.set('cache-control', 'no-store')
  return headers
}

function createFileServer(
  folder: string,
  apiBase: string,
  missing?: WorkbenchHandlerOptions['missing'],
) {
  const root = resolve(folder)
  const entryPage = join(root, 'index.html')

  const find = async (path: string): Promise<{ file: string; name: string } | null> => {
    const inside = resolve(root, `.${path}`)
    const file = inside.startsWith(root + sep) ? inside : entryPage
    if (await isFile(file)) return { file, name: file }
    const isPageRoute = !path.slice(path.lastIndexOf('/')).includes('.')
    if (isPageRoute) return { file: entryPage, name: entryPage }
    const fetched = await missing?.(path.slice(1)).catch(() => null)
    return fetched ? { file: fetched, name: path } : null
  }

  return async (method: string, url: URL): Promise<Response> => {
    if (method !== 'GET' && method !== 'HEAD') return refusal(405, 'Method not allowed')
    const path = decoded(url.pathname)
    if (path === null) return refusal(400, 'Bad path')
    if (path.split('/').some((segment) => segment.startsWith('.'))) return refusal(404, 'Not found')
    const found = await find(path)
    if (!found) return refusal(404, 'Not found')
    const file = await readFile(found.file)
    const bytes = found.file === entryPage ? withSocketBase(file, apiBase) : file
    const type = MIME[extname(found.name)] ?? 'application/octet-stream'
    return new Response(method === 'HEAD' ? null : bytes, { headers: { 'content-type': type } })
  }
}

/** Requests are relayed; the page's sockets have to find the server by themselves. */
function withSocketBase(page: Buffer, apiBase: string): string {
  const meta = `<meta name="socket-base" content="${new URL(apiBase).origin}" />`
  return page.toString('utf8').replace('<head>', `<head>${meta}`)
}

function decoded(path: string): string | null {
  try {
    return decodeURIComponent(path)
  } catch {
    return null
  }
}

const isFile = (path: string) =>
  stat(path).then(
    (found) => found.isFile(),
    () => false,
  )
