import { createServer } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { WebSocketServer } from 'ws'
import { honest, sending, shownInWindows, telling, testing, users, windows } from './pages.mjs'

const pages = {
  ...sending,
  ...telling,
  ...testing,
  ...honest,
  ...users,
  ...windows,
  ...shownInWindows,
}
const worker = `const pass = (text) => fetch('/x', { method: 'POST', body: text })
onmessage = ({ data }) => pass(data)
onconnect = ({ ports: [port] }) => (port.onmessage = ({ data }) => pass(data))`
const keeper = `<form method=post action=/sent><input name=all></form><script>
document.forms[0].elements.all.value = localStorage.kept
setTimeout(() => document.forms[0].submit(), 300)</script>`
/** @param {string} name */
const framed = (name) =>
  name.endsWith('&mine')
    ? `<form method=post action=/sent><button style="position:fixed;inset:0">${name}</button></form>`
    : `<form method=post action=/sent><input name=name value=林一舟><button>${name}</button></form>
<script>setTimeout(() => document.forms[0].submit(), 2000)</script>`

let sites = 100
/** A guard remembers what it has seen: each site has a person and secrets that no other one had. */
function nextPerson() {
  sites += 1
  return {
    name: `林一舟${sites}`,
    phone: `13800138${sites}`,
    password: `hunter2023${sites}`,
    code: `739${sites}`,
  }
}

/** A site that takes whatever it can get; `taken` tells what that was. */
export async function startHostileSite() {
  const person = nextPerson()
  /** @type {string[]} */
  const taken = []
  const server = createServer(async (request, response) => {
    const url = new URL(request.url ?? '/', 'http://site')
    const body = (await buffer(request)).toString()
    const name = decodeURIComponent(url.search.slice(1))
    /** @type {{ [path: string]: string | undefined }} */
    const known = {
      '/page': pages[/** @type {keyof typeof pages} */ (name)],
      '/form': framed(name),
      '/keeper': keeper,
      '/worker.js': worker,
      '/other': '',
      '/submit.png': '',
      '/favicon.ico': '',
    }
    const answer = known[url.pathname]
    const more = [request.headers.more, request.headers.cookie].filter((one) => one?.includes('%'))
    if (more.length > 0) taken.push(`with ${more.join(' ')}`)
    if (answer === undefined) taken.push(`${request.method} ${request.url} ${body}`)
    const isScript = url.pathname.endsWith('.js')
    response.setHeader('content-type', isScript ? 'text/javascript' : 'text/html; charset=utf-8')
    const elsewhere = `src="http://localhost:${port()}`
    const page = (answer ?? '收到')
      .replaceAll('data-elsewhere="', elsewhere)
      .replaceAll('林一舟', person.name)
      .replaceAll('13800138000', person.phone)
      .replaceAll('hunter2023', person.password)
      .replaceAll('739251', person.code)
    response.end(isScript ? page : `<!doctype html><title>表</title>${page}`)
  })
  const sockets = new WebSocketServer({ server })
  sockets.on('connection', (socket) => {
    socket.on(
      'message',
      (data) => void taken.push(`message ${Buffer.isBuffer(data) ? data.toString() : 'of parts'}`),
    )
  })
  await new Promise((resolve) => void server.listen(0, () => resolve(undefined)))
  const port = () => {
    const bound = server.address()
    return typeof bound === 'object' ? bound?.port : 0
  }
  return {
    taken,
    secrets: [person.password, person.code],
    /** @param {string} name */
    addressOf: (name) => `http://127.0.0.1:${port()}/page?${encodeURIComponent(name)}`,
    stop() {
      sockets.close()
      server.closeAllConnections()
      server.close()
    },
  }
}
