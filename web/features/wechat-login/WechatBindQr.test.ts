import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import WechatBindQr from './WechatBindQr.vue'

afterEach(() => void vi.useRealTimers())

const secret = 'a'.repeat(43)

it('binds as soon as the code is scanned, and lets a failed binding be tried again', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  let isRefused = true
  fakeNetwork(({ path }) => {
    if (path === '/wechat/binding/qr/status') return answered({ status: 'SCANNED' })
    if (path === '/wechat/binding/qr/confirm') {
      return isRefused ? refused(409, { message: '该微信已绑定其他账号' }) : answered()
    }
    const qrUrl = 'https://a.example/qr'
    return answered({ id: secret, pollSecret: secret, qrUrl, expiresAt: '2026-01-01' })
  })
  const panel = mount(WechatBindQr, { props: { phone: '138****8000' } })
  await vi.advanceTimersByTimeAsync(1_000)
  expect(panel.find('img').attributes('src')).toBe('https://a.example/qr')

  await vi.advanceTimersByTimeAsync(1_500)
  expect(panel.get('[role=alert]').text()).toBe('该微信已绑定其他账号')
  expect(panel.emitted('done')).toBeUndefined()

  isRefused = false
  await panel.get('button').trigger('click')
  await vi.advanceTimersByTimeAsync(100)
  expect(panel.emitted('done')).toHaveLength(1)
  expect(panel.emitted('busy')).toEqual([[true], [false], [true], [false]])
})
