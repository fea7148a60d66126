import type { PageRequest } from '@/platform/chromium/page-access'
import { carries } from './outgoing'
import { siteOf } from './site-of'

const placeOf = (url: string) => url.replace(/[?#].*$/, '')

/** A page that is opened on another site, and learns by its address what was filled in here. */
export const leadsOut = (
  { url, isDocument }: PageRequest,
  from: string,
  values: Iterable<string>,
): boolean =>
  isDocument &&
  [url, from].every((address) => /^https?:/.test(address)) &&
  siteOf(from) !== siteOf(url) &&
  carries(url, values)

/**
 * A form's request as a script would have sent it, so that it is judged by what it does. Null for one that
 * takes what was filled in to another site, which is nobody's but the user's to decide.
 */
export function asScripts(request: PageRequest): PageRequest | null {
  const { url, from, method, isForm, isDocument } = request
  if (!isDocument || !/^https?:/.test(url)) return request
  // One that takes nothing along is a link: 开始报考.
  const isPlain = method === 'GET' && (!isForm || new URL(url).search === '')
  if (isPlain) return { ...request, isForm: false }
  if (from && siteOf(from) !== siteOf(url)) return null
  // Where the form itself stands, the address says nothing of what it is for.
  const isOwn = from && placeOf(from) === placeOf(url)
  const sent = method === 'GET' ? 'POST' : method
  const asked = isOwn ? new URL('/', url).href : url
  return { ...request, url: asked, method: sent, isDocument: false, isForm: false }
}
