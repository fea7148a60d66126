import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/web/core/settings'
import { trackPublicPageView } from './public-page-views'

const site = { ...settings, publicSiteOrigin: settings.siteOrigin, baiduSiteId: 'a'.repeat(32) }
const queue = () => (window as unknown as { _hmt?: unknown[] })['_hmt']

beforeEach(() => {
  vi.spyOn(navigator, 'webdriver', 'get').mockReturnValue(false)
  document.head.innerHTML = '<meta id="ahrefs-analytics">'
  history.replaceState(null, '', '/about')
})
afterEach(() => {
  vi.unstubAllGlobals()
  Reflect.deleteProperty(window, '_hmt')
})

test('counts public pages of the real site once each', () => {
  const append = vi.spyOn(document.head, 'append').mockReturnValue()
  const sendEvent = vi.fn<(name: string) => void>()
  trackPublicPageView('/about/', site)
  trackPublicPageView('/guides', site)
  const scripts = append.mock.calls.map(([script]) => (script as HTMLScriptElement).src)
  expect(scripts).toEqual([`https://hm.baidu.com/hm.js?${site.baiduSiteId}`])
  expect(queue()).toEqual([['_trackPageview', '/guides']])

  vi.stubGlobal('AhrefsAnalytics', { sendEvent })
  document.querySelector('#ahrefs-analytics')!.dispatchEvent(new Event('load'))
  expect(sendEvent).toHaveBeenCalledOnce()
  trackPublicPageView('/', site)
  expect(sendEvent).toHaveBeenCalledTimes(2)
})

test.each([
  ['the workbench', '/dashboard/home', site],
  ['a copy without a public origin', '/about', { ...site, publicSiteOrigin: '' }],
  ['a copy at another origin', '/about', { ...site, publicSiteOrigin: 'https://test.example' }],
])('tells outside services nothing of %s', (_what, path, copy) => {
  trackPublicPageView(path, copy)
  expect(queue()).toBeUndefined()
})

test('nor of the desktop client and of browsers run by programs', () => {
  vi.stubGlobal('vanduDesktop', {})
  trackPublicPageView('/about', site)
  vi.unstubAllGlobals()
  vi.spyOn(navigator, 'webdriver', 'get').mockReturnValue(true)
  trackPublicPageView('/about', site)
  expect(queue()).toBeUndefined()
})
