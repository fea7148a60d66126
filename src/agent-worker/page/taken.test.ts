import { expect, it, vi } from 'vitest'
import type { PageScripts } from './scripts'
import { createTaken } from './taken'

it('says what a list for one answer shows that was given two', () => {
  const taken = createTaken(vi.fn<() => void>() as unknown as PageScripts)
  taken.forget()
  taken.note({ ref: '1', text: '杭州' })
  taken.note({ ref: '2', text: '上海' })
  expect(taken.whyNot('上海').message).toBe('选择后显示为「上海」')
})
