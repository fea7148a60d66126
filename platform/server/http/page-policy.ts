import type { MiddlewareHandler } from 'hono'

/** The built pages name the scripts that they run themselves. */
const POLICY = "object-src 'none'; base-uri 'none'; frame-ancestors 'self'"

/** For documents that the server writes. */
export const ownScriptsOnly: MiddlewareHandler = async (c, next) => {
  await next()
  c.header('Content-Security-Policy', `script-src 'self'; ${POLICY}`)
}

/** No page of another program shows one of ours inside its own, where its user would press what they don't see. */
export const pagePolicy: MiddlewareHandler = async (c, next) => {
  await next()
  if (!c.res.headers.get('Content-Type')?.startsWith('text/html')) return
  if (!c.res.headers.has('Content-Security-Policy')) c.header('Content-Security-Policy', POLICY)
  c.header('X-Frame-Options', 'SAMEORIGIN')
}
