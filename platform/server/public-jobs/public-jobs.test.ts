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
