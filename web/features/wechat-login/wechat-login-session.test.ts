import { beforeEach, expect, it, vi } from 'vitest'
import {
  clearWechatLoginSession,
  restoreWechatLoginSession,
  safeAuthPath,
  saveWechatLoginSession,
} from './wechat-login-session'

const KEY = 'vandu_wechat_login_challenge'
const secret = 'a'.repeat(32)
const challenge = { id: secret, pollSecret: secret, qrUrl: 'https://a.example/qr', expiresAt: 'x' }
const saved = { entry: 'qr', challenge, status: 'SCANNED', authPath: '/i/VD1-01?a=1' } as const

beforeEach(clearWechatLoginSession)

it.each([
  ['/auth', true],
  ['/auth?redirect=/dashboard/jobs', true],
  ['/i/VD18RP-15?x=#y', true],
  [`/auth?${'x'.repeat(5_994)}`, true],
  [`/auth?${'x'.repeat(5_995)}`, false],
  ['/auth/', false],
  ['/auth#x', false],
  ['/i/', false],
  ['/i/a/b', false],
  ['/dashboard', false],
  ['https://evil.example/auth', false],
  ['/auth?a=\\b', false],
  ['/auth?a=\nb', false],
  [null, false],
])('returns only to a login page: %s', (path, safe) => {
  expect(safeAuthPath(path)).toBe(safe ? path : '/auth')
})

it('brings back what this tab stored, unless it was tampered with or is over', () => {
  const stored = (change: object) => {
    sessionStorage.setItem(KEY, JSON.stringify({ ...saved, ...change }))
    return restoreWechatLoginSession()
  }
  expect(stored({})).toEqual(saved)
  expect(stored({ authPath: '/dashboard' })?.authPath).toBe('/auth')
  expect(stored({ status: 'CONSUMED' })).toBeNull()
  expect(stored({ challenge: { ...challenge, id: 'a'.repeat(31) } })).toBeNull()
  expect(stored({ entry: 'other' })).toBeNull()
})

it('lasts as long as the page where nothing can be stored', () => {
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  saveWechatLoginSession(saved)
  expect(restoreWechatLoginSession()).toEqual(saved)
  vi.restoreAllMocks()
})
