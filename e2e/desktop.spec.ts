import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect } from '@playwright/test'
import { test as base } from './client-test'
import { killClients, openClient, spawnClient } from './desktop'

const test = base.extend<{
  serve: (answer: RequestListener) => Promise<string>
}>({
  serve: async ({}, use) => {
    const servers: ReturnType<typeof createServer>[] = []
    await use(async (answer) => {
      const server = createServer(answer).listen(0, '127.0.0.1')
      servers.push(server)
      await once(server, 'listening')
      return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
    })
    for (const server of servers) {
      server.closeAllConnections()
      server.close()
    }
  },
})
test.afterEach(killClients)

test('the workbench runs on the client’s own address and reaches the server through it', async ({
  dataDir,
  serve,
}) => {
  const asked: { url?: string; version?: unknown; cookie?: unknown }[] = []
  let sendNext = () => {}
  const api = await serve(({ url, headers }, response) => {
    asked.push({ url, version: headers['x-vandu-desktop-version'], cookie: headers.cookie })
    response.setHeader('set-cookie', 'server=1')
    if (url === '/moved') response.writeHead(302, { location: '/elsewhere' }).end()
    else if (url !== '/events') response.end('{"code":0}')
    else {
      response.writeHead(200, { 'content-type': 'text/event-stream' }).write('data: 1\n\n')
      sendNext = () => response.write('data: 2\n\n')
    }
  })
  const client = await openClient({ VANDU_DESKTOP_DATA_DIR: dataDir, VANDU_DESKTOP_API_BASE: api })
  const inPage = (script: string) =>
    client.ask(({ opened }, given) => opened.workbench.page.run(given), script)

  expect(await client.ask(({ opened }) => opened.workbench.page.url)).toMatch(
    /^vandu:\/\/workbench\//,
  )
  expect(await inPage('[typeof vanduDesktop, vanduDesktop.shellVersion]')).toEqual(['object', 1])
  // A script that got in with somebody else's text stays a text.
  const planted = `new Promise((done) => {
    addEventListener('securitypolicyviolation', () => done(typeof window.wasRun))
    document.body.insertAdjacentHTML('beforeend', '<img src="x:" onerror="wasRun = true">')
  })`
  expect(await inPage(planted)).toBe('undefined')
  const answer = await inPage(`fetch('/api/user/info').then(async (answer) =>
    [await answer.json(), answer.headers.get('cache-control'), document.cookie])`)
  expect(answer).toEqual([{ code: 0 }, 'no-store', ''])
  expect(asked.find(({ url }) => url === '/user/info')).toEqual({
    url: '/user/info',
    version: expect.stringMatching(/^\d+\.\d+/),
    cookie: undefined,
  })
  expect(
    await inPage(
      `fetch('/api/moved').then(async (answer) => [answer.status, await answer.json()])`,
    ),
  ).toEqual([502, { code: 502, message: '线上服务暂时无法连接，请稍后重试' }])

  await inPage(`fetch('/api/events').then(({ body }) => {
    window.events = body.pipeThrough(new TextDecoderStream()).getReader()
  })`)
  const nextEvent = () => inPage('window.events.read().then(({ value }) => value)')
  expect(await nextEvent()).toBe('data: 1\n\n')
  sendNext()
  expect(await nextEvent()).toBe('data: 2\n\n')
  expect(await client.quit()).toBe(0)
})

test('tasks are there again after a restart, each in storage apart from the workbench', async ({
  dataDir,
  serve,
}) => {
  const api = await serve((_request, response) => response.writeHead(401).end('{"code":401}'))
  const site = await serve(({ url }, response) => {
    response
      .setHeader('set-cookie', 'session=1')
      .setHeader('content-type', 'text/html; charset=utf-8')
    response.end(`<title>招聘官网</title><h1>${url}</h1>`)
  })
  const env = { VANDU_DESKTOP_DATA_DIR: dataDir, VANDU_DESKTOP_API_BASE: api }
  const first = await openClient({ ...env, VANDU_DESKTOP_INITIAL_URL: `${site}/jobs` })
  const inTab = (script: string) =>
    first.ask(({ state }, given) => [...state.tabs.values()][0]?.view.page.run(given), script)
  await expect.poll(() => inTab('document.title')).toBe('招聘官网')
  expect(await inTab('[document.cookie, typeof vanduDesktop]')).toEqual(['session=1', 'undefined'])
  const conversation = await first.ask(({ control }) => control.newConversation().id)

  await first.ask(({ opened }) => opened.window.hide())
  expect(await once(spawnClient(env), 'exit')).toEqual([0, null])
  await expect.poll(() => first.ask(({ opened }) => opened.window.visible)).toBe(true)
  expect(await first.quit()).toBe(0)

  const again = await openClient(env)
  const tasks = await again.ask(({ state }) =>
    [...state.tasks.values()].map(({ id, kind }) => ({ id, kind })),
  )
  expect(tasks).toEqual([
    { id: expect.any(String), kind: 'application' },
    { id: conversation, kind: 'conversation' },
  ])
  expect(await again.quit()).toBe(0)
})
