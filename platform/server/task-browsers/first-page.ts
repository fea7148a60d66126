/** The invented employers of the samples, whose addresses lead nowhere. */
const isInvented = (host: string) => host.endsWith('.example')

/** Where a task's browser begins. The sample recruiting site stands in for invented employers. */
export function firstPage(link: string | null | undefined, site: string | undefined): string {
  const url = link && URL.canParse(link) ? new URL(link) : null
  if (!url || !/^https?:$/.test(url.protocol)) return site ?? 'about:blank'
  if (!site || !isInvented(url.hostname)) return url.href
  const [, id = '1'] = /^\/jobs\/(\d+)/.exec(url.pathname) ?? []
  return `${site}/jobs/${id}`
}
