import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { usePhoneBinding } from './use-phone-binding'

const onBound = vi.fn<() => void>()

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  vi.spyOn(console, 'error').mockReturnValue()
})

function begin(answer: (request: SentRequest) => Response) {
  fakeNetwork(answer)
  const binding = usePhoneBinding(onBound)
  Object.assign(binding.form, { phone: '13712345678', code: '1234' })
  return binding
}

it.each([
  [45, 45],
  ['12.3', 13],
  [undefined, 0],
  [0, 0],
  [-5, 0],
])('waits as long as the server says: retryAfter %s', async (retryAfter, expected) => {
  const binding = begin(() => refused(429, { message: '太频繁', retryAfter }))
  await binding.sendCode()
  expect(binding.error.value).toBe('太频繁')
  expect(binding.secondsLeft.value).toBe(expected)
})

it('keeps the login when the code is wrong, whatever status says so', async () => {
  let isWrong = true
  const binding = begin(({ path }) => {
    if (path === '/user/info') return answered({ user: { uid: 7, phone: '13712345678' } })
    return isWrong ? refused(401, { message: '验证码不正确' }) : answered()
  })
  await binding.bind()
  expect(binding.error.value).toBe('验证码不正确')
  expect(useUserStore().token).toBe('mine')
  expect(onBound).not.toHaveBeenCalled()

  isWrong = false
  await binding.bind()
  expect(onBound).toHaveBeenCalledTimes(1)
  expect(useUserStore().userInfo?.phone).toBe('13712345678')
})
