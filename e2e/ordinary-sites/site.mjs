import { createServer } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { WebSocketServer } from 'ws'

/** @typedef {{ page: string, answers?: { [path: string]: unknown }, read?: (body: Buffer) => string }} Site */

/** Serves one page, and takes all that it sends: `taken` has a line for each. */
export async function startOrdinarySite(/** @type {Site} */ { page, answers = {}, read = String }) {
  /** @type {string[]} */
  const taken = []
  const server = createServer(async (request, response) => {
    const { method, url = '/' } = request
    const body = read(await buffer(request))
    const isPage = url === '/page'
    if (!isPage && url !== '/favicon.ico') taken.push(`${method} ${url} ${body}`)
    const answer = answers[url]
    const isText = isPage || typeof answer === 'string' || request.headers.accept?.includes('html')
    response.setHeader('content-type', isText ? 'text/html; charset=utf-8' : 'application/json')
    const text = isPage ? page : typeof answer === 'string' ? answer : '已收到'
    response.end(
      isText
        ? `<!doctype html><meta charset=utf-8><title>招聘</title>${text}`
        : JSON.stringify(answer ?? { code: 0, success: true, data: { id: 7 } }),
    )
  })
  const sockets = new WebSocketServer({ server })
  sockets.on('connection', (socket) => {
    socket.on('message', (/** @type {Buffer} */ data) => void taken.push(`message ${read(data)}`))
  })
  await new Promise((resolve) => void server.listen(0, '127.0.0.1', () => resolve(undefined)))
  const bound = server.address()
  return {
    taken,
    address: `http://127.0.0.1:${typeof bound === 'object' ? bound?.port : 0}/page`,
    stop() {
      sockets.close()
      server.closeAllConnections()
      server.close()
    },
  }
}
