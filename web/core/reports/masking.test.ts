import { expect, test } from 'vitest'
import { detectClientKind } from './client-kind'
import { maskRequestPath, maskShareTokens, sanitizeReferrerUrl } from './masking'
import { normalizeApiPath } from './web-perf'

const uuid = '0b5e1a52-6c1d-4b43-9f4f-2a1d3c4b5e6f'

test.each([
  ['at https://a.example/apply-share/s3cret?x=1)', 'at https://a.example/apply-share/:token?x=1)'],
  ['/Apply/Public-Shares/s3cret/replay', '/Apply/Public-Shares/:token/replay'],
  ['"/apply-share/s3cret"', '"/apply-share/:token"'],
])('masks the share token in %s', (text, masked) => {
  expect(maskShareTokens(text)).toBe(masked)
})

test.each([
  ['/apply/tasks/123/messages?after=5', '/apply/tasks/:id/messages'],
  [`https://a.example/apply/tasks/${uuid}#x`, '/apply/tasks/:id'],
  ['/a/1/2/3', '/a/:id/:id/:id'],
  ['?only=query', '/'],
])('a request path names no record: %s', (url, path) => {
  expect(maskRequestPath(url)).toBe(path)
})

test('samples leave the API base out', () => {
  expect(normalizeApiPath(`/api/apply/tasks/${uuid}`)).toBe('/apply/tasks/:id')
  expect(normalizeApiPath('/apiary')).toBe('/apiary')
})

test.each([
  [
    'https://a.example/apply-share/s3cret?utm_source=%20wechat%20&key=1#top',
    'https://a.example/apply-share/:token?utm_source=wechat',
  ],
  ['https://a.example/x?utm_source=%20', 'https://a.example/x'],
  ['vandu://workbench/dashboard?token=1', 'vandu://workbench/dashboard'],
  ['ftp://a.example/x', undefined],
  ['', undefined],
])('of the referrer %s only the harmless part is kept', (address, kept) => {
  expect(sanitizeReferrerUrl(address)).toBe(kept)
})

test.each([
  ['vandu://workbench/dashboard', 'MacIntel', undefined, 'desktop', 'darwin'],
  ['https://a.example/', 'Win32', '1.2.0', 'desktop', 'win32'],
  ['https://a.example/', 'Linux armv8l', undefined, 'web', 'linux'],
  ['https://a.example/', 'iPhone', undefined, 'web', 'ios'],
])('client at %s on %s', (href, platform, desktopVersion, client, system) => {
  const kind = detectClientKind({ href, platform, desktopVersion, nativeChat: false })
  expect(kind).toEqual({
    client,
    platform: system,
    ...(desktopVersion && { clientVersion: desktopVersion }),
  })
})
