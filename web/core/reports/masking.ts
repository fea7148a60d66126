import { parseUrl } from '@/web/core/parse-url'

const SHARE_TOKEN = /(\/apply-share\/|\/apply\/public-shares\/)[^/\s?#"'<>\\)]+/gi
const UUID = /[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}/gi
const NUMBER_SEGMENT = /\/\d+(?=\/|$)/g
const SCHEME_AND_HOST = /^[a-z][a-z\d+.-]*:\/\/[^/?#]*/i

/** Whoever holds a share token reads the application, so no report may carry one. */
export const maskShareTokens = (text: string): string => text.replace(SHARE_TOKEN, '$1:token')

/** The path of a request without host, query and anything that names one record. */
export function maskRequestPath(url: string): string {
  const path = url.replace(SCHEME_AND_HOST, '').replace(/[?#].*$/s, '') || '/'
  return maskShareTokens(path).replace(UUID, ':id').replace(NUMBER_SEGMENT, '/:id')
}

/** Where a visitor came from: only host, masked path and `utm_source` are kept. */
export function sanitizeReferrerUrl(address: string): string | undefined {
  const url = parseUrl(address)
  if (!url || !['http:', 'https:', 'vandu:'].includes(url.protocol)) return undefined
  const source = url.searchParams.get('utm_source')?.trim().slice(0, 64)
  const query = source ? `?${new URLSearchParams({ utm_source: source })}` : ''
  return `${url.protocol}//${url.host}${maskShareTokens(url.pathname)}${query}`
}
