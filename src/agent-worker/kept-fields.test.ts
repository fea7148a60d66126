import { expect, it } from 'vitest'
import { createKeptFields, openFields } from './kept-fields'

const viewOf = (fields: { [field: string]: string }, texts: string[] = []) => ({
  url: 'https://site.example/apply',
  title: '',
  openedAt: 1,
  isReady: true,
  isDrawn: true,
  nodes: [
    ...texts.map((name) => ({ role: 'text', name, value: '', states: [] })),
    ...Object.entries(fields).map(([field, value]) => {
      const [ref, name = ''] = field.split(' ')
      return { ref, role: 'textbox', name, value, states: [] }
    }),
  ],
})
const given = new Map(
  [
    ['1', '姓名', '林一舟'],
    ['2', '手机', '13800138000'],
    ['3', '薪资', '15000'],
    ['4', '学校', '江州大学'],
  ].map(([ref = '', name = '', value = '']) => [ref, { name, value, shown: value }]),
)
const whole = {
  '1 姓名': '林一舟',
  '2 手机': '13800138000',
  '3 薪资': '15000',
  '4 学校': '江州大学',
}

it('calls nobody else what has come of a press of its agent', () => {
  const look = createKeptFields()('task')
  look(viewOf(whole), given)
  const told = look(viewOf({ ...whole, '4 学校': '' }), given, true)
  expect(told).toContain('你点击以后')
})

it.each<[string, { [field: string]: string }, string[], string]>([
  ['nothing', whole, [], ''],
  ['how it is written', { ...whole, '2 手机': '138****8000', '3 薪资': '15,000' }, [], ''],
  [
    'a name',
    { ...whole, '1 姓名': '个人简历' },
    [],
    '「姓名」填的是「林一舟」，现在是「个人简历」',
  ],
  [
    'a field that is empty now',
    { ...whole, '4 学校': '' },
    [],
    '「学校」填的是「江州大学」，现在空着',
  ],
  ['an entry that was kept', { ...whole, '4 学校': '' }, ['1. 江州大学'], ''],
  ['the whole page', { '9 姓名': '林父', '10 关系': '父亲' }, [], ''],
  [
    'a page drawn anew',
    { '7 姓名': '林', '8 手机': '13800138000', '9 薪资': '15000', '10 学校': '江州大学' },
    [],
    '「姓名」填的是「林一舟」，现在是「林」',
  ],
])('tells once what has changed since it was filled in: %s', (_, now, texts, told) => {
  const keptOf = createKeptFields()
  const look = keptOf('task')
  expect(look(viewOf(whole), given)).toBe('')
  expect(look(viewOf(now, texts), given).split('\n')[1] ?? '').toBe(told)
  expect(look(viewOf(now, texts), given)).toBe('')
  expect(look(viewOf(whole), given)).toBe('')
})

it('knows an answer that its user has typed into the page', () => {
  const keptOf = createKeptFields()
  const asked = viewOf({ ...whole, '5 微信': '', '6 备注': '' })
  const open = openFields(asked, '「微信」应该怎么填？')
  keptOf('task')(asked, new Map([...given, ...open]))
  const own = new Map<string, string>()
  const told = keptOf('task', own)(
    viewOf({ ...whole, '5 微信': 'lin99', '6 备注': '无' }),
    new Map(),
  )
  expect(told).toContain('「微信」填的是「」，现在是「lin99」')
  expect([...own]).toEqual([['微信', 'lin99']])
})

it('asks about what has changed while the user had the page', () => {
  const keptOf = createKeptFields()
  keptOf('task')(viewOf(whole), given)
  const later = viewOf({ ...whole, '1 姓名': '个人简历' })
  // A correction of the user's is the agent's own change.
  const corrected = new Map([['1', { name: '姓名', value: '个人简历', shown: '个人简历' }]])
  expect(keptOf('task')(later, corrected)).toBe('')
  keptOf('task')(viewOf(whole), given)
  expect(keptOf('task')(later, new Map())).toMatch(/^上次填好以后变了.*\n「姓名」填的是「林一舟」/)
})

it('leaves what its user has changed by hand, and remembers it', () => {
  const keptOf = createKeptFields()
  keptOf('task')(viewOf(whole), given)
  const own = new Map<string, string>()
  const told = keptOf('task', own)(viewOf({ ...whole, '1 姓名': '林舟', '4 学校': '' }), new Map())
  expect(told).toMatch(/^用户自己操作网页以后.*\n「姓名」.*\n「学校」填的是「江州大学」，现在空着/)
  expect([...own]).toEqual([
    ['姓名', '林舟'],
    ['学校', ''],
  ])
})

it('takes a field of another tab for no field that was emptied', () => {
  const look = createKeptFields()('task')
  look(viewOf(whole), given)
  const other = viewOf({ '1 姓名': '', '2 手机': '', '3 薪资': '15000', '4 学校': '江州大学' })
  expect(look({ ...other, openedAt: 2, url: 'https://other.example/' }, given)).toBe('')
  expect(look(viewOf({ ...whole, '1 姓名': '林' }), given)).toContain('「姓名」填的是「林一舟」')
})
