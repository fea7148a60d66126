import { type Context, Hono } from 'hono'
import { html } from 'hono/html'
import type { Clock } from '@/platform/server/clock'
import { ownScriptsOnly } from '@/platform/server/http/page-policy'
import type { JobCatalogue } from '@/platform/server/jobs/catalogue'
import { newest, postedAt } from '@/platform/server/jobs/search'
import type { HallJob, HallJobDetail } from '@/web/model/hall-job'
import { educationLabels } from '@/web/model/job-vocabulary'
import applyDialog from './apply-dialog.js?raw'
import {
  countBy,
  directionPath,
  directionsOf,
  isKind,
  type Kind,
  kinds,
  nameOf,
  openJobs,
} from './job-groups'
import { type Markup, publicPage } from './look'

const PAGE_SIZE = 30
const WEEK = 7 * 86_400_000

const payOf = ({ salaryMin: min, salaryMax: max }: HallJob) =>
  min && max ? `${Math.round(min / 1000)}k-${Math.round(max / 1000)}k` : '薪资面议'
const labels: Readonly<Record<string, string | undefined>> = educationLabels
const educationOf = ({ educationMin }: HallJob) => labels[educationMin ?? '']
const plainText = (text: string) =>
  text
    .replace(/<(?:br|\/p|\/li|\/h\d)[^>]*>/gi, '\n')
    .replace(/<[^>]+>/g, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim()

const card = (job: HallJob) =>
  html`<li>
    <h2><a href="/jobs/${job.id}">${job.title}</a></h2>
    <p class="soft">${nameOf(job)}</p>
    <p>
      <span class="pay">${payOf(job)}</span> ${job.cities.slice(0, 3).join(' / ')}
      ${educationOf(job) ?? ''}
    </p>
  </li>`

const chips = (links: { href: string; label: string; isCurrent?: boolean }[]) =>
  html`<ul class="chips">
    ${links.map(
      ({ href, label, isCurrent }) =>
        html`<li>
          <a href="${href}" ${isCurrent ? html`aria-current="page"` : ''}>${label}</a>
        </li>`,
    )}
  </ul>`

/** All addresses of these pages. */
export const publicJobSections = ['/jobs/*', '/companies/*', '/qiuzhao/*', '/weekly']

/** Programs ask for it, not people. */
export const jobPageScript = new Hono().get('/jobs/apply-dialog.js', (c) => {
  c.header('content-type', 'text/javascript; charset=utf-8')
  return c.body(applyDialog)
})

/**
 * The pages of jobs that search engines and guests read. They are plain documents of the server's; the
 * workbench has none of these addresses.
 */
export function publicJobs({ jobs, clock }: { jobs: JobCatalogue; clock: Clock }) {
  const site = new Hono()
  for (const section of publicJobSections) site.use(section, ownScriptsOnly)

  const open = () => openJobs(jobs).toSorted(newest)
  const ofKind = (kind: Kind) => open().filter(({ recruitType }) => recruitType === kind)

  function listed(c: Context, found: readonly HallJob[], before: Markup | string = '') {
    const count = Math.max(1, Math.ceil(found.length / PAGE_SIZE))
    const page = Math.min(count, Math.max(1, Math.floor(Number(c.req.query('page')) || 1)))
    const at = (number: number) => `${c.req.path}?page=${number}`
    return html`${before}
      <p class="faint">${found.length} 个在招岗位 · 第 ${page} / ${count} 页</p>
      <ul class="list">
        ${found.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE).map(card)}
      </ul>
      <p class="actions">
        ${page > 1 ? html`<a class="button plain" href="${at(page - 1)}">上一页</a>` : ''}
        ${page < count ? html`<a class="button plain" href="${at(page + 1)}">下一页</a>` : ''}
      </p>`
  }

  const kindChips = (current?: Kind) =>
    chips([
      { href: '/jobs', label: '全部', isCurrent: !current },
      ...(['campus', 'intern'] as const).map((kind) => ({
        href: `/jobs/${kind}`,
        label: kinds[kind],
        isCurrent: kind === current,
      })),
      { href: '/jobs/directions/campus', label: '按方向找' },
      { href: '/qiuzhao/2027', label: '2027届秋招' },
    ])

  const jobsPath = { href: '/jobs', label: '找岗位' }
  const missing = (c: Context) =>
    c.html(
      publicPage({
        title: '这里没有岗位了',
        description: '岗位可能已经关闭，或地址不完整。',
        content: html`<p class="actions"><a class="button" href="/jobs">看全部岗位</a></p>`,
      }),
      404,
    )

  site.get('/jobs', (c) =>
    c.html(
      publicPage({
        title: '企业官网岗位',
        description: '校招和实习岗位，来自各企业招聘官网。要求和截止时间以官网为准。',
        content: listed(c, open(), kindChips()),
      }),
    ),
  )

  site.get('/jobs/directions/:kind/:direction?', (c) => {
    const { kind, direction } = c.req.param()
    if (!isKind(kind)) return missing(c)
    const found = ofKind(kind)
    const directions = countBy(found, directionsOf)
    const path = [jobsPath, { href: `/jobs/${kind}`, label: `${kinds[kind]}岗位` }]
    if (!direction) {
      const links = directions.map(([name, count]) => ({
        href: directionPath(kind, name),
        label: `${name} ${count}`,
      }))
      return c.html(
        publicPage({
          title: `按方向找${kinds[kind]}岗位`,
          description: '数字是目前在招的岗位数。',
          path,
          content: chips(links),
        }),
      )
    }
    const name = directions.find(([one]) => directionPath(kind, one).endsWith(`/${direction}`))?.[0]
    if (!name) return missing(c)
    return c.html(
      publicPage({
        title: `${name}${kinds[kind]}岗位`,
        description: `目前在招的${name}方向${kinds[kind]}岗位，来自企业招聘官网。`,
        path: [...path, { href: `/jobs/directions/${kind}`, label: '按方向找' }],
        content: listed(
          c,
          found.filter((job) => job.subcategory === name),
        ),
      }),
    )
  })

  site.get('/jobs/:place/:city?', (c) => {
    const { place, city } = c.req.param()
    if (!isKind(place)) return city ? missing(c) : showJob(c, jobs.get(Number(place)))
    const found = ofKind(place)
    const cities = countBy(found, (job) => job.cities).slice(0, 20)
    const links = cities.map(([name, count]) => ({
      href: `/jobs/${place}/${encodeURIComponent(name)}`,
      label: `${name} ${count}`,
      isCurrent: name === city,
    }))
    const shown = city ? found.filter((job) => job.cities.includes(city)) : found
    return c.html(
      publicPage({
        title: `${city ?? ''}${kinds[place]}岗位`,
        description: `目前在招的${city ?? ''}${kinds[place]}岗位，来自企业招聘官网。`,
        path: city
          ? [jobsPath, { href: `/jobs/${place}`, label: `${kinds[place]}岗位` }]
          : [jobsPath],
        content: listed(c, shown, html`${kindChips(place)}${chips(links)}`),
      }),
    )
  })

  function showJob(c: Context, job?: HallJobDetail) {
    if (!job) return missing(c)
    const isOpen = job.status === 'open'
    const target = `/dashboard/apply-job/${job.id}?from=seo`
    const isOnSite = job.applyTypes.includes('website')
    return c.html(
      publicPage({
        title: job.title,
        description: [nameOf(job), job.cities.join(' / '), payOf(job)].filter(Boolean).join(' · '),
        path: [jobsPath],
        content: html`
          <p class="actions">
            ${
              isOpen && isOnSite
                ? html`<a class="button" data-apply="${job.id}" href="${target}">AI一键网申</a>`
                : html`<span class="soft"
                    >${isOpen ? '这个岗位不在官网接受网申' : '岗位已关闭'}</span
                  >`
            }
            <a class="button plain" href="${job.url}" target="_blank" rel="noopener"
              >查看官网原文</a
            >
          </p>
          <ul class="chips">
            ${[educationOf(job), ...job.graduationYears.map((year) => `${year} 届`), ...job.skills]
              .filter(Boolean)
              .map((text) => html`<li><span>${text}</span></li>`)}
          </ul>
          <h2>岗位介绍</h2>
          <div class="text">${plainText(job.description)}</div>
          <dialog id="apply" aria-label="AI一键网申">
            <button type="button" aria-label="关闭">×</button>
            <p role="status"></p>
          </dialog>
          <script src="/jobs/apply-dialog.js" defer></script>
        `,
      }),
    )
  }

  site.get('/companies/:company?', (c) => {
    const company = c.req.param('company')
    if (company) {
      const found = open().filter((job) => nameOf(job) === company)
      if (found.length === 0) return missing(c)
      return c.html(
        publicPage({
          title: `${company}招聘岗位`,
          description: `${company}目前在招的校招和实习岗位，以企业官网为准。`,
          path: [jobsPath, { href: '/companies', label: '按公司找' }],
          content: listed(c, found),
        }),
      )
    }
    const links = countBy(open(), (job) => [nameOf(job)]).map(([name, count]) => ({
      href: `/companies/${encodeURIComponent(name)}`,
      label: `${name} ${count}`,
    }))
    return c.html(
      publicPage({
        title: '按公司找岗位',
        description: '数字是目前在招的岗位数。',
        path: [jobsPath],
        content: chips(links),
      }),
    )
  })

  site.get('/qiuzhao/:year{[0-9]{4}}', (c) => {
    const year = Number(c.req.param('year'))
    const found = ofKind('campus').filter((job) => job.graduationYears.includes(year))
    const employers = countBy(found, (job) => [nameOf(job)])
    return c.html(
      publicPage({
        title: `${year}届秋招汇总`,
        description: `面向 ${year} 届毕业生、目前仍在招聘的企业和岗位数。截止时间以企业官网为准。`,
        path: [jobsPath],
        content: html`<div class="scroll">
          <table>
            <thead>
              <tr>
                <th scope="col">企业</th>
                <th scope="col">在招岗位</th>
                <th scope="col">城市</th>
              </tr>
            </thead>
            <tbody>
              ${employers.map(([name, count]) => {
                const own = found.filter((job) => nameOf(job) === name)
                const cities = countBy(own, (job) => job.cities)
                  .slice(0, 4)
                  .map(([city]) => city)
                return html`<tr>
                  <td><a href="/companies/${encodeURIComponent(name)}">${name}</a></td>
                  <td>${count}</td>
                  <td class="soft">${cities.join('、')}</td>
                </tr>`
              })}
            </tbody>
          </table>
        </div>`,
      }),
    )
  })

  site.get('/weekly', (c) => {
    const found = open().filter((job) => clock.now() - Date.parse(postedAt(job)) < WEEK)
    return c.html(
      publicPage({
        title: '求职周报',
        description: `最近七天新发布 ${found.length} 个岗位，来自企业招聘官网。`,
        path: [jobsPath],
        content: listed(c, found),
      }),
    )
  })

  return site
}
