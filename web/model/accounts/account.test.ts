import { expect, it } from 'vitest'
import { AccountDeletion, NicknameEdit } from './account'

it.each([
  ['  小舟  ', '小舟'],
  ['舟'.repeat(20), '舟'.repeat(20)],
  ['舟'.repeat(21), '昵称最多 20 个字符'],
  ['   ', '请输入昵称'],
  ['小\t舟', '昵称不能包含换行或控制字符'],
])('reads the nickname %j', (nickName, expected) => {
  const { data, error } = NicknameEdit.safeParse({ nickName })
  expect(data?.nickName ?? error?.issues[0]?.message).toBe(expected)
})

it.each([
  [{ phone: '13800138000' }, true],
  [{ confirmation: '确认注销' }, true],
  [{ confirmation: '确认删除' }, false],
  [{ phone: '13800138000', confirmation: '确认注销' }, false],
  [{}, false],
])('deletes an account upon %j: %s', (given, isEnough) => {
  expect(AccountDeletion.safeParse(given).success).toBe(isEnough)
})
