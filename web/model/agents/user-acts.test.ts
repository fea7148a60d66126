import { expect, test } from 'vitest'
import { isUserActionNotice } from './user-acts'

test('only the whole notice counts as the user’s decision', () => {
  expect(isUserActionNotice('用户已点击确认投递，仅确认本次事项')).toBe(true)
  expect(isUserActionNotice('用户已点击确认投递，仅确认本次事项。')).toBe(false)
  expect(isUserActionNotice('用户暂不执行暂存/保存，可继续修改申请内容')).toBe(true)
})
