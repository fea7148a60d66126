import { expect, it } from 'vitest'
import { createClock } from '@/platform/server/clock'
import { createLocalServer } from '@/platform/server/local-server'
import { MORNING } from '@/platform/server/test-client'
import { JobPreferences } from '@/web/model/jobs/job-preferences'
import { quickProfileToProfile } from '@/web/model/profiles/quick-profile-to-profile'
import { candidateOf } from './candidate'
import { closenessOf, fitOf } from './fit'
import { readMajor } from './guide-reader'
import { canApply } from './obstacles'
import { factsOf } from './person-facts'
import { searchJobs } from './search'
import { readWish } from './wish-reader'

it.each([
  ['想写代码，后台那种', 'Java开发工程师', '运营'],
  ['产品经里', '产品经理', '会计'],
  ['土木转码', '前端开发工程师', '土建工程师'],
  ['不想当快递员，想管仓库', '仓储管培生', '客户服务专员'],
  ['不想下工地，造价之类', '造价工程师', '土建工程师'],
  ['芯片设计', '数字芯片设计工程师', 'UI设计师'],
  ['运营，但不做电商', '内容运营专员', '电商运营专员'],
  ['不想加班的技术岗', 'Java开发工程师', '会计'],
  ['体育老师 健身教练', '课程顾问', '会计'],
  ['外贸，去拉美工作', '外贸专员', 'UI设计师'],
])('understands 「%s」', (wish, meant, other) => {
  const { wanted } = readWish(wish)
  expect([...wanted.keys()]).toContain(meant)
  expect([...wanted.keys()]).not.toContain(other)
})

it('lets one wish stand against what another rules out', () => {
  const wishes = ['造价', '不想去工地']
  const { unwanted } = readWish('不想去工地', wishes)
  expect(unwanted).toContain('土建工程师')
  expect(unwanted).not.toContain('造价工程师')
})

it.each([
  ['伦理学', '项目助理', '硬件工程师'],
  ['国际邮轮乘务管理', '旅游产品策划', '会计'],
  ['植物病理学', '育种研究员', '算法工程师'],
])('takes %s for no major that only sounds like it', (major, leadsTo, other) => {
  const { positions } = readMajor(major)
  expect([...positions.keys()]).toContain(leadsTo)
  expect([...positions.keys()]).not.toContain(other)
})

it.each([
  ['大三在读，本科', { education: 'bachelor', graduationYear: 2028, isStudent: true }],
  ['27届大专', { education: 'college', graduationYear: 2027 }],
  ['本科毕业，研二', { education: 'master', graduationYear: 2028 }],
  ['大专，工作三年', { education: 'college', isStudent: false, yearsOfWork: 3 }],
  ['想考研究生', { education: null, graduationYear: null }],
])('reads degree and year from 「%s」', (told, facts) => {
  expect(factsOf(null, told, MORNING)).toMatchObject(facts)
})

const { state } = createLocalServer({
  clock: createClock({ startAt: MORNING, runs: false }),
  log: () => {},
})

it.each([
  ['会计', '2027届大专', '在老家找个做账的活', /会计|审计|税务|财务/],
  ['护理', '27届，大专', '不想进医院倒班，医药公司也行', /临床|注册|销售|客户|制剂/],
  ['日语', '大四 N1', '用得上日语的工作', /外贸|跨境|海外/],
  ['计算机科学与技术', '本科27届', '', /开发|测试|运维|算法|软件|数据|云|网络/],
  ['动画', '本科，明年毕业', '游戏原画', /设计|剪辑|编导/],
  // Too late for all of them.
  ['物流管理', '2025届本科', '供应链、物流管培生', /供应链|仓储|物流|采购|管培/],
])('puts first what suits somebody of %s, %s: 「%s」', (major, experience, wish, suiting) => {
  const facts = { name: '李雷', phone: '13800138000', school: '某学院', major, experience }
  const preferences = JobPreferences.parse({ positions: wish ? [wish] : [] })
  const person = { id: 1, record: quickProfileToProfile(facts), preferences }
  const candidate = candidateOf(person, MORNING)!
  const query = { sort: 'match', page: 1, size: 5 } as const
  const first = searchJobs(state.jobs.values(), query, MORNING, candidate).jobs.slice(0, 5)
  expect(first.filter(({ categoryL3 }) => !suiting.test(categoryL3!))).toEqual([])
  expect(first.every((job) => canApply(job, candidate))).toBe(true)
  expect(closenessOf(first[0]!, candidate)).toBeGreaterThan(0.5)
})

it('puts what rules somebody out behind the rest of what they search for', () => {
  const facts = {
    name: '李雷',
    phone: '13800138000',
    school: '某学院',
    major: '会计',
    experience: '27届大专',
  }
  const person = { id: 1, record: quickProfileToProfile(facts), preferences: null }
  const candidate = candidateOf(person, MORNING)!
  const query = { q: '银行', matchOrder: 'score', page: 1, size: 5 } as const
  const found = searchJobs(state.jobs.values(), query, MORNING, candidate).jobs
  const isOpen = found.map((job) => canApply(job, candidate))
  expect(isOpen).toContain(true)
  expect(isOpen.lastIndexOf(true)).toBeLessThan(isOpen.indexOf(false))
})

it.each([
  ['护士', /临床监查员和你的意向相近/],
  ['景观设计', /室内设计师和你的意向相近/],
  ['产品经里', /产品经理正是你想找的方向/],
])('says of the first job for 「%s」 what it is', (wish, reason) => {
  const preferences = JobPreferences.parse({ positions: [wish] })
  const candidate = candidateOf({ id: 1, record: null, preferences }, MORNING)!
  const query = { sort: 'match', page: 1, size: 5 } as const
  const [first] = searchJobs(state.jobs.values(), query, MORNING, candidate).jobs
  expect(fitOf(first!, candidate).reason).toMatch(reason)
})
