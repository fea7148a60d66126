import { expect, it } from 'vitest'
import { captionOf } from './form-captions'
import { isSamePlace } from './form-places'

it.each([
  ['老师您好！请问您的姓名是？', '姓名'],
  ['您的最高学历是', '最高学历'],
])('reads what 「%s」 asks for: %s', (name, asked) => expect(captionOf(name)).toBe(asked))

it('leaves out how an answer begins', () => {
  expect(captionOf('* GitHub / Gitee 地址 https://')).toBe('GitHub/Gitee地址')
})

it.each([
  ['你叫什么', '姓名'],
  ['留个手机号', '手机号码'],
  ['你电话是多少？', '手机号码'],
  ['在哪儿念书的？', '毕业院校'],
  ['学的啥专业', '专业'],
  ['你是哪里人', '籍贯'],
  ['现在住哪儿', '现居城市'],
])('asks by 「%s」 what others call %s', (name, usual) => {
  expect(isSamePlace(name, usual)).toBe(true)
})
