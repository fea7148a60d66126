import { afterEach, expect, test } from 'vitest'
import { testServer } from '@/platform/server/test-client'
import { choiceCalls } from '@/web/model/calls/telemetry'

const servers: ReturnType<typeof testServer>[] = []
function start(options = {}) {
  const server = testServer(options)
  servers.push(server)
  return server
}
afterEach(async () => {
  await Promise.all(servers.splice(0).map((server) => server.close()))
})

const visit = async ({ app }: ReturnType<typeof testServer>, path: string) => {
  const page = await app.request(path, { headers: { Accept: 'text/html' } })
  return { status: page.status, text: await page.text() }
}

test('a link to a direction leads there still when other directions have more jobs', async () => {
  const server = start()
  const links = () => server.apiOf(choiceCalls).hotLinks()
  const [first, second] = (await links()).directions
  for (const job of server.state.jobs.values()) {
    if (job.subcategory === first!.label)
      server.state.jobs.set(job.id, { ...job, status: 'closed' })
  }
  expect((await links()).directions[0]).toEqual(second)
  expect((await visit(server, second!.href)).text).toContain(`${second!.label}校招岗位`)
  expect((await visit(server, first!.href)).status).toBe(404)
})

test('pages of jobs are a real server’s, where there is one', async () => {
  const real = start()
  const upstream = `${await real.listen()}/api`
  const near = start({ upstream })
  const list = await visit(near, '/jobs')
  expect(list.text).toContain('企业官网岗位')
  const job = /\/jobs\/\d+/.exec(list.text)![0]
  expect((await visit(near, job)).text).toContain('AI一键网申')
  expect((await near.app.request('/jobs/apply-dialog.js')).status).toBe(200)
})

test('a reader that takes any kind of answer gets the pages of jobs whole', async () => {
  const { app } = start()
  for (const path of ['/jobs', '/weekly', '/qiuzhao/2027']) {
    const page = await app.request(path, { headers: { Accept: '*/*' } })
    expect(await page.text()).toContain('<h1>')
  }
})

test('jobs can be found where the site is published, and only open ones', async () => {
  const server = start({ published: { origin: 'https://site.example' } })
  const { id, title, company, brand } = server.state.jobs.values()[0]!
  const page = await visit(server, `/jobs/${id}`)
  expect(page.text).toContain(`<link rel="canonical" href="https://site.example/jobs/${id}" />`)
  expect(page.text).not.toContain('noindex')
  expect(page.text).toContain(`<title>${brand ?? company}招聘${title}`)
  const found = () => visit(server, '/sitemap-jobs.xml')
  expect((await found()).text).toContain(`<loc>https://site.example/jobs/${id}</loc>`)

  server.state.jobs.set(id, { ...server.state.jobs.get(id)!, status: 'closed' })
  expect((await visit(server, `/jobs/${id}`)).text).toContain('noindex')
  expect((await found()).text).not.toContain(`/jobs/${id}<`)
  expect((await visit(start(), `/jobs/${id}`)).text).toContain('noindex')
})

test.each([
  ['/jobs/campus/杭州', 200],
  ['/jobs/campus/火星', 404],
  ['/jobs/social', 200],
  ['/companies/没有这家', 404],
])('%s answers %d', async (path, status) => {
  expect((await visit(start(), encodeURI(path))).status).toBe(status)
})

test('a job by e-mail leads to where the letter is written', async () => {
  const server = start()
  const { id } = server.state.jobs.values().find(({ applyTypes }) => applyTypes.join() === 'email')!
  expect((await visit(server, `/jobs/${id}`)).text).toContain(
    `/dashboard/jobs?from=seo&viewJob=${id}`,
  )
})
