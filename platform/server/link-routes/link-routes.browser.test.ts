import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { findChromium } from '@/platform/chromium/run-chromium'
import { testServer } from '@/platform/server/test-client'
import { UNNAMED_JOB } from '@/web/model/applications/same-job'
import { positionCalls } from '@/web/model/calls/positions'
import { linkRouteCalls } from '@/web/model/calls/tasks'

const pages: Record<string, string> = {
  form: `<title>前端开发工程师 - 青禾科技校园招聘</title><h1>前端开发工程师</h1>
    <label>姓名<input></label><label>手机号<input></label><label>学校<input></label>`,
  opening: `<title>校招职位 7 - 示例企业校园招聘</title><h1>校招职位 7</h1><p>任职要求：本科</p>
    <a href="/form">申请这个职位</a>`,
  mail: `<title>招聘公告</title><p>江州市图书馆因工作需要，现公开招聘信息技术岗1名。请于2026年12月10日前将
    报名表发送至lib@jz.example，邮件主题注明“应聘岗位+姓名”。</p>`,
  notice: `<title>赤竹半导体2027届校园招聘</title><p>${'赤竹半导体诚聘工程师。'.repeat(40)}</p>
    <p>网申地址：https://hr.chizhu.example/campus</p>`,
  login: `<title>登录</title><h1>登录后继续</h1><input type="tel"><input type="password">
    <button>登录</button><p>任何手机号和至少 6 位的密码都可以登录。</p>`,
  list: `<title>职位列表</title>${[1, 2, 3, 4, 5]
    .map((id) => `<p>工程师 ${id} <a href="/form?${id}">立即申请</a></p>`)
    .join('')}`,
  closed: '<title>青禾科技</title><p>该职位已关闭</p>',
  plain: `<title>穗柚生活校园招聘</title><b>职位详情</b><div style="font-size:20px">营销管培生</div>
    <p>职位介绍</p><p>参与活动</p><p>跟进上市</p><p>单位\t总部</p><p>招聘单位 10 人</p>
    <span style="cursor:pointer">投递职位</span><p>有问题写信给 hi@suiyou.example</p>`,
  late: `<title>加载中</title><body><script>setTimeout(() => {
    document.title = '产品经理 | 海棠银行招聘'
    document.body.innerHTML = '<h1>产品经理</h1><button>立即投递</button>'
  }, 900)</script></body>`,
  frames: `<title>江州机床厂人才招聘</title><frameset cols="20%,*"><frame src="/news">
    <frame src="http://localhost:PORT/part"></frameset>`,
  part: `<h3>机械设计工程师</h3><h2>任职要求</h2><p>本科，机械类专业，能看懂装配图</p>
    <a href="/form"><img alt="在线申请" width="90" height="30"></a>`,
  news: '<title>校园新闻</title><p>运动会圆满结束。</p>',
}
const site = createServer(({ url = '' }, response) => {
  const page = pages[url.slice(1)]
  response.writeHead(page ? 200 : 404, { 'content-type': 'text/html; charset=utf-8' })
  response.end(`<!doctype html>${page?.replace('PORT', new URL(base).port) ?? 'gone'}`)
})
let base = ''
const server = testServer({ chromium: findChromium(process.env.CHROMIUM) })
beforeAll(async () => {
  await new Promise<void>((resolve) => void site.listen(0, '127.0.0.1', resolve))
  base = `http://127.0.0.1:${(site.address() as AddressInfo).port}`
})
afterAll(async () => {
  await server.close()
  site.close()
})

it('finds out what links lead to by opening them', async () => {
  const links = server.apiOf(linkRouteCalls, await server.signIn())
  const expected: Record<string, object> = {
    form: { method: 'web', applyUrl: `${base}/form`, employer: '青禾科技' },
    opening: { method: 'web', employer: '示例企业', jobTitles: ['校招职位 7'] },
    mail: {
      method: 'email',
      emails: ['lib@jz.example'],
      emailSubject: '应聘岗位+姓名',
      employer: '江州市图书馆',
      deadline: '2026-12-10',
    },
    notice: { method: 'web', applyUrl: 'https://hr.chizhu.example/campus' },
    login: { method: 'web', applyUrl: `${base}/login`, jobTitles: [] },
    list: { method: 'failed', reason: expect.stringContaining('岗位列表') },
    closed: { method: 'failed', reason: expect.stringContaining('停止招聘') },
    plain: { method: 'web', employer: '穗柚生活', jobTitles: ['营销管培生'] },
    late: { method: 'web', employer: '海棠银行', jobTitles: ['产品经理'] },
    news: { method: 'failed', reason: '页面里没有找到网申入口或投递邮箱' },
    missing: { method: 'failed', reason: expect.stringContaining('打不开') },
  }
  const urls = [...Object.keys(expected).map((name) => `${base}/${name}`), 'http://127.0.0.1:9/x']
  const ask = async (items: { url: string; taskId?: string }[]) =>
    (await links.resolve({ body: { items } })).items
  const first = await ask(urls.map((url) => ({ url })))
  expect(new Set(first.map(({ state }) => state))).toEqual(new Set(['resolving']))
  const found = await vi.waitFor(
    async () => {
      const now = await ask(first.map(({ url, taskId }) => ({ url, taskId: taskId! })))
      expect(now.every(({ state }) => state === 'resolved')).toBe(true)
      return now
    },
    { timeout: 50_000, interval: 300 },
  )
  for (const [at, route] of Object.values(expected).entries())
    expect(found[at]).toMatchObject(route)
  expect(found.at(-1)).toMatchObject({ method: 'failed' })

  // A client that applies there knows no more than the link.
  const { track } = server.apiOf(positionCalls, await server.signIn())
  const body = { url: `${base}/plain`, title: UNNAMED_JOB, companyName: '127.0.0.1' }
  expect(await track({ body })).toMatchObject({ title: '营销管培生', companyName: '穗柚生活' })
})

it('finds a way in that is a picture within another site’s frame', async () => {
  const links = server.apiOf(linkRouteCalls, await server.signIn())
  const body = { items: [{ url: `${base}/frames` }] }
  const find = async () => (await links.resolve({ body })).items
  await vi.waitFor(
    async () =>
      expect(await find()).toMatchObject([{ method: 'web', jobTitles: ['机械设计工程师'] }]),
    { timeout: 50_000, interval: 300 },
  )
})
