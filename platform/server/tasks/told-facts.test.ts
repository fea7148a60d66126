import { expect, it } from 'vitest'
import { factsToldIn } from './told-facts'

const NOW = Date.parse('2027-01-02T09:00:00+08:00')
const profile = {
  basic_info: { name: '周岚', phone_number: '13800138000' },
  job_intentions: [{ expected_start_date: '随时可以', accept_overtime: '接受' }],
}

const called = (...names: string[]) => names.map((name) => ({ name }))
const FIELDS = [
  ...called('沟通协作', '期望月薪', '为什么想来折纸鲸？', '意向城市', '专业'),
  { name: '政治面貌', options: ['中共党员', '中共预备党员', '共青团员'] },
]

it.each<[string, string[]]>([
  ['期望月薪改成2万，微信填 zhou2003', ['期望月薪 2万', '微信 zhou2003']],
  ['可到岗日期改成3月1号', ['可到岗日期 3月1号']],
  ['手机号改成 139 0013 9000', ['手机号 139 0013 9000']],
  ['微信同号', []],
  ['手机号改成 139，身份证号去掉空格', []],
  ['可以出差的，沟通协作给80分', ['出差 是', '沟通协作 80分']],
  ['接受加班', []],
  ['为什么想来改成：喜欢小团队', []],
  ['意向城市改成上海', ['意向城市 上海']],
  ['期望月薪改成面议，继续', ['期望月薪 面议']],
  ['可到岗日期改成随时', []],
  ['自我介绍改成：喜欢前端。', []],
  ['专业改成哲学', []],
  ['改成党员', ['政治面貌 党员']],
  ['继续', []],
])('「%s」 tells the profile %j', (text, told) => {
  expect(
    factsToldIn(text, profile, NOW, FIELDS).map(({ name, value }) => `${name} ${value}`),
  ).toEqual(told)
})

it("keeps a number for its owner where the form asks for somebody else's, too", () => {
  const names = called('紧急联系人电话', '手机号码')
  const [fact] = factsToldIn('电话错了，是13900139000', profile, NOW, names)
  expect(fact).toMatchObject({ name: '手机号码', was: '13800138000' })
})

it.each([
  ['我妈单位改成市二中', '王芳 市二中'],
  ['我妈名字写错了，是王方', '王方 退休'],
  ['母亲姓名及工作单位改成王方 市二中', '王方 市二中'],
  ['不是王芳，是王方', '王方 退休'],
  ['我妈名字改成王方，我妈单位改成市二中', '王方 市二中'],
])('keeps the other thing that a field holds: %s', (text, value) => {
  const known = { supplementary: { content: '母亲姓名及工作单位：王芳 退休' } }
  const told = factsToldIn(text, known, NOW, called('姓名', '母亲姓名及工作单位'))
  expect(told).toEqual([expect.objectContaining({ name: '母亲姓名及工作单位', value })])
})

it('keeps nothing for a name that several fields share', () => {
  const names = called('现居住城市', '期望工作城市')
  expect(factsToldIn('城市：武汉', profile, NOW, names)).toEqual([])
})

it('leaves the towns that a profile names, for each opening has its own', () => {
  const wishes = { basic_info: { expected_work_cities: ['杭州'] } }
  expect(factsToldIn('意向城市改成上海', wishes, NOW, FIELDS)).toEqual([])
})

it('keeps stars beside what a profile says of a skill', () => {
  const skilled = { skills: { languages: ['英语六级 568'] } }
  const [fact] = factsToldIn('英语能力改成4星', skilled, NOW, called('英语能力'))
  expect(fact).toMatchObject({ name: '英语能力（不接受英语六级 568时）', value: '4星', was: '' })
})

it.each([
  ['生日月和日写反了 是5月12', '出生日期 2004-05-12'],
  ['学校写错了，是海棠学院', '学校 海棠学院'],
  ['手机号最后四位是8863', '手机号 13800138863'],
  ['手机号后四位错了，8863', '手机号 13800138863'],
  ['通讯地址门牌号错了，是学府路11号', '通讯地址 江州市学府路11号2栋'],
  ['通讯地址是杭州不是江州', '通讯地址 杭州市学府路1号2栋'],
  ['通讯地址应该是12号', '通讯地址 江州市学府路12号2栋'],
  ['这次手机号写13900139000', undefined],
])('corrects what a profile says, but for one employer: %s', (text, told) => {
  const known = {
    basic_info: {
      date_of_birth: '2004-12-05',
      phone_number: '13800138000',
      detailed_address: '江州市学府路1号2栋',
    },
    education_background: [{ school: '云山大学' }],
  }
  const [fact] = factsToldIn(text, known, NOW, called('学校', '手机号', '出生日期', '通讯地址'))
  expect(fact && `${fact.name} ${fact.value}`).toBe(told)
})
