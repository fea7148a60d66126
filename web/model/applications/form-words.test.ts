import { expect, test } from 'vitest'
import { isDoor, isPromise, letsIn, sendsCode } from './form-words'

test.each([
  ['本人承诺以上内容属实', false, true],
  ['我已阅读并同意《隐私政策》', false, true],
  ['I certify that the information is true and complete', false, true],
  ['同意将简历推荐给其他部门', false, false],
  ['同意将简历推荐给其他部门', true, true],
  ['受过纪律处分', true, false],
  ['保证每周到岗四天', false, false],
  ['参加过真实项目', false, false],
])('%s, to be ticked: %s, is a promise: %s', (name, isRequired, is) => {
  expect(isPromise(name, isRequired)).toBe(is)
})

test.each([
  [['获取验证码', '登 录'], [], true],
  [['Sign in'], [], true],
  [['进入系统'], [], true],
  [['获取验证码', '提交申请'], [], false],
  [['登录', '下一步'], [], false],
  [['确定'], ['短信登录 - 校园招聘'], true],
  [['确定'], ['校园招聘'], false],
  [['确定'], ['登录', '验证后即投递你的简历'], false],
])('%j on a page that says %j let somebody in: %s', (buttons, texts, is) => {
  expect(isDoor(buttons, texts)).toBe(is)
})

test('a button that does more than let somebody in is none of a login', () => {
  const buttons = ['登录', '确定', '登录并申请', '注册并投递']
  expect(buttons.filter((one) => letsIn(one))).toEqual(['登录'])
})

test.each([
  ['获取验证码', false, true],
  ['发送', true, true],
  ['发送', false, false],
  ['提交', true, false],
])('%s, beside the field of a code: %s, has it sent: %s', (name, isBeside, is) => {
  expect(sendsCode(name, isBeside)).toBe(is)
})
