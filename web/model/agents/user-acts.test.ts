import { expect, test } from 'vitest'
import { isStoppedByUser, isUserActionNotice, userActs } from './user-acts'

test('only the whole notice counts as the user’s decision', () => {
  expect(isUserActionNotice('用户已点击确认投递，仅确认本次事项')).toBe(true)
  expect(isUserActionNotice('用户已点击确认投递，仅确认本次事项。')).toBe(false)
  expect(isUserActionNotice('用户暂不执行暂存/保存，可继续修改申请内容')).toBe(true)
})

test('an agent that its user has stopped waits for no answer until somebody speaks', () => {
  const stop = { content: { type: 'status', status: 'IDLE', reason: userActs.stop } } as const
  const reply = { content: { type: 'text', text: '继续' } } as const
  expect([[reply, stop], [stop, reply], []].map(isStoppedByUser)).toEqual([true, false, false])
})
