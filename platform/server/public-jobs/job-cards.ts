import { html } from 'hono/html'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { educationLabels } from '@/web/model/jobs/job-vocabulary'
import { nameOf } from './job-groups'

export const payOf = ({ salaryMin: min, salaryMax: max }: HallJob) =>
  min && max ? `${Math.round(min / 1000)}k-${Math.round(max / 1000)}k` : '薪资面议'
const labels: Readonly<Record<string, string | undefined>> = educationLabels
export const educationOf = ({ educationMin }: HallJob) => labels[educationMin ?? '']

const card = (job: HallJob) =>
  html`<li>
    <h3><a href="/jobs/${job.id}">${job.title}</a></h3>
    <p class="soft">${nameOf(job)}</p>
    <p>
      <span class="pay">${payOf(job)}</span> ${job.cities.slice(0, 3).join(' / ')}
      ${educationOf(job) ?? ''}
    </p>
  </li>`

export const cardsOf = (jobs: readonly HallJob[]) =>
  html`<ul class="list">
    ${jobs.map(card)}
  </ul>`
