import type { Context } from 'hono'

// They belong to one connection, or no longer fit once the body is unpacked.
const OWN_TO_CONNECTION = ['connection', 'keep-alive', 'transfer-encoding', 'upgrade', 'host']
const OWN_TO_PACKING = ['content-encoding', 'content-length']

function without(headers: Headers, names: string[]) {
  const rest = new Headers(headers)
  for (const name of names) rest.delete(name)
  return rest
}

/** Hands a call below `/api` to a real server and its answer back, streams included. */
export function relayTo(base: string) {
  return async (c: Context) => {
    const { pathname, search } = new URL(c.req.url)
    const target = base.replace(/\/+$/, '') + pathname.replace(/^\/api/, '') + search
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
