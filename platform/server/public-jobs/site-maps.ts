import type { HallJob } from '@/web/model/jobs/hall-job'
import { countBy, kinds, nameOf } from './job-groups'

const listOf = (name: string, entries: readonly string[]) =>
  `<?xml version="1.0" encoding="UTF-8"?>
<${name} xmlns="http://www.sitemaps.org/schemas/sitemap/0.9">
${entries.join('\n')}
</${name}>
`

/** The site's own pages have a list that its build writes. */
export const siteMap = (origin: string) =>
  listOf(
    'sitemapindex',
    ['pages', 'jobs'].map((part) => `<sitemap><loc>${origin}/sitemap-${part}.xml</loc></sitemap>`),
  )

export function jobsSiteMap(origin: string, open: readonly HallJob[]): string {
  const paths = [
    '/jobs',
    '/weekly',
    '/companies',
    ...Object.keys(kinds).map((kind) => `/jobs/${kind}`),
    ...countBy(open, (job) => [nameOf(job)]).map(
      ([name]) => `/companies/${encodeURIComponent(name)}`,
    ),
    ...open.map(({ id }) => `/jobs/${id}`),
  ]
  return listOf(
    'urlset',
    paths.map((path) => `<url><loc>${origin}${path}</loc></url>`),
  )
}
