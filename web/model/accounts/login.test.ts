import { expect, test } from 'vitest'
import { LoginRequest, normalizeLoginCode, SendCodeRequest } from './login'

test.each([
  ['90 87', '9087'],
  ['验证码 9087，5 分钟内有效', '0875'],
  ['90', '90'],
  ['', ''],
])('%j holds the code %j', (typed, code) => {
  expect(normalizeLoginCode(typed)).toBe(code)
})

test.each([
  ['phone', '13800138000', []],
  ['phone', '12800138000', ['手机号格式错误']],
  ['phone', '138 0013 8000', ['手机号格式错误']],
  ['phone', '', ['不能为空']],
  ['email', 'a@lanzhou.example', []],
  ['email', 'a@lanzhou', ['email格式错误']],
])('a code to the %s %j is refused with %j', (subType, sub, messages) => {
  const issues = SendCodeRequest.safeParse({ sub, subType }).error?.issues ?? []
  expect(issues.map((issue) => issue.message)).toEqual(messages)
  expect(issues.every((issue) => issue.path[0] === 'sub')).toBe(true)
})

const login = { sub: '13800138000', subType: 'phone', code: ' 9087 ' }

test('a login drops odd statistics and tidies what was typed', () => {
  const request = LoginRequest.parse({
    ...login,
    inviteCode: ' vd18rp-15 ',
    registrationEntry: 'door',
    anonymousDeviceId: '1234567',
  })
  expect(request).toEqual({ ...login, code: '9087', inviteCode: 'VD18RP-15' })
  expect(LoginRequest.parse({ ...login, inviteCode: '  ' }).inviteCode).toBe('')
})

test.each([
  [{ code: '908' }, '请输入 4 位数字验证码'],
  [{ inviteCode: 'VD18RP-16' }, '邀请码格式不正确，请检查或清空后继续'],
])('a login with %j fails', (change, message) => {
  expect(LoginRequest.safeParse({ ...login, ...change }).error?.issues[0]?.message).toBe(message)
})
