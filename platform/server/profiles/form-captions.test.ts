import { expect, it } from 'vitest'
import { captionOf, writtenFor } from './form-captions'
import { isSamePlace } from './form-places'

it.each([
  ['期望月薪（元）', '15k', '15000'],
  ['期望年薪（万元）', '10万左右', '10'],
  ['期望年薪（万元（税前））', '15', '15'],
  ['期望月薪（元）', '12', '12000'],
  ['期望薪资（K）', '12', '12'],
  ['紧急联系人', '我妈，韦丽芳', '韦丽芳'],
  ['家长姓名', '韦建国（我爸）', '韦建国'],
  ['希望在哪里工作', '上海吧', '上海'],
  ['体重(kg)', '130斤', '65'],
  ['体重', '65公斤', '65'],
  ['身高（cm）', '1米75', '175'],
  ['可实习几个月', '半年', '6'],
  ['可实习几个月', '两个月吧', '2'],
  ['自我介绍', '做事踏实，就这样吧', '做事踏实，就这样吧'],
  ['通讯地址', '辽宁省大连市甘井子区凌海路1号', '辽宁省大连市甘井子区凌海路1号'],
  ['工作单位', '蓝鲸网吧', '蓝鲸网吧'],
  ['半山书吧的开始时间', '2025-06吧', '2025-06'],
  ['工作单位', '就业指导中心', '就业指导中心'],
])('writes for 「%s」 what is meant by 「%s」', (name, said, written) => {
  expect(writtenFor(name, said)).toBe(written)
})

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
