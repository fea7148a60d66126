import { expect, it } from 'vitest'
import { createFence } from './fence'

it('drops an answer once a newer request, another record or another login overtook it', () => {
  let token = 'a'
  const fence = createFence(() => token)

  const first = fence.enter()
  const beside = fence.join()
  expect([first(), beside()]).toEqual([true, true])

  const second = fence.enter()
  expect([first(), beside(), second()]).toEqual([false, false, true])

  token = 'b'
  expect(second()).toBe(false)
})
