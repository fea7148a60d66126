import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'

export interface DemoServer {
  /** Such as "http://127.0.0.1:40123/". */
  url: string
  close(): void
}

/** Serves the page on which people try the filling of a form; a task shows it like any website. */
export async function startDemoServer(file: string): Promise<DemoServer> {
  const server = createServer(async ({ url }, response) => {
    const page = url === '/' ? await readFile(file).catch(() => null) : null
    if (!page) {
      response.writeHead(404).end()
      return
    }
    response
      .writeHead(200, { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' })
      .end(page)
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(0, '127.0.0.1', resolve)
  })
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    close() {
      server.closeAllConnections()
      server.close()
    },
  }
}
