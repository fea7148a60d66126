import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, describe, expect, it } from 'vitest'
import { WebSocket } from 'ws'
import { createLocalServer, type LocalServerOptions } from './index'

const web = mkdtempSync(join(tmpdir(), 'lanzhou-web-'))
mkdirSync(join(web, 'assets'))
writeFileSync(join(web, 'index.html'), '<title>岚舟求职</title>')
writeFileSync(join(web, 'assets/app-1a2b.js'), 'export {}')
afterAll(() => rmSync(web, { recursive: true }))

const running: { close(): Promise<void> }[] = []
afterEach(async () => {
  await Promise.all(running.splice(0).map((server) => server.close()))
})

async function start(options: LocalServerOptions = {}) {
  const server = createLocalServer({ web, ...options })
  running.push(server)
  const base = await server.listen()
  return { ...server, base }
}

const asPage = { headers: { Accept: 'text/html,*/*' } }
const asCall = { headers: { Accept: 'application/json, text/plain, */*' } }

describe('addresses', () => {
  it.each([
    ['/', asPage, 200, 'text/html', 'no-cache'],
    ['/dashboard/jobs?q=a.b', asPage, 200, 'text/html', 'no-cache'],
    ['/dashboard/jobs', {}, 200, 'text/html', 'no-cache'],
    ['/assets/app-1a2b.js', {}, 200, 'text/javascript', 'immutable'],
    ['/assets/gone.js', {}, 404, 'text/plain', ''],
    ['/..%2f..%2fetc/passwd.txt', {}, 404, 'text/plain', ''],
    ['/api/nothing', asPage, 404, 'application/json', ''],
    ['/nothing/here', asCall, 404, 'application/json', ''],
    ['/__test/clock', asCall, 404, 'application/json', ''],
  ])('%s is answered truthfully', async (path, init, status, type, caching) => {
    const { base } = await start()
    const response = await fetch(base + path, init)
    expect(response.status).toBe(status)
    expect(response.headers.get('Content-Type')).toContain(type)
    expect(response.headers.get('Cache-Control') ?? '').toContain(caching)
  })
})

describe('switches for tests', () => {
  it('refuse, drop and then let pass', async () => {
    const { base, switches } = await start()
    switches.next({ path: '/user/*', refuse: { status: 503, message: '维护中' } })
    switches.next({ path: '/user/info', method: 'get', drop: true })
    const refused = await fetch(`${base}/api/user/info`)
    expect(refused.status).toBe(503)
    expect(await refused.json()).toEqual({ code: 503, message: '维护中', success: false })
    await expect(fetch(`${base}/user/info`, asCall)).rejects.toThrow('fetch failed')
    expect((await fetch(`${base}/user/info`, asCall)).status).toBeLessThan(500)
  })
})

it('relays to a real server, event stream included', async () => {
  const real = await start()
  const { uid } = real.accounts.add()
  const token = real.accounts.signIn(uid)
  const { base } = await start({ upstream: `${real.base}/api/` })
  expect((await fetch(`${base}/api/sse?token=wrong`)).status).toBe(401)

  const stream = await fetch(`${base}/api/sse?token=${token}`)
  await expect.poll(() => real.events.listenerCount(uid)).toBe(1)
  real.events.publish(uid + 1, 'notice', 'CREATED', 'of another')
  real.events.publish(uid, 'apply:12', 'REVIEW_READ')
  real.events.endFor(uid)
  const sent = '{"channel":"apply:12","event":"REVIEW_READ","payload":{}}'
  expect(await stream.text()).toBe(`: open\n\ndata: ${sent}\n\n`)
})

it('hands a task’s browser on from a real server as well', async () => {
  const real = await start()
  const { base } = await start({ upstream: `${real.base}/api/` })
  const address = `${base.replace('http', 'ws')}/api/apply/tasks/1/browser/page?token=wrong`
  const socket = new WebSocket(address)
  const said = new Promise((resolve) =>
    socket.once('message', (data: Buffer) => resolve(data.toString())),
  )
  expect(await said).toContain('登录已过期')
  expect(await new Promise((resolve) => socket.once('close', resolve))).toBe(1008)
})

it.each([undefined, 'http://127.0.0.1:9/api'])(
  'survives what a page of anybody’s may ask for, with the server %s behind it',
  async (upstream) => {
    const { base } = await start({ upstream })
    const socket = new WebSocket(`${base.replace('http', 'ws')}//`)
    await new Promise((resolve) => socket.once('error', resolve))
    expect((await fetch(base)).status).toBeGreaterThan(0)
  },
)

it('fails loudly when an answer has drifted from its record', async () => {
  const printed: string[] = []
  const { app, state } = createLocalServer({ log: (line) => void printed.push(line) })
  state.jobs.set(1, { id: 1 } as never)
  const response = await app.request('/api/job-hall/public/jobs/1')
  expect(response.status).toBe(500)
  expect(printed.join()).toContain('→ at title')
})
