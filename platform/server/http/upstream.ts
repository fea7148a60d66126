import { request as httpRequest, type IncomingMessage, type Server } from 'node:http'
import { request as httpsRequest } from 'node:https'
import type { Duplex } from 'node:stream'
import type { Context } from 'hono'
import { askedAddress } from './asked-address'
import { isOwnRequest } from './own-names'

// They belong to one connection, or no longer fit once the body is unpacked.
const OWN_TO_CONNECTION = ['connection', 'keep-alive', 'transfer-encoding', 'upgrade', 'host']
const OWN_TO_PACKING = ['content-encoding', 'content-length']

function without(headers: Headers, names: string[]) {
  const rest = new Headers(headers)
  for (const name of names) rest.delete(name)
  return rest
}

/** Below `/api` here, below `base` there. */
const targetOf = (base: string, { pathname, search }: URL) =>
  base.replace(/\/+$/, '') + pathname.replace(/^\/api/, '') + search

/** Hands a call below `/api` to a real server and its answer back, streams included. */
export function relayTo(base: string) {
  return async (c: Context) => {
    const target = targetOf(base, new URL(c.req.url))
    const hasBody = !['GET', 'HEAD'].includes(c.req.method)
    const response = await fetch(target, {
      method: c.req.method,
      headers: without(c.req.raw.headers, OWN_TO_CONNECTION),
      body: hasBody ? await c.req.arrayBuffer() : undefined,
      redirect: 'manual',
      signal: c.req.raw.signal,
    }).catch(() => null)
    if (!response) {
      return c.json({ code: 502, message: '无法连接上游服务器', success: false }, 502)
    }
    const headers = without(response.headers, [...OWN_TO_CONNECTION, ...OWN_TO_PACKING])
    return new Response(response.body, { status: response.status, headers })
  }
}

const headLines = ({ rawHeaders }: IncomingMessage) =>
  rawHeaders.flatMap((name, at) => (at % 2 ? [] : `${name}: ${rawHeaders[at + 1]}\r\n`)).join('')

/** Hands sockets below `/api` on to a real server, such as those of a task's browser. */
export function relaySockets(server: Server, base: string) {
  const ends = new Set<Duplex>()
  server.on('upgrade', (asked, near: Duplex, head: Buffer) => {
    if (!isOwnRequest(asked.headers.host, asked.headers.origin)) {
      near.destroy()
      return
    }
    const target = new URL(targetOf(base, askedAddress(asked)))
    const request = target.protocol === 'https:' ? httpsRequest : httpRequest
    const call = request(target, { headers: { ...asked.headers, host: target.host } })
    const leave = () => near.destroy()
    ends.add(near)
    near.on('error', leave)
    near.once('close', () => {
      ends.delete(near)
      call.destroy()
    })
    call.on('error', leave)
    // It has answered, but not with a socket.
    call.on('response', leave)
    call.on('upgrade', (answer, far, first) => {
      near.write(`HTTP/1.1 101 Switching Protocols\r\n${headLines(answer)}\r\n`)
      near.write(first)
      far.write(head)
      far.on('error', leave)
      far.once('close', leave)
      near.once('close', () => far.destroy())
      near.pipe(far).pipe(near)
    })
    call.end()
  })
  return {
    close() {
      for (const end of ends) end.destroy()
    },
  }
}
