import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { wireCore } from '@/web/core/wiring'
import { useAccountDeletion } from './use-account-deletion'

const assign = vi.spyOn(location, 'assign').mockReturnValue()

beforeEach(() => {
  assign.mockClear()
  vi.spyOn(console, 'error').mockReturnValue()
  setActivePinia(createPinia())
  const user = useUserStore()
  wireCore({ heldToken: () => user.token, endLogin: user.clearSession })
})

const lost = () => Promise.reject(new TypeError('lost'))

it.each([
  ['deleted', [answered], '/auth?deleted=1'],
  ['deleted, though the answer was lost', [lost, answered], '/auth?deleted=1'],
  ['still there, as far as anybody knows', [lost, lost], undefined],
  ['still there after a refusal', [() => refused(409)], undefined],
])('leaves nothing of an account once it is gone: %s', async (_, answers, expected) => {
  const left = [...answers]
  fakeNetwork(() => left.shift()!())
  useUserStore().setToken('mine')
  sessionStorage.setItem('draft', 'typed')
  const deletion = useAccountDeletion()
  deletion.typed.value = '确认删除'
  await deletion.submit()
  expect(assign.mock.calls[0]?.[0]).toBe(expected)
  expect(sessionStorage.getItem('draft')).toBe(expected ? null : 'typed')
  expect(localStorage.getItem('token')).toBe(expected ? null : 'mine')
  expect(deletion.deleting.value).toBe(Boolean(expected))
})

it('leaves nothing of an account whose end the page learns of later', async () => {
  let isGone = false
  fakeNetwork(() => (isGone ? refused(401) : Promise.reject(new TypeError('lost'))))
  const user = useUserStore()
  user.setToken('mine')
  const deletion = useAccountDeletion()
  deletion.typed.value = '确认删除'
  await deletion.submit()
  expect(assign).not.toHaveBeenCalled()

  isGone = true
  await user.fetchUserInfo({ afresh: true })
  await vi.waitFor(() => expect(assign).toHaveBeenCalledExactlyOnceWith('/auth?deleted=1'))
})
