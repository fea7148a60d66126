import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import { useNotices } from './use-notices'

it('shows each notice once, one after the other, and tells which was read', async () => {
  const sent: string[] = []
  const notice = (id: number) => ({
    id,
    title: '维护',
    content: '今晚',
    createdAt: '2026-01-01T00:00:00Z',
  })
  fakeNetwork(({ method, path }) => {
    sent.push(`${method} ${path}`)
    return answered(method === 'GET' ? { items: [notice(1), notice(1), notice(2)] } : null)
  })
  const scope = effectScope()
  const { shown, waiting, dismiss } = scope.run(() => useNotices(() => false))!
  await vi.waitFor(() => expect(shown.value?.id).toBe(1))
  expect(waiting.value).toBe(1)
  dismiss()
  expect(shown.value?.id).toBe(2)
  await vi.waitFor(() => expect(sent).toContain('POST /notices/1/read'))
  dismiss()
  expect(shown.value).toBeUndefined()
  scope.stop()
})
