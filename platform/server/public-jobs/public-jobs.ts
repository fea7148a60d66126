import { type Context, Hono } from 'hono'
import { html } from 'hono/html'
import type { Clock } from '@/platform/server/clock'
import { ownScriptsOnly } from '@/platform/server/http/page-policy'
import type { JobCatalogue } from '@/platform/server/jobs/catalogue'
import { newest, postedAt } from '@/platform/server/jobs/search'
import type { HallJob, HallJobDetail } from '@/web/model/jobs/hall-job'
import applyDialog from './apply-dialog.js?raw'
import { cardsOf } from './job-cards'
import {
  countBy,
  directionPath,
  directionsOf,
  isKind,
  type Kind,
  kindNames,
  kinds,
  nameOf,
  openJobs,
} from './job-groups'
import { jobPage } from './job-page'
import { type Markup, type PublicPage, publicPage } from './look'
import type { PublicSite } from './site-frame'
import { jobsSiteMap, siteMap } from './site-maps'

const PAGE_SIZE = 30
const WEEK = 7 * 86_400_000

const chips = (links: { href: string; label: string; isCurrent?: boolean }[]) =>
  html`<ul class="chips">
    ${links.map(
      ({ href, label, isCurrent }) =>
        html`<li>
          <a href="${href}" ${isCurrent ? html`aria-current="page"` : ''}>${label}</a>
        </li>`,
    )}
  </ul>`

/** The hall finds and filters what these lists only name, for guests too. */
const hallSearch = html`<form class="search" role="search" action="/dashboard/jobs">
  <input type="hidden" name="from" value="seo" />
  <input type="hidden" name="sort" value="auto" />
  <input
    type="search"
    name="q"
    maxlength="100"
    placeholder="职位、公司或技能"
    aria-label="搜索岗位"
  />
  <button class="button">到岗位大厅搜索</button>
</form>`

/** All addresses of these pages. */
export const publicJobSections = [
  '/jobs/*',
  '/companies/*',
  '/qiuzhao/*',
  '/weekly',
  '/sitemap.xml',
  '/sitemap-jobs.xml',
]

/** Programs ask for it, not people. */
export const jobPageScript = new Hono().get('/jobs/apply-dialog.js', (c) => {
  c.header('content-type', 'text/javascript; charset=utf-8')
  return c.body(applyDialog)
})

interface PublicJobsParts {
  jobs: JobCatalogue
  clock: Clock
  published: PublicSite
}

/**
 * The pages of jobs that search engines and guests read. They are plain documents of the server's; the
 * workbench has none of these addresses.
 */
export function publicJobs({ jobs, clock, published }: PublicJobsParts) {
  const site = new Hono()
  for (const section of publicJobSections) site.use(section, ownScriptsOnly)

  const open = () => openJobs(jobs).toSorted(newest)
  const ofKind = (kind: Kind) => open().filter(({ recruitType }) => recruitType === kind)

  const show = (c: Context, page: PublicPage) => c.html(publicPage(published, page))
  /** Each page of a list has an address of its own. */
  const addressOf = (c: Context) => {
    const page = Math.floor(Number(c.req.query('page')) || 1)
    return c.req.path + (page > 1 ? `?page=${page}` : '')
  }

  function listed(c: Context, found: readonly HallJob[], before: Markup | string = '') {
    const count = Math.max(1, Math.ceil(found.length / PAGE_SIZE))
    const page = Math.min(count, Math.max(1, Math.floor(Number(c.req.query('page')) || 1)))
    const at = (number: number) => `${c.req.path}?page=${number}`
    return html`${before}
      <p class="faint">${found.length} 个在招岗位 · 第 ${page} / ${count} 页</p>
      ${cardsOf(found.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE))}
      <p class="actions">
        ${page > 1 ? html`<a class="button plain" href="${at(page - 1)}">上一页</a>` : ''}
        ${page < count ? html`<a class="button plain" href="${at(page + 1)}">下一页</a>` : ''}
      </p>`
  }

  const kindChips = (current?: Kind) =>
    chips([
      { href: '/jobs', label: '全部', isCurrent: !current },
      ...kindNames.map((kind) => ({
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
      publicPage(published, {
        title: '这里没有岗位了',
        description: '岗位可能已经关闭，或地址不完整。',
        content: html`<p class="actions"><a class="button" href="/jobs">看全部岗位</a></p>`,
      }),
      404,
    )

  site.get('/jobs', (c) =>
    show(c, {
      address: addressOf(c),
      title: '企业官网岗位',
      description: '校招、实习和社招岗位，来自各企业招聘官网。要求和截止时间以官网为准。',
      content: listed(c, open(), html`${hallSearch}${kindChips()}`),
    }),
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
      return show(c, {
        address: addressOf(c),
        title: `按方向找${kinds[kind]}岗位`,
        description: '数字是目前在招的岗位数。',
        path,
        content: chips(links),
      })
    }
    const name = directions.find(([one]) => directionPath(kind, one).endsWith(`/${direction}`))?.[0]
    if (!name) return missing(c)
    return show(c, {
      address: addressOf(c),
      title: `${name}${kinds[kind]}岗位`,
      description: `目前在招的${name}方向${kinds[kind]}岗位，来自企业招聘官网。`,
      path: [...path, { href: `/jobs/directions/${kind}`, label: '按方向找' }],
      content: listed(
        c,
        found.filter((job) => job.subcategory === name),
      ),
    })
  })

  site.get('/jobs/:place/:city?', (c) => {
    const { place, city } = c.req.param()
    if (!isKind(place)) return city ? missing(c) : showJob(c, jobs.get(Number(place)))
    const found = ofKind(place)
    const cities = countBy(found, (job) => job.cities)
    if (city && !cities.some(([name]) => name === city)) return missing(c)
    const links = cities.slice(0, 20).map(([name, count]) => ({
      href: `/jobs/${place}/${encodeURIComponent(name)}`,
      label: `${name} ${count}`,
      isCurrent: name === city,
    }))
    const shown = city ? found.filter((job) => job.cities.includes(city)) : found
    return show(c, {
      address: addressOf(c),
      title: `${city ?? ''}${kinds[place]}岗位`,
      description: `目前在招的${city ?? ''}${kinds[place]}岗位，来自企业招聘官网。`,
      path: city
        ? [jobsPath, { href: `/jobs/${place}`, label: `${kinds[place]}岗位` }]
        : [jobsPath],
      content: listed(c, shown, html`${kindChips(place)}${chips(links)}`),
    })
  })

  function showJob(c: Context, job?: HallJobDetail) {
    if (!job) return missing(c)
    return show(c, { ...jobPage(job, open()), path: [jobsPath] })
  }

  site.get('/companies/:company?', (c) => {
    const company = c.req.param('company')
    if (company) {
      const found = open().filter((job) => nameOf(job) === company)
      if (found.length === 0) return missing(c)
      return show(c, {
        address: addressOf(c),
        title: `${company}招聘岗位`,
        description: `${company}目前在招的岗位，以企业官网为准。`,
        path: [jobsPath, { href: '/companies', label: '按公司找' }],
        content: listed(c, found),
      })
    }
    const links = countBy(open(), (job) => [nameOf(job)]).map(([name, count]) => ({
      href: `/companies/${encodeURIComponent(name)}`,
      label: `${name} ${count}`,
    }))
    return show(c, {
      address: addressOf(c),
      title: '按公司找岗位',
      description: '数字是目前在招的岗位数。',
      path: [jobsPath],
      content: chips(links),
    })
  })

  site.get('/qiuzhao/:year{[0-9]{4}}', (c) => {
    const year = Number(c.req.param('year'))
    const found = ofKind('campus').filter((job) => job.graduationYears.includes(year))
    const employers = countBy(found, (job) => [nameOf(job)])
    return show(c, {
      address: addressOf(c),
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
    })
  })

  site.get('/weekly', (c) => {
    const found = open().filter((job) => clock.now() - Date.parse(postedAt(job)) < WEEK)
    return show(c, {
      address: addressOf(c),
      title: '求职周报',
      description: `最近七天新发布 ${found.length} 个岗位，来自企业招聘官网。`,
      path: [jobsPath],
      content: listed(c, found),
    })
  })

  if (published.origin) {
    const xml = (c: Context, text: string) =>
      c.body(text, 200, { 'Content-Type': 'application/xml; charset=utf-8' })
    site.get('/sitemap.xml', (c) => xml(c, siteMap(published.origin)))
    site.get('/sitemap-jobs.xml', (c) => xml(c, jobsSiteMap(published.origin, open())))
  }

  return site
}
