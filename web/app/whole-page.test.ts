import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import { publicSitePages } from '@/web/features/public-site/routes'
import { holdInput } from './held-input'
import { publicPaths, renderInto } from './public-renderer'
import { startApp } from './start'
import { takeOver, type WholePage } from './whole-page'

let close = () => {}
afterEach(() => {
  close()
  delete window.wholePage
  vi.restoreAllMocks()
})

/** The page as it is delivered; answers what starts the application behind it. */
async function deliver(path: string, query = '') {
  fakeNetwork(() => answered({ id: '1' }))
  document.body.innerHTML = '<div id="app"></div>'
  await renderInto(document, path)
  history.replaceState(null, '', path + query)
  const input = holdInput(() => {})
  return () =>
    new Promise<Router>((resolve) => {
      const handOver: WholePage['handOver'] = async (hydrate) => {
        await input.handOver(hydrate)
        await flushPromises()
        resolve(router)
      }
      window.wholePage = { handOver, stay: () => {} }
      const { app, router } = startApp('#app', {
        ...publicSitePages,
        login: publicSitePages.notFound,
      })
      close = () => app.unmount()
    })
}
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!

test.each(publicPaths)('the application finds %s as it draws it', async (path) => {
  const warn = vi.spyOn(console, 'warn')
  const start = await deliver(path)
  const title = find('h1')
  await start()
  expect(warn.mock.calls.filter(([said]) => /hydrat/i.test(said))).toEqual([])
  expect(find('h1')).toBe(title)
})

test('what was typed, opened and sent before the application came is not lost', async () => {
  const start = await deliver('/guides', '?category=interview&sort=updated')
  const field = find('[type=search]') as HTMLInputElement
  field.value = '自我介绍'
  find('[aria-controls=mobile-menu]').click()
  expect(find('#mobile-menu').style.display).toBe('')
  find('form [type=submit]').click()
  expect(find('form').getAttribute('aria-busy')).toBe('true')
  const router = await start()
  expect(router.currentRoute.value.query).toEqual({
    category: 'interview',
    sort: 'updated',
    q: '自我介绍',
  })
  expect(field.value).toBe('自我介绍')
})

test('a page whose code did not come stays, and is taken over at the next try', async () => {
  const component = vi.fn<() => Promise<object>>().mockRejectedValueOnce(new Error('offline'))
  component.mockResolvedValue({ render: () => null })
  const routes = [{ path: '/', component }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  const stay = vi.fn<WholePage['stay']>()
  const mount = vi.fn<() => void>()
  void takeOver({ handOver: (hydrate) => hydrate(), stay }, router, mount)
  await router.push('/').catch(() => {})
  await flushPromises()
  expect(mount).not.toHaveBeenCalled()
  stay.mock.calls[0]![0]()
  await flushPromises()
  expect(mount).toHaveBeenCalledOnce()
})
