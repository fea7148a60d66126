import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { takePlace, type WholePage } from './whole-page'

test('a page whose successor did not come stays, and gives way at the next try', async () => {
  const component = vi.fn<() => Promise<object>>().mockRejectedValueOnce(new Error('offline'))
  component.mockResolvedValue({ render: () => null })
  const routes = [{ path: '/', component }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  const stay = vi.fn<WholePage['stay']>()
  const mount = vi.fn<() => void>()
  void takePlace({ atRest: async () => {}, stay }, router, mount)
  await router.push('/').catch(() => {})
  await flushPromises()
  expect(mount).not.toHaveBeenCalled()
  stay.mock.calls[0]![0]()
  await flushPromises()
  expect(mount).toHaveBeenCalledOnce()
})
