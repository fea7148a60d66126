import { expect, it } from 'vitest'
import { isMobileDevice } from '@/web/core/device-kind'
import { chooseLoginMethod, parseSeoRedirectIntent } from './login-rules'

const desktop = {
  method: null,
  mobile: false,
  userAgent: 'Mozilla/5.0 (X11; Linux)',
  embedded: false,
  hasSeoIntent: false,
}
it.each([
  [{}, 'wechat'],
  [{ mobile: true }, 'phone'],
  [{ mobile: true, method: 'wechat' }, 'wechat'],
  [{ mobile: true, userAgent: 'micromessenger/8' }, 'wechat'],
  [{ mobile: true, hasSeoIntent: true }, 'phone'],
  [{ embedded: true }, 'phone'],
  [{ embedded: true, hasSeoIntent: true }, 'wechat'],
  [{ method: 'sms' }, 'wechat'],
])('opens with the method that suits the device: %j', (setting, method) => {
  expect(chooseLoginMethod({ ...desktop, ...setting })).toBe(method)
})

it('knows a tablet that calls itself a desktop computer', () => {
  expect(isMobileDevice('Mozilla/5.0 (Macintosh)', 5)).toBe(true)
  expect(isMobileDevice('Mozilla/5.0 (Macintosh)', 1)).toBe(false)
  expect(isMobileDevice('Mozilla/5.0 (X11; Linux)', 5, 390)).toBe(true)
})

it.each([
  ['/dashboard/apply-job/12?from=seo', 'job'],
  ['/dashboard/jobs/?from=seo', 'hall'],
  ['/dashboard/apply?from=seo&jobIds=1,2', 'batch'],
  ['/dashboard/apply?from=seo', null],
  ['/dashboard/jobs', null],
  ['//evil.example/dashboard/jobs?from=seo', null],
  ['/dashboard/jobs\\?from=seo', null],
])('recognises the goal of a visitor from the public site: %s', (redirect, intent) => {
  expect(parseSeoRedirectIntent(`?${new URLSearchParams({ redirect }).toString()}`)).toBe(intent)
})
