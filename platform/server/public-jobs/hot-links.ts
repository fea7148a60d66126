import type { JobCatalogue } from '@/platform/server/jobs/catalogue'
import type { HallJob } from '@/web/model/jobs/hall-job'
import type { HotLinks } from '@/web/model/jobs/hot-links'
import { countBy, directionPath, directionsOf, type Kind, nameOf, openJobs } from './job-groups'

const MOST_LINKS = 12

const counted = new WeakMap<readonly HallJob[], HotLinks>()

/** What visitors of the home page are led to; counted anew only when a job has changed. */
export function hotLinks(jobs: JobCatalogue): HotLinks {
  const all = jobs.values()
  const links = counted.get(all) ?? countHotLinks(openJobs(jobs))
  counted.set(all, links)
  return links
}

function countHotLinks(open: readonly HallJob[]): HotLinks {
  const of = (kind: Kind) => open.filter(({ recruitType }) => recruitType === kind)
  const link =
    (base: string) =>
    ([label, count]: [string, number]) => ({
      href: `${base}/${encodeURIComponent(label)}`,
      label,
      count,
    })
  const cities = (kind: Kind) =>
    countBy(of(kind), (job) => job.cities)
      .slice(0, MOST_LINKS)
      .map(link(`/jobs/${kind}`))
  return {
    companies: countBy(open, (job) => [nameOf(job)])
      .slice(0, MOST_LINKS)
      .map(link('/companies')),
    campusCities: cities('campus'),
    directions: countBy(of('campus'), directionsOf)
      .slice(0, MOST_LINKS)
      .map(([label, count]) => ({ href: directionPath('campus', label), label, count })),
    internCities: cities('intern'),
    guides: [{ href: '/qiuzhao/2027', label: '2027届秋招汇总' }],
    reports: [{ href: '/weekly', label: '求职周报' }],
  }
}
