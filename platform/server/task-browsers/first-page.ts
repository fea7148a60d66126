import { safeHttpUrl } from '@/web/model/safe-http-url'

/** Whether a link names one of the samples' invented employers, whose addresses lead nowhere. */
export const isInvented = (link: string | null | undefined): boolean =>
  !link || !URL.canParse(link) || new URL(link).hostname.endsWith('.example')

/** Most sites want a password; these employers' let their applicants in by a code. */
export const codeSites = { sms: /赤竹半导体|chizhu-semi/, email: /微澜医疗|weilan-med/ }

/**
 * Where a task's browser begins: never at a file of this machine or a page of Chromium's own. The
 * sample recruiting site stands in for invented employers.
 */
export function firstPage(link: string | null | undefined, site: string | undefined): string {
  if (!site || !isInvented(link)) return safeHttpUrl(link) ?? 'about:blank'
  const [, id = '1'] = /\/jobs\/(\d+)/.exec(link ?? '') ?? []
  const by = Object.entries(codeSites).find(([, employer]) => employer.test(link ?? ''))?.[0]
  return `${site}/jobs/${id}${by ? `?login=${by}` : ''}`
}
