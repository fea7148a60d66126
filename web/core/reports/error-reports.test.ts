import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { ApiError } from '@/web/core/api/api-error'
import { ClientErrorReport } from '@/web/model/usage/client-error-report'
import { createErrorReports, errorText, reportedPage } from './error-reports'

const requests: { url: string; report: ClientErrorReport; keepalive?: boolean }[] = []

beforeEach(() => {
  requests.length = 0
  vi.stubGlobal('fetch', async (url: string, init: { body: string; keepalive: boolean }) => {
    const report = ClientErrorReport.parse(JSON.parse(init.body))
    requests.push({ url, report, keepalive: init.keepalive })
    throw new Error('the network is gone too')
  })
})

function install({ reloading = false, app = createApp({}) } = {}) {
  const reports = createErrorReports({
    isChunkReloading: () => reloading,
    reloadOnChunkError: (error) => String(error).includes('dynamically imported module'),
  })
  const stop = reports.installErrorReporting(app, () => 42)
  return { ...reports, [Symbol.dispose]: stop }
}

const fail = (error: unknown, parts: ErrorEventInit = {}) =>
  window.dispatchEvent(new ErrorEvent('error', { error, ...parts }))

test('an error reaches the server once, with its share token masked', () => {
  using _ = install()
  const error = new Error('Cannot open /apply-share/s3cret/x')
  error.stack = 'at https://a.example/apply-share/s3cret:1:2'
  for (let i = 0; i < 50; i++) fail(error, { filename: '/assets/a.js', lineno: 3, colno: 4 })

  expect(requests).toHaveLength(1)
  expect(requests[0]).toMatchObject({
    url: '/api/monitor/client-error',
    keepalive: true,
    report: {
      kind: 'error',
      message: 'Error: Cannot open /apply-share/:token/x',
      source: '/assets/a.js:3:4',
      uid: 42,
    },
  })
  expect(JSON.stringify(requests)).not.toContain('s3cret')
})

test('a failing page sends ten different errors at most', () => {
  using _ = install()
  for (let i = 0; i < 11; i++) fail(new Error(`fault ${i}`))
  expect(requests).toHaveLength(10)
})

test.each([
  ['a request that never arrived', new ApiError('网络连接失败', { kind: 'network' })],
  ['page code that a new build replaced', new TypeError('dynamically imported module')],
  ['scripts of the WeChat browser', new Error('WeixinJSBridge is not defined')],
  ['scripts of the WeChat browser', { serviceId: 'x', name: 'onClose' }],
])('is quiet about %s', (_what, error) => {
  using _ = install()
  fail(error)
  expect(requests).toHaveLength(0)
})

test('nothing is reported once the page is being loaded anew', () => {
  using _ = install({ reloading: true })
  fail(new Error('late'))
  expect(requests).toHaveLength(0)
})

test('errors of components name the component and stay in the console', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const app = createApp({
    name: 'BrokenCard',
    setup() {
      throw new Error('no card')
    },
    render: () => null,
  })
  using _ = install({ app })
  app.mount(document.createElement('div'))
  expect(requests[0]?.report).toMatchObject({ kind: 'component', message: 'Error: no card' })
  expect(requests[0]?.report.source).toMatch(/^BrokenCard · /)
  expect(log).toHaveBeenCalled()
})

test('a request that never arrived is reported once, without ids', () => {
  using reports = install()
  const failure = { method: 'get', online: true, elapsedMs: 10_400, retries: 2 }
  reports.reportNetworkFailure({ ...failure, url: '/apply/tasks/123/messages' })
  reports.reportNetworkFailure({ ...failure, url: '/apply/tasks/124/messages' })
  expect(requests).toHaveLength(1)
  expect(requests[0]?.report).toMatchObject({
    kind: 'network',
    message: '接口无响应 GET /apply/tasks/:id/messages',
    source: 'online=true elapsed=10400ms retries=2',
  })
})

test('the page is reported without a query that holds a secret', () => {
  const page = (pathname: string) => reportedPage({ pathname, search: '?a=1' })
  expect(page('/dashboard/jobs')).toBe('/dashboard/jobs?a=1')
  expect(page('/apply-share/s3cret')).toBe('/apply-share/:token')
  expect(page('/wechat/confirm')).toBe('/wechat/confirm')
  expect(page('/wechat/entry')).toBe('/wechat/entry')
})

test('anything thrown has a text', () => {
  const circle: Record<string, unknown> = {}
  circle['self'] = circle
  expect(errorText({ code: 7 })).toBe('{"code":7}')
  expect(errorText(undefined)).toBe('undefined')
  expect(errorText(circle)).toBe('[object Object]')
})
