import { entriesOf, readHeads, textBelow, withoutBrackets } from './entries'
import { headingOf } from './headings'
import type { NamedLine } from './naming/name-lines'
import { isPlace } from './places'
import { isDepartment } from './titles'

const INTERN = /实习|见习|intern/i
/** "（实习）" behind a post tells the kind of experience; "（兼职）" says more than a kind can. */
const KIND = /\s*[（(](?:暑期|寒假|日常)?(?:实习|见习|全职|intern|internship|part-time)生?[)）]$/i

interface Job {
  organization: string
  department: string
  position: string
  location: string
  start: string
  end: string
  text: string
  isInternship: boolean
}

function readJobs(named: NamedLine[]): Job[] {
  const entries = entriesOf(named)
  const heads = readHeads(
    'jobs',
    entries.map(({ head }) => head),
  )
  const jobs = entries.map(({ heading, head, start, end, lines }, at): Job => {
    const { org, dept = [], post, place = [], text = [], lost = [] } = heads[at]!
    return {
      organization: org?.[0] ?? dept.join(' '),
      department: org ? dept.join(' ') : '',
      position: withoutBrackets(post?.[0] ?? '').replace(KIND, ''),
      location: place.join(' ') || (head.split(/[\t\n]/).find(isPlace) ?? ''),
      start,
      end,
      text: textBelow([...text, ...lost], lines),
      isInternship: INTERN.test(head) || headingOf(heading) === 'internship',
    }
  })
  // Whoever is promoted names the employer once.
  for (const [at, job] of jobs.entries()) {
    if (!job.organization && job.position) job.organization = jobs[at - 1]?.organization ?? ''
  }
  return jobs
}

/** "江州日报·经济新闻部" */
function partEmployer({ organization, department }: Job) {
  const [, company, part] = /^(.{2,}?)[ ·•]+(\S+)$/.exec(organization) ?? []
  return company && part && !department && isDepartment(part)
    ? { company, department: part }
    : { company: organization, department }
}

/** Job boards name the last employer a second time, at the top. */
const onceEach = (jobs: Job[]) =>
  jobs.filter(
    (job) =>
      job.start || !jobs.some((other) => other.start && other.organization === job.organization),
  )

export const readWork = (named: NamedLine[]) =>
  onceEach(readJobs(named)).map((job) => ({
    ...partEmployer(job),
    position: job.position,
    start_time: job.start,
    end_time: job.end,
    location: job.location,
    job_description: job.text,
    experience_type: job.isInternship ? ('internship' as const) : ('employment' as const),
  }))

export const readActivities = (named: NamedLine[]) =>
  readJobs(named).map((one) => ({
    organization: [one.organization, one.department].filter(Boolean).join(' '),
    position: one.position,
    start_time: one.start,
    end_time: one.end,
    description: one.text,
  }))
