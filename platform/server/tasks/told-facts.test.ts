import { expect, it } from 'vitest'
import { factsToldIn } from './told-facts'

const NOW = Date.parse('2027-01-02T09:00:00+08:00')
const profile = {
  basic_info: { name: '周岚', phone_number: '13800138000' },
  job_intentions: [{ expected_start_date: '随时可以' }],
}

it('corrects what another application has been told', () => {
  const said = (text: string) => {
    const told = ['basic_info.phone_number']
    return factsToldIn(text, profile, NOW, told).map(({ value }) => value)
  }
  expect(said('手机号改成 139 0013 9000')).toEqual(['139 0013 9000'])
  expect(said('姓名改成周澜')).toEqual([])
})

it.each<[string, string[]]>([
  ['期望月薪改成2万，微信填 zhou2003', ['期望月薪 2万', '微信 zhou2003']],
  ['可到岗日期改成3月1号', ['可到岗日期 3月1号']],
  ['手机号改成 139 0013 9000', []],
  ['期望月薪改成面议，继续', ['期望月薪 面议']],
  ['可到岗日期改成随时', []],
  ['自我介绍改成：喜欢前端。', []],
  ['专业改成哲学', []],
  ['继续', []],
])('「%s」 tells the profile %j', (text, told) => {
  expect(factsToldIn(text, profile, NOW).map(({ name, value }) => `${name} ${value}`)).toEqual(told)
})
