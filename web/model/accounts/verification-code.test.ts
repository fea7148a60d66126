import { expect, test } from 'vitest'
import { normalizeVerificationCode, saidBeside, toldCode } from './verification-code'

test.each([
  ['【示例】您的验证码是 483 921，5 分钟内有效', '483921'],
  ['12-34 56', '123456'],
  ['123456789012', '12345678'],
  ['验证码123456789012', '12345678'],
  ['码 aB1 2，c', 'aB12c'],
  ['ab-cd ef-gh ij', 'abcdefgh'],
  ['', ''],
])('%j becomes the code %j', (typed, code) => {
  expect(normalizeVerificationCode(typed)).toBe(code)
})

test.each([
  ['483921', '483921'],
  ['是 483 921', '483921'],
  ['【示例】您的验证码是 aB12c，5 分钟内有效', 'aB12c'],
  ['没有收到', undefined],
  ['换成 13900139000 吧', undefined],
  ['我 2027 年毕业，来得及吗', undefined],
])('%j tells the code %j', (text, code) => {
  expect(toldCode(text)).toBe(code)
})

test.each([
  ['验证码 48 39 21，城市改成上海，出差可以', '城市改成上海，出差可以'],
  ['是 483921', ''],
  ['【示例】您的验证码是 483921，5 分钟内有效，请勿泄露', ''],
])('%j says %j beside its code', (text, rest) => {
  expect(saidBeside(text, '483921')).toBe(rest)
})
