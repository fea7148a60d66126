import { randomBytes } from 'node:crypto'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { SchemeHandler } from '@/platform/shell/port'

/** What a redirected request says about itself. */
export interface Relayed {
  partition: string
  url: string
  initiator: string | null
}

export interface HostFile {
  type: string
  body: string | Uint8Array
}

const KEY = 'x-shell-key'
const RELAYED = 'x-shell-request'

/** A browser opens six connections to one port at most, and event streams keep theirs. */
const PORTS = 4

/**
 * The loopback server behind the pages of the client's own schemes. Only requests that the host has
 * redirected carry the key, so other programs on the computer get nothing from it.
 */
export class Loopback {
  readonly #key = randomBytes(32).toString('base64url')
  readonly #servers: Server[]
  #turn = 0

  constructor(
    readonly hostFiles: ReadonlyMap<string, HostFile>,
    readonly findHandler: (partition: string, url: string) => SchemeHandler | undefined,
  ) {
    this.#servers = Array.from({ length: PORTS }, () => {
      const server = createServer((request, response) => void this.#answer(request, response))
      // The browser may reuse a connection at any time; closing idle ones would race with it.
      server.keepAliveTimeout = 0
      server.requestTimeout = 0
      return server
    })
  }

  async listen(): Promise<void> {
    await Promise.all(
      this.#servers.map(
        (server) =>
          new Promise<void>((resolve, reject) => {
            server.once('error', reject)
            server.listen(0, '127.0.0.1', resolve)
          }),
      ),
    )
  }

  get port(): number {
    return portOf(this.#servers[0])
  }

  close(): void {
    for (const server of this.#servers) {
      server.close()
      server.closeAllConnections()
    }
  }

  /** Where a paused request goes on to, and the headers that say what it was. */
  redirect(request: Relayed, headers: Record<string, string>) {
    const { pathname, search } = new URL(request.url)
    const port = portOf(this.#servers[this.#turn++ % PORTS])
    const own = {
      [KEY]: this.#key,
      [RELAYED]: Buffer.from(JSON.stringify(request)).toString('base64url'),
    }
    return {
      url: `http://127.0.0.1:${port}${pathname}${search}`,
      headers: Object.entries({ ...headers, ...own }).map(([name, value]) => ({ name, value })),
    }
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const file = request.headers.host === HOST_NAME && this.hostFiles.get(request.url ?? '')
    if (file) {
      response.writeHead(200, { 'content-type': file.type }).end(file.body)
    } else if (request.headers[KEY] === this.#key) {
      await this.#relay(request, response).catch(() => response.destroy())
    } else {
      response.writeHead(404).end()
    }
  }

  async #relay(incoming: IncomingMessage, outgoing: ServerResponse): Promise<void> {
    const abandoned = new AbortController()
    outgoing.on('close', () => abandoned.abort())
    const { partition, url, initiator } = readRelayed(incoming)
    const handler = this.findHandler(partition, url)
    const response = handler
      ? await handler({
          url,
          initiator,
          method: incoming.method ?? 'GET',
          headers: pageHeaders(incoming),
          signal: abandoned.signal,
          body: () => readBody(incoming),
        })
      : new Response(null, { status: 404 })
    outgoing.writeHead(response.status, [...response.headers].flat())
    // Headers reach the page before the first event of a stream does.
    outgoing.flushHeaders()
    if (response.body) await pipeline(Readable.fromWeb(response.body as never), outgoing)
    else outgoing.end()
  }
}

export const HOST_NAME = 'shell.localhost'

function portOf(server: Server | undefined): number {
  const address = server?.address() as AddressInfo | null | undefined
  return address?.port ?? 0
}

function readRelayed(request: IncomingMessage): Relayed {
  const text = Buffer.from(String(request.headers[RELAYED]), 'base64url').toString()
  return JSON.parse(text) as Relayed
}

function pageHeaders(request: IncomingMessage): Headers {
  const headers = new Headers()
  for (const [name, value] of Object.entries(request.headers)) {
    if (name !== KEY && name !== RELAYED && value !== undefined) headers.set(name, String(value))
  }
  return headers
}

async function readBody(request: IncomingMessage): Promise<Uint8Array<ArrayBuffer>> {
  const parts: Buffer[] = []
  for await (const part of request) parts.push(part as Buffer)
  return new Uint8Array(Buffer.concat(parts))
}
