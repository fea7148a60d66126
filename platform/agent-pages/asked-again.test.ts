import { expect, it } from 'vitest'
import { asksAgain } from './asked-again'

it.each([
  ['确认投递该职位吗？投递后不可修改', true],
  ['Are you sure you want to submit?', true],
  ['您没有附上作品，确定就这样寄出？', true],
  ['投递成功！是否查看投递记录？', false],
  ['是否同时申请其他职位？', false],
  ['本季投递次数已用完，无法继续投递。', false],
  ['90 天内已应聘过，暂不能再次报名', false],
  ['确认将简历一并投递给 3 个相似岗位？', false],
])('takes %j for a question about the form that was to be sent: %s', (text, is) => {
  expect(asksAgain(text)).toBe(is)
})
