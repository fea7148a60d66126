import { mkdtempSync, rmSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, it, vi } from 'vitest'
import { createClock } from '@/platform/server/clock'
import { testServer } from '@/platform/server/test-client'
import { questionCalls } from '@/web/model/calls/questions'
import { reportCalls } from '@/web/model/calls/reports'

const SECOND = 1000
const NEWCOMER = '13712345678'
const order = { companies: ['青禾科技'], positions: ['前端开发'] }

async function open(phone?: string, options = {}) {
  const server = testServer(options)
  const token = await server.signIn(phone)
  return { server, token, reports: server.apiOf(reportCalls, token) }
}

it('makes a report in visible steps and waits for a profile with content', async () => {
  const { server, reports } = await open(NEWCOMER)
  const { reportId } = await reports.create({ body: order })
  const seen = new Set<string>()
  for (let n = 0; n < 60; n++) {
    const { stage, progress } = await reports.progress({ reportId })
    seen.add(`${stage} ${progress}`)
    server.clock.advance(SECOND)
  }
  const texts = [...seen].join('\n')
  for (const text of ['crawling 找到 4 篇', 'processing_articles 处理文章 3/9', '基础报告摘要']) {
    expect(texts).toContain(text)
  }
  const detail = await reports.read({ reportId })
  expect(detail).toMatchObject({
    processingStatus: 'COMPLETED',
    processingStage: 'waiting_personalization',
  })
  expect([detail.articles.length, detail.objectiveQuestions.length]).toEqual([9, 13])
  await expect(reports.personalize({ reportId, body: {} })).rejects.toMatchObject({ status: 400 })
})

it('fits a report to a profile, and goes on where it was stopped', async () => {
  const { server, reports } = await open()
  const { items } = await reports.list()
  const { reportId } = items.find((one) => one.processingStage === 'waiting_personalization')!
  await reports.personalize({ reportId, body: {} })
  server.clock.advance(6 * SECOND)
  expect(await reports.progress({ reportId })).toMatchObject({ progress: '正在生成自我介绍...' })
  await reports.cancel({ reportId })
  server.clock.advance(60 * SECOND)
  expect(await reports.progress({ reportId })).toMatchObject({ status: 'CANCELED' })
  await reports.resume({ reportId, body: {} })
  expect(await reports.progress({ reportId })).toMatchObject({ progress: '正在生成自我介绍...' })
  server.clock.advance(60 * SECOND)
  const detail = await reports.read({ reportId })
  expect(detail.selfIntroduction).toContain('林一舟')
  expect(detail.projects).toHaveLength(2)
  await expect(reports.resume({ reportId, body: {} })).rejects.toMatchObject({ status: 409 })
})

it('keeps a finished report readable, for visitors too, until a new one is whole', async () => {
  const { server, reports } = await open()
  const { items } = await reports.list()
  const { reportId } = items.find((one) => one.processingStage === 'completed')!
  const visitor = server.apiOf(reportCalls, '')
  const linkId = (await reports.share({ reportId })).publicUrl.split('/').at(-1)!
  const readBoth = async () => {
    const { articles, summary, selfIntroduction } = await reports.read({ reportId })
    const seen = await visitor.readShared({ reportId: linkId })
    expect(seen).toMatchObject({ processingStatus: 'COMPLETED', summary, selfIntroduction })
    return { articles, summary, selfIntroduction }
  }
  const before = await readBoth()
  expect(before.selfIntroduction).toContain('林一舟')

  await reports.refresh({ reportId, body: {} })
  for (const seconds of [1, 5, 9, 6]) {
    server.clock.advance(seconds * SECOND)
    expect(await readBoth()).toEqual(before)
  }
  await reports.cancel({ reportId })
  expect(await readBoth()).toEqual(before)
  expect(await reports.progress({ reportId })).toMatchObject({ status: 'CANCELED' })
  await reports.resume({ reportId, body: {} })
  server.clock.advance(60 * SECOND)
  expect(await reports.progress({ reportId })).toMatchObject({ status: 'COMPLETED' })
  await readBoth()
})

it('shows by a link no more than it was made for, until its owner ends it', async () => {
  const { server, reports } = await open()
  const { items } = await reports.list()
  const { reportId } = items.find((one) => one.processingStage === 'waiting_personalization')!
  const visitor = server.apiOf(reportCalls, '')
  const share = async () => (await reports.share({ reportId })).publicUrl.split('/').at(-1)!
  const link = await share()
  await reports.personalize({ reportId, body: {} })
  server.clock.advance(60 * SECOND)
  expect((await reports.read({ reportId })).selfIntroduction).toContain('林一舟')
  const seen = await visitor.readShared({ reportId: link })
  expect(seen.articles.length).toBeGreaterThan(0)
  expect(JSON.stringify(seen)).not.toMatch(/林一舟|江州大学/)

  await reports.endSharing({ reportId })
  await expect(visitor.readShared({ reportId: link })).rejects.toMatchObject({ status: 404 })
  const whole = await visitor.readShared({ reportId: await share() })
  expect(whole.selfIntroduction).toContain('林一舟')
})

it.each([
  ['青禾科技', /^青禾科技的 1 篇面经写到 3 轮面试。其他公司/],
  ['海棠银行', /^海棠银行的 1 篇面经写到 2 轮面试。其他公司/],
  ['招商银行', /^没有找到招商银行的面经。其他公司的 9 篇同类面经写到 2 到 3 轮面试，仅供参考。/],
])('tells what is known of %s from what others told', async (company, overview) => {
  const { server, reports } = await open(NEWCOMER)
  const { reportId } = await reports.create({ body: { ...order, companies: [company] } })
  server.clock.advance(60 * SECOND)
  const { summary, articles, expandedCompanies } = await reports.read({ reportId })
  expect(summary?.positionOverview).toMatch(overview)
  const own = articles.filter((one) => one.company === company)
  expect(articles.slice(0, own.length)).toEqual(own)
  expect(expandedCompanies).toEqual(own.map((one) => one.company))
})

it('shows a shared report to visitors until its link runs out', async () => {
  const { server, reports } = await open()
  const { reportId } = (await reports.list()).items.find(
    (one) => one.processingStage === 'completed',
  )!
  const visitor = server.apiOf(reportCalls, '')
  const first = await reports.share({ reportId })
  expect(await reports.share({ reportId })).toEqual(first)
  const linkId = first.publicUrl.split('/').at(-1)!
  const seen = await visitor.readShared({ reportId: linkId })
  expect(seen).toMatchObject({ uid: 0, companies: ['青禾科技'] })
  expect(JSON.stringify(seen)).not.toContain(reportId)
  expect(await visitor.progress({ reportId: linkId })).toMatchObject({ status: 'COMPLETED' })
  for (const id of [reportId, 'null']) {
    await expect(visitor.readShared({ reportId: id })).rejects.toMatchObject({ status: 404 })
    await expect(visitor.progress({ reportId: id })).rejects.toMatchObject({ status: 404 })
  }

  server.clock.advance(31 * 86_400 * SECOND)
  await expect(visitor.readShared({ reportId: linkId })).rejects.toMatchObject({ status: 404 })
  // The owner's login has run out in the meantime, too.
  const owner = server.apiOf(reportCalls, await server.signIn())
  const second = await owner.share({ reportId })
  expect(second.publicUrl).not.toBe(first.publicUrl)
})

it('answers visitors’ questions within the write-ups named', async () => {
  const questions = testServer().apiOf(questionCalls, '')
  const all = await questions.search({ query: { keyword: '闭包', page: 1, pageSize: 50 } })
  expect(all.items).toMatchObject([{ frequency: 3 }])
  const [source] = all.items[0]!.sourceArticleIds
  const one = await questions.search({
    query: { keyword: '闭包', articleIds: [source!], page: 1, pageSize: 50 },
  })
  expect(one.items).toMatchObject([{ frequency: 1, sourceArticleIds: [source] }])
})

const cleanups: (() => unknown)[] = []
afterEach(() => cleanups.splice(0).forEach((clean) => clean()))

it('marks what a stop of the server has interrupted, and resumes from there', async () => {
  const data = mkdtempSync(join(tmpdir(), 'lanzhou-reports-'))
  cleanups.push(() => rmSync(data, { recursive: true }))
  const first = await open(NEWCOMER, { data })
  const { reportId } = await first.reports.create({ body: order })
  first.server.clock.advance(12 * SECOND)
  const { progress } = await first.reports.progress({ reportId })
  await first.server.close()

  const clock = createClock({ startAt: first.server.clock.now(), runs: false })
  const second = testServer({ data, clock })
  const reports = second.apiOf(reportCalls, first.token)
  clock.advance(60 * SECOND)
  expect(await reports.progress({ reportId })).toMatchObject({ status: 'INTERRUPTED' })
  await reports.resume({ reportId, body: {} })
  expect((await reports.progress({ reportId })).progress).toBe(progress)
  expect(progress).toMatch(/^处理文章 [1-9]/)
  await second.close()
})

it('has a configured model write, and keeps what is there when it fails', async () => {
  const told: string[] = []
  const written = {
    summary: {
      positionOverview: '模型写的概述',
      matchAnalysis: '',
      careerProspects: '',
      strengths: [],
      weaknesses: [],
      answerStrategy: '',
    },
    selfIntroduction: '模型写的介绍',
    projects: [],
    subjectiveQAs: [],
    reverseQuestions: ['团队有多少人？'],
  }
  const model: Server = createServer((request, response) => {
    let text = ''
    request
      .on('data', (part) => (text += part))
      .on('end', () => {
        told.push(text)
        const content = `好的：\n${JSON.stringify(written)}`
        response.statusCode = told.length === 1 ? 500 : 200
        response.end(JSON.stringify({ choices: [{ message: { content } }] }))
      })
  })
  await new Promise<void>((done) => model.listen(0, '127.0.0.1', done))
  cleanups.push(() => model.close())
  const { port } = model.address() as { port: number }
  const realModel = { url: `http://127.0.0.1:${port}`, name: 'test' }
  const { server, reports } = await open(undefined, { realModel })
  const { reportId } = await reports.create({ body: order })
  const reaches = (status: string) =>
    vi.waitFor(async () => {
      server.clock.advance(5 * SECOND)
      expect(await reports.progress({ reportId })).toMatchObject({ status })
    }, 10_000)
  await reaches('FAILED')
  await reports.resume({ reportId, body: {} })
  await reaches('COMPLETED')
  expect(await reports.read({ reportId })).toMatchObject(written)
  expect(told).toHaveLength(6)
  expect(told[1]).toContain('江州大学')
  expect(told.join()).not.toContain('13800138000')
})
