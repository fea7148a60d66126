import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { type IncomingMessage, type ServerResponse, createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest'
import type { SchemeRequest } from '@/platform/shell'
import { sameWorkbench } from './addresses'
import { type WorkbenchHandlerOptions, createWorkbenchHandler } from './scheme-handler'

const folder = mkdtempSync(join(tmpdir(), 'workbench-'))
const root = join(folder, 'web')
let answer: (request: IncomingMessage, response: ServerResponse) => void = () => {}
let asked: IncomingMessage[] = []
const backend = createServer((request, response) => {
  asked.push(request)
  answer(request, response)
})
let apiBase = ''

beforeAll(async () => {
  mkdirSync(join(root, 'assets'), { recursive: true })
  writeFileSync(join(root, 'index.html'), 'entry page')
  writeFileSync(join(root, 'assets', 'app.js'), 'script')
  writeFileSync(join(root, 'assets', 'logo.PNG'), 'picture')
  writeFileSync(join(folder, 'secret.txt'), 'outside')
  await new Promise<void>((listening) => backend.listen(0, '127.0.0.1', listening))
  apiBase = `http://127.0.0.1:${(backend.address() as AddressInfo).port}/ignored/`
})
afterEach(() => {
  asked = []
})
afterAll(() => {
  backend.closeAllConnections()
  backend.close()
  rmSync(folder, { recursive: true })
})

const ask = (
  url: string,
  request: Partial<SchemeRequest> = {},
  options?: WorkbenchHandlerOptions,
) =>
  createWorkbenchHandler(
    root,
    apiBase,
    fetch,
    options,
  )({
    url,
    method: 'GET',
    headers: new Headers(),
    initiator: 'vandu://workbench',
    signal: new AbortController().signal,
    body: async () => new Uint8Array(),
    ...request,
  })

describe('files', () => {
  const html = 'text/html; charset=utf-8'
  const plain = 'text/plain; charset=utf-8'
  test.each([
    ['/', 200, 'entry page', html],
    ['/dashboard/jobs', 200, 'entry page', html],
    ['/api', 200, 'entry page', html],
    ['/assets/app.js', 200, 'script', 'text/javascript; charset=utf-8'],
    ['/assets/logo.PNG', 200, 'picture', 'application/octet-stream'],
    ['/assets', 200, 'entry page', html],
    ['/assets/gone.js', 404, 'Not found', plain],
    ['/.git/config', 404, 'Not found', plain],
    ['/assets/%2e%2e%2f%2e%2e%2fsecret.txt', 404, 'Not found', plain],
    ['/%00.js', 404, 'Not found', plain],
    ['/%zz', 400, 'Bad path', plain],
  ])('%s answers %i %s', async (path, status, body, type) => {
    const response = await ask(`vandu://workbench${path}`)
    const contentType = response.headers.get('content-type')
    expect([response.status, await response.text(), contentType]).toEqual([status, body, type])
  })

  test('the entry page names the server to its sockets', async () => {
    writeFileSync(join(folder, 'index.html'), '<head></head>')
    const handle = createWorkbenchHandler(folder, apiBase)
    const visit = { url: 'vandu://workbench/', method: 'GET', headers: new Headers() }
    const { signal } = new AbortController()
    const page = await handle({
      ...visit,
      initiator: null,
      signal,
      body: async () => null as never,
    })
    const { origin } = new URL(apiBase)
    expect(await page.text()).toBe(`<head><meta name="socket-base" content="${origin}" /></head>`)
  })

  test('only GET and HEAD, only on the workbench', async () => {
    expect((await ask('vandu://workbench/', { method: 'POST' })).status).toBe(405)
    expect(await (await ask('vandu://workbench/', { method: 'HEAD' })).text()).toBe('')
    expect((await ask('vandu://other/')).status).toBe(404)
    expect((await ask('vandu://name@workbench/')).status).toBe(404)
  })

  test('a file the copy lacks comes from the single files, with the type of its own name', async () => {
    const missing = vi.fn<(relative: string) => Promise<string>>(async () =>
      join(folder, 'secret.txt'),
    )
    const response = await ask('vandu://workbench/resume-fonts/a.ttf', {}, { missing })
    expect(missing).toHaveBeenCalledWith('resume-fonts/a.ttf')
    expect([await response.text(), response.headers.get('content-type')]).toEqual([
      'outside',
      'font/ttf',
    ])
  })
})

describe('the relay', () => {
  test('passes a request on without cookies and keeps the answer’s cookies and caching back', async () => {
    answer = (request, response) => {
      response.setHeader('set-cookie', 'a=1').setHeader('cache-control', 'max-age=9')
      response.setHeader('x-kept', 'yes').writeHead(404)
      request.pipe(response)
    }
    const response = await ask(
      'vandu://workbench/api/user/info?page=2',
      {
        method: 'POST',
        headers: new Headers({ authorization: 'Bearer t', cookie: 'b=2', 'user-agent': 'Page' }),
        body: async () => new TextEncoder().encode('正文'),
      },
      { headers: { 'X-Vandu-Desktop-Version': '1.2.3' } },
    )
    expect([response.status, await response.text()]).toEqual([404, '正文'])
    expect(Object.fromEntries(response.headers)).toMatchObject({
      'cache-control': 'no-store',
      'x-kept': 'yes',
    })
    expect(response.headers.has('set-cookie')).toBe(false)
    expect(asked[0]?.url).toBe('/user/info?page=2')
    expect(asked[0]?.headers).toMatchObject({
      authorization: 'Bearer t',
      'user-agent': 'Page',
      'x-vandu-desktop-version': '1.2.3',
    })
    expect(asked[0]?.headers.cookie).toBeUndefined()
  })

  test('hands events over one by one and ends the request when the page gives it up', async () => {
    let gone = () => {}
    const given = new Promise<void>((resolve) => {
      gone = resolve
    })
    let send: ServerResponse['write'] = () => false
    answer = (_request, response) => {
      response.writeHead(200, { 'content-type': 'text/event-stream' })
      send = response.write.bind(response)
      send('data: 1\n\n')
      response.on('close', gone)
    }
    const leave = new AbortController()
    const response = await ask('vandu://workbench/api/events', { signal: leave.signal })
    const reader = response.body!.pipeThrough(new TextDecoderStream()).getReader()
    expect((await reader.read()).value).toBe('data: 1\n\n')
    send('data: 2\n\n')
    expect((await reader.read()).value).toBe('data: 2\n\n')
    leave.abort()
    await given
    await expect(reader.read()).rejects.toThrow()
  })

  test('a redirect and a dead backend are both 502 with a sentence for the user', async () => {
    answer = (_request, response) => response.writeHead(302, { location: '/login' }).end()
    const failures = [
      await ask('vandu://workbench/api/user/info'),
      await createWorkbenchHandler(
        root,
        'https://127.0.0.1:1',
      )({
        url: 'vandu://workbench/api/x',
        method: 'GET',
        headers: new Headers(),
        initiator: null,
        signal: new AbortController().signal,
        body: async () => new Uint8Array(),
      }),
    ]
    for (const response of failures) {
      expect(response.status).toBe(502)
      expect(await response.json()).toEqual({
        code: 502,
        message: '线上服务暂时无法连接，请稍后重试',
      })
    }
    expect(asked).toHaveLength(1)
  })

  test('answers only the workbench’s own pages, and only paths of the backend', async () => {
    expect(
      (await ask('vandu://workbench/api/x', { initiator: 'https://site.example' })).status,
    ).toBe(403)
    expect((await ask('vandu://workbench/api//evil.example/x')).status).toBe(400)
    expect(asked).toHaveLength(0)
  })

  test('a client that is too old is told, and the page sees the 426', async () => {
    answer = (_request, response) => response.writeHead(426).end()
    const onUpgradeRequired = vi.fn<() => void>()
    const response = await ask('vandu://workbench/api/x', {}, { onUpgradeRequired })
    expect([response.status, onUpgradeRequired.mock.calls.length]).toEqual([426, 1])
  })

  test.each(['http://api.example', 'http://127.0.0.1.example', 'ftp://localhost', 'x'])(
    'is not made for %s',
    (base) => {
      expect(() => createWorkbenchHandler(root, base)).toThrow('后端必须使用 HTTPS')
    },
  )
})

test.each([
  ['vandu://workbench/auth?x=1', 'vandu://workbench/dashboard/jobs', true],
  ['vandu://workbench.evil/', 'vandu://workbench/', false],
  ['https://workbench/', 'vandu://workbench/', false],
  ['https://a.example:444/', 'https://a.example/', false],
  ['vandu://user@workbench/', 'vandu://workbench/', false],
  ['', 'vandu://workbench/', false],
])('%s is the workbench at %s: %s', (value, base, same) => {
  expect(sameWorkbench(value, base)).toBe(same)
})
