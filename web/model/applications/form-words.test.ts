import { expect, test } from 'vitest'
import { isDoor, isPromise } from './form-words'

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
  [['获取验证码', '登 录'], true],
  [['Sign in'], true],
  [['获取验证码', '提交申请'], false],
  [['登录', '下一步'], false],
])('%j let somebody in: %s', (buttons, is) => {
  expect(isDoor(buttons)).toBe(is)
})
