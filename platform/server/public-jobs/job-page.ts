import { html } from 'hono/html'
import { postedAt } from '@/platform/server/jobs/search'
import { canReadPictures } from '@/platform/server/resumes/pictures'
import { beijingDay } from '@/web/model/beijing-day'
import type { HallJob, HallJobDetail } from '@/web/model/jobs/hall-job'
import { experienceLabels, recruitTypeLabels } from '@/web/model/jobs/job-vocabulary'
import { cardsOf, educationOf, payOf } from './job-cards'
import { nameOf } from './job-groups'
import type { PublicPage } from './look'

const SIMILAR = 6

const labelIn = (labels: Readonly<Record<string, string>>, value: string | null | undefined) =>
  labels[value ?? '']

const plainText = (text: string) =>
  text
    .replace(/<(?:br|\/p|\/li|\/h\d)[^>]*>/gi, '\n')
    .replace(/<[^>]+>/g, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim()

const policies: Readonly<Record<string, string>> = {
  until_filled: '招满即止',
  long_term: '长期招聘',
  rolling: '滚动招聘',
}
const deadlineOf = ({ deadline }: HallJob) =>
  deadline?.policy === 'dated' && deadline.deadline
    ? deadline.deadline.slice(0, 10)
    : (policies[deadline?.policy ?? ''] ?? '以官网为准')

function factsOf(job: HallJob) {
  const posted = postedAt(job)
  const facts = {
    招聘类型: labelIn(recruitTypeLabels, job.recruitType),
    截止时间: deadlineOf(job),
    发布时间: posted && beijingDay(Date.parse(posted)),
    工作年限: labelIn(experienceLabels, job.experienceLevel),
    学历要求: educationOf(job),
    面向届别: job.graduationYears.map((year) => `${year} 届`).join('、'),
  }
  return html`<dl class="facts">
    ${Object.entries(facts).map(
      ([name, fact]) =>
        fact &&
        html`<div>
          <dt>${name}</dt>
          <dd>${fact}</dd>
        </div>`,
    )}
  </dl>`
}

/** Jobs by e-mail are applied for in the hall, where the letter is written. */
function wayOf(job: HallJob) {
  const { id, status, applyTypes } = job
  if (status !== 'open') return html`<span class="soft">岗位已关闭</span>`
  if (applyTypes.includes('website')) {
    const target = `/dashboard/apply-job/${id}?from=seo`
    return html`<a class="button" data-apply="${id}" href="${target}">AI一键网申</a>`
  }
  return applyTypes.includes('email')
    ? html`<a class="button" href="/dashboard/jobs?from=seo&viewJob=${id}">去岗位大厅邮件投递</a>`
    : html`<span class="soft">这个岗位只接受扫码投递，请看官网原文</span>`
}

/** Of the same direction and kind; the same position in the same city comes first. */
function similarTo(job: HallJob, open: readonly HallJob[]): HallJob[] {
  const nearness = ({ categoryL3, cities }: HallJob) =>
    Number(categoryL3 === job.categoryL3) * 2 +
    Number(cities.some((one) => job.cities.includes(one)))
  return open
    .filter(
      ({ id, subcategory, recruitType }) =>
        id !== job.id && subcategory === job.subcategory && recruitType === job.recruitType,
    )
    .toSorted((a, b) => nearness(b) - nearness(a))
    .slice(0, SIMILAR)
}

export function jobPage(job: HallJobDetail, open: readonly HallJob[]): Omit<PublicPage, 'path'> {
  const employer = nameOf(job)
  const place = job.cities.join(' / ')
  const similar = similarTo(job, open)
  return {
    title: job.title,
    name: `${employer}招聘${job.title}${place && `，${place}`}`,
    description: [employer, place, payOf(job)].filter(Boolean).join(' · '),
    lead: html`<a class="employer" href="/companies/${encodeURIComponent(employer)}">${employer}</a>
      · ${place} · ${payOf(job)}`,
    ...(job.status === 'open' && { address: `/jobs/${job.id}` }),
    content: html`
      <p class="actions">
        ${wayOf(job)}
        <a class="button plain" href="${job.url}" target="_blank" rel="noopener">查看官网原文</a>
      </p>
      ${factsOf(job)}
      <ul class="chips">
        ${job.skills.map((skill) => html`<li><span>${skill}</span></li>`)}
      </ul>
      <h2>岗位介绍</h2>
      <div class="text">${plainText(job.description)}</div>
      ${
        similar.length > 0 &&
        html`<h2>相似岗位</h2>
          ${cardsOf(similar)}`
      }
      <dialog id="apply" aria-label="AI一键网申" ${canReadPictures() && html`data-pictures`}>
        <button type="button" aria-label="关闭">×</button>
        <p role="status"></p>
      </dialog>
      <script src="/jobs/apply-dialog.js" defer></script>
    `,
  }
}
