import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import type { Pages } from './routes/pages'

const sent: SentRequest[] = []
const page =
  (name: string, more = {}) =>
  async () => ({
    default: { name, render: () => name, ...more },
  })
const gone = async () => {
  throw new TypeError('Failed to fetch dynamically imported module: /assets/Old.js')
}
let close = () => {}

/** What a browser does when it loads the page: every module anew, storage as it was left. */
async function openPage(path: string, pages: Pages) {
  close()
  vi.resetModules()
  document.body.innerHTML = '<div id="app"></div>'
  const { startApp } = await import('./start')
  history.replaceState(null, '', path)
  const { app, router } = startApp('#app', pages)
  close = () => app.unmount()
  await router.isReady().catch(() => {})
  await flushPromises()
  return router
}
const events = (name: string) =>
  sent.filter(({ body }) => (body as { eventType?: string } | undefined)?.eventType === name)

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  sent.length = 0
  fakeNetwork((request) => {
    sent.push(request)
    return request.path === '/tracking' ? answered({ id: '1' }) : refused(404)
  })
})
afterEach(() => {
  close()
  vi.restoreAllMocks()
})

test('opens the page, counts a view for each path and none for a changed query', async () => {
  const pages = { login: page('登录'), notFound: page('没有这个页面') }
  const router = await openPage('/auth', pages)
  expect(document.body.textContent).toContain('登录')
  await router.push('/auth?redirect=x')
  expect(events('page_view')).toHaveLength(1)
  await router.push('/nowhere')
  await flushPromises()
  expect(events('page_view').map(({ body }) => body)).toMatchObject([
    { eventPath: '/auth', metadata: { route: 'auth' } },
    { eventPath: '/404', metadata: { route: 'not-found' } },
  ])
}, 30_000)

test('a page whose code was replaced loads anew once, then says so', async () => {
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  await openPage('/auth', { login: gone })
  expect(reload).toHaveBeenCalledOnce()
  expect(sent.filter(({ path }) => path === '/monitor/client-error')).toHaveLength(0)

  await openPage('/auth', { login: gone })
  expect(reload).toHaveBeenCalledOnce()
  await vi.waitFor(() => expect(document.body.textContent).toContain('页面加载失败'))
}, 30_000)

test('a fault in a component reaches the server once, without its secret', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const broken = page('坏了', {
    setup() {
      throw new Error('cannot open /apply-share/s3cret')
    },
  })
  const router = await openPage('/404', { login: broken, notFound: page('没有') })
  await router.push('/auth').catch(() => {})
  await router.push('/404')
  await router.push('/auth').catch(() => {})
  await flushPromises()
  const reports = sent.filter(({ path }) => path === '/monitor/client-error')
  expect(reports.map(({ body }) => body)).toMatchObject([
    { kind: 'component', message: 'Error: cannot open /apply-share/:token' },
  ])
}, 30_000)
