import type { MiddlewareHandler } from 'hono'
import { Refusal } from './envelope'

/** Any website can point a name of its own at this computer: the server answers under these only. */
const NAMES = new Set(['127.0.0.1', 'localhost', '[::1]'])
/** The workbench of the desktop client, by its own name and by the one that Chromium knows. */
const CLIENT = new Set(['vandu://workbench', 'https://workbench.vandu.localhost'])

/** Whether a request, as its headers tell, comes from a page of this server or from no page at all. */
export function isOwnRequest(host: string | undefined, origin: string | undefined): boolean {
  if (!host || !URL.canParse(`http://${host}`)) return false
  if (!NAMES.has(new URL(`http://${host}`).hostname)) return false
  return origin === undefined || origin === `http://${host}` || CLIENT.has(origin)
}

export const ownRequestsOnly: MiddlewareHandler = async (c, next) => {
  const { host } = new URL(c.req.url)
  if (!isOwnRequest(host, c.req.header('Origin'))) throw new Refusal(403, '这个地址不属于本地服务')
  return next()
}
