import { expect, test, vi } from 'vitest'
import type { PageLink } from './link'
import { createReview } from './review'
import type { PageScripts } from './scripts'
import { createStir } from './stir'
import type { Touch } from './touch'

test('steps go on where their page can’t be watched any more, and nobody listens to it', async () => {
  const listeners = new Set<unknown>()
  const tab = {
    call: () => Promise.reject(new Error('Inspected target navigated or closed')),
    listen: (hear: unknown) => (listeners.add(hear), () => listeners.delete(hear)),
  }
  const link = { openTab: async () => tab } as unknown as PageLink
  const run = vi.fn<() => Promise<unknown>>(async () => []) as unknown as PageScripts
  const review = createReview(run, { settle: async () => {} } as unknown as Touch, createStir(link))
  await review.begin('1')
  await review.note({ ref: '1', value: '上海', line: 0 })
  expect(await review.end()).toEqual([])
  expect(listeners.size).toBe(0)
})
