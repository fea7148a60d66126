import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { reportTodoCount } from './use-todos'

afterEach(() => void vi.unstubAllGlobals())

it('gives the desktop client a number that it takes, and none in the end', async () => {
  const setTodoCount = vi.fn<(count: number | null) => Promise<null>>()
  setTodoCount.mockRejectedValue(new Error('no window'))
  vi.stubGlobal('vanduDesktop', { setTodoCount })
  const count = ref(0)
  const scope = effectScope()
  scope.run(() => reportTodoCount(() => count.value))
  count.value = 1000
  await nextTick()
  scope.stop()
  expect(setTodoCount.mock.calls).toEqual([[0], [999], [null]])
})
