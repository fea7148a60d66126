import { describe, expect, it } from 'vitest'
import {
  answerFor,
  keptAs,
  keptInstead,
  likelyAnswerFor,
} from '@/platform/server/model/user/form-answers'
import { scoreFor } from './exam-scores'
import { factIn, sparesFor, valueAt, withFact } from './facts'
import { OTHER_FACTS } from './form-places'
import { lastingAnswer } from './lasting-answers'
import { makeProfileRecord } from './samples'

const profile = makeProfileRecord({
  job_intentions: [{ expected_monthly_salary: '15k', expected_start_date: '毕业后两周内' }],
  application_preferences: { internship_days_per_week: '4天', accept_transfer: '是' },
  supplementary: { content: '做过两年社团。\n衣服尺码：M' },
})

describe('what a profile says to a form', () => {
  it.each([
    ['* 姓 名', '林一舟'],
    ['出生日期 出生日期，如 2004-05-20', '2004-09-18'],
    ['请输入您的手机号码', '13800138000'],
    ['目前居住城市', '杭州'],
    ['期望工作地点', '杭州、上海'],
    ['期望月薪（元）', '15000'],
    ['期望薪资（K/月）', '15'],
    ['最早可到岗时间', '毕业后两周内'],
    ['每周可实习天数（天）', '4'],
    ['是否服从调剂', '是'],
    ['毕业院校', '江州大学'],
    ['最高学历', '本科'],
    ['语言能力', '英语六级 568'],
    ['获奖情况', '校级一等奖学金（2025-11）'],
    ['衣服尺码', 'M'],
    ['学校和专业', '江州大学 软件工程'],
    ['2. 您的手机号码（用于接收入场短信） *', '13800138000'],
    ['手机 HR 会电话联系', '13800138000'],
    ['你现在住在哪个城市？', '杭州'],
    ['Your full name *', '林一舟'],
    ['Major / field of study', '软件工程'],
    // What only sounds like it.
    ['专业排名', ''],
    ['绩点满分', ''],
    ['联系人电话', ''],
    ['电话和家属关系', ''],
    ['学校所在城市', ''],
    ['证明人电话', ''],
    ['父亲姓名', ''],
    ['目前月薪', ''],
    ['入职时间', ''],
    ['短信验证码', ''],
    ['First name', ''],
    ['姓名 拼音', ''],
  ])('%s: %s', (name, answer) => {
    expect(answerFor(name, profile)).toBe(answer)
  })
})

it('reads off an identity card, and tells what is likely apart from what is said', () => {
  const basic_info = {
    ID_number: '110101200406151224',
    hometown: '湖南省长沙市',
    detailed_address: '陕西省西安市碑林区咸宁西路28号',
  }
  const told = makeProfileRecord({
    basic_info: { name: '周岚', phone_number: '13800000000', ...basic_info },
  })
  expect(['性别', '出生日期', '生源地', '现居城市'].map((name) => answerFor(name, told))).toEqual([
    '女',
    '2004-06-15',
    '',
    '',
  ])
  const likely = ['生源地', '户口所在地', '家庭住址', '现居城市', '民族']
  expect(likely.map((name) => likelyAnswerFor(name, told))).toEqual([
    '湖南省长沙市',
    '湖南省长沙市',
    basic_info.detailed_address,
    '陕西省西安市',
    '',
  ])
})

describe('an answer that other forms will ask for', () => {
  it.each([
    ['现居城市', 'basic_info.current_residence'],
    ['期望月薪（元）', 'job_intentions.expected_monthly_salary'],
    ['身高（cm）', 'basic_info.height_cm'],
    ['是否持有护照', 'supplementary.content'],
    ['为什么选择我们？', undefined],
    ['内推人工号', undefined],
    ['图形验证码', undefined],
  ])('%s is kept as %s', (name, place) => {
    expect(keptAs(name)).toBe(place)
  })

  it('is in the profile from then on, as it was answered last', () => {
    const fact = (name: string) => ({ place: keptAs(name)!, name })
    const answers = { 现居城市: '成都', 到岗时间: '随时', 民族: '汉族', 学历: '硕士', 鞋码: '42' }
    const record = Object.entries(answers).reduce<typeof profile | null>(
      (known, [name, answer]) => withFact(known, fact(name), answer),
      null,
    )!
    for (const [name, answer] of Object.entries(answers)) {
      expect(answerFor(name, record)).toBe(answer)
    }
    const later = withFact(withFact(record, fact('学历'), '本科'), fact('鞋码'), '43')
    expect(['学历', '鞋码'].map((name) => answerFor(name, later))).toEqual(['本科', '43'])
    // Each opening has its own town.
    const towns = ['杭州', '上海'].reduce<typeof profile | null>(
      (known, town) => withFact(known, fact('期望城市'), town),
      null,
    )!
    expect(answerFor('期望城市', towns)).toBe('杭州')
  })

  it('corrects what there is one of, once a form has refused it', () => {
    const said = { basic_info: { date_of_birth: '2004-03', current_residence: '武汉' } }
    const answers = { 出生日期: '2004-03-18', 现居城市: '上海' }
    const record = Object.entries(answers).reduce<typeof profile | null>(
      (known, [name, answer]) => {
        const fact = {
          place: keptInstead(name),
          name: `${name}（不接受${answerFor(name, said)}时）`,
        }
        return withFact(known, fact, answer)
      },
      withFact(
        withFact(null, { place: 'basic_info.date_of_birth', name: '生日' }, '2004-03'),
        { place: 'basic_info.current_residence', name: '现居城市' },
        '武汉',
      ),
    )!
    expect(answerFor('生日', record)).toBe('2004-03-18')
    const day = { place: keptInstead('生日'), name: '生日（不接受2004-03-18时）' }
    expect(withFact(record, day, '18')).toEqual(record)
    expect(answerFor('现居城市', record)).toBe('武汉')
  })

  it('keeps each of several towns that will do, and tells first the one of that very form', () => {
    const spare = (name: string) => ({ place: OTHER_FACTS, name: `${name}（不接受杭州时）` })
    const one = withFact(null, spare('意向城市'), '广州')
    const both = withFact(one, spare('意向工作地'), '上海')
    expect(sparesFor(both, '期望工作地点')).toEqual(['广州', '上海'])
    expect(['意向城市', '意向工作地'].map((name) => factIn(both, spare(name)))).toEqual([
      '广州',
      '上海',
    ])
    expect(withFact(both, spare('意向城市'), '上海')).toEqual(both)
  })
})

it('says of exams and relatives what forms ask, wherever the profile has it', () => {
  const told = makeProfileRecord({
    skills: { languages: ['英语六级 568', '英语四级'] },
    standardized_tests: [{ test_name: '大学英语四级（CET-4）', score: '530' }],
    family_members: [
      { name: '林建国', relationship: '父亲', company: '机械厂', position: '技术员' },
      { name: '周敏', relationship: '母亲', phone: '13900000002' },
    ],
  })
  const asked = {
    'CET-4成绩': '530',
    英语六级成绩: '568',
    雅思成绩: '',
    家庭成员1工作单位及职务: '机械厂 技术员',
    家庭成员2联系电话: '13900000002',
    家庭成员2政治面貌: '',
    家庭成员3姓名: '',
  }
  expect(Object.keys(asked).map((name) => answerFor(name, told))).toEqual(Object.values(asked))
  const said = ['四级530', '530分', '没考'].map((answer) => scoreFor('CET-4成绩', answer))
  expect(said).toEqual(['530', '530', '没考'])
})

it('keeps all of a place of which it has known a part', () => {
  const fact = { place: 'basic_info.hometown', name: '籍贯' }
  const said = ['江苏省南京市玄武区', '浙江杭州', '浙江省杭州市西湖区', '杭州']
  const record = said.reduce<typeof profile | null>(
    (known, one) => withFact(known, fact, one),
    null,
  )
  expect(factIn(record!, fact)).toBe('浙江省杭州市西湖区')
})

it('gives nobody the number of somebody else', () => {
  const own = { name: '周岚', phone_number: '13800000000', emergency_contact: '周江' }
  const contactIn = (basic_info: typeof own & { emergency_contact_number?: string }) =>
    answerFor('紧急联系人及电话', makeProfileRecord({ basic_info }))
  expect(contactIn(own)).toBe('')
  expect(contactIn({ ...own, emergency_contact_number: '13900000001' })).toBe('周江 13900000001')
})

it('tells of a job in words that an employer can read', () => {
  const job = { company: '晨报社', position: '记者', job_description: '采访。' }
  const record = { work_experience: [{ ...job, experience_type: 'internship', industry: '媒体' }] }
  expect(valueAt(record, 'work_experience')).toBe('晨报社 记者：采访。媒体')
})

it('keeps an answer as other forms can read it, and what says more in place of what was refused', () => {
  const now = Date.parse('2027-01-02T09:00:00+08:00')
  const keep = (record: typeof profile, name: string, said: string, isAgain = false) => {
    const place = isAgain ? keptInstead(name, true) : keptAs(name)!
    const fact = { place, name: isAgain ? `${name}（不接受${answerFor(name, record)}时）` : name }
    return withFact(record, fact, lastingAnswer(fact, said, now, record))
  }
  const told = {
    现居城市: '上海吧',
    户口所在地: '同上',
    到岗时间: '随时',
    期望年薪: '大概10万左右',
    '身高(cm)': '1米65',
  }
  const empty = makeProfileRecord({ basic_info: { name: '周岚', phone_number: '' } })
  const first = Object.entries(told).reduce((record, one) => keep(record, ...one), empty)
  const says = (record: typeof profile) => Object.keys(told).map((name) => answerFor(name, record))
  expect(says(first)).toEqual(['上海', '', '随时', '10万', '165'])
  expect(says(keep(first, '期望年薪', '12', true))).toEqual(['上海', '', '随时', '12万', '165'])

  // A month is news of what the profile tells no date of; of any other only the day is.
  const dated = ['6月底', '2026年6月', '8号'].map((_, at, days) => {
    const name = 'Tiny Raft的开始时间'
    const record = days.slice(0, at + 1).reduce((known, day) => keep(known, name, day), empty)
    return answerFor(name, record)
  })
  expect(dated).toEqual(['', '2026-06', '2026-06-08'])
  const fact = { place: OTHER_FACTS, name: '拾光传媒的开始日期' }
  const said = ['2026-06', '8号'].map((day) => lastingAnswer(fact, day, now, profile))
  expect(said).toEqual(['', '2026-06-08'])

  const [short, long] = [
    '做事踏实。',
    '做事踏实，喜欢把复杂的流程变简单，也愿意从最基础的工作做起。',
  ]
  const written = makeProfileRecord({ self_evaluation: { content: short } })
  const longer = keep(written, '自我评价', long, true)
  expect(answerFor('自我评价', longer)).toBe(long)
  const cut = keep(longer, '自我评价', long.slice(0, 24), true)
  expect(answerFor('自我评价', cut)).toBe(long)
})

it('takes a record that was denied for any that asks no more', () => {
  const saidTo = (name: string, told: string) =>
    factIn({ supplementary: { content: told } }, { place: 'supplementary.content', name })
  expect(saidTo('有无违纪处分', '是否受过处分或有犯罪记录：否')).toBe('否')
  expect(saidTo('是否受过处分或有犯罪记录', '有无违纪处分：无')).toBe('')
  expect(saidTo('处分说明', '有无违纪处分：无')).toBe('')
  // Nobody has answered anything.
  expect(saidTo('电子邮件', '电子邮件：跟简历一样')).toBe('')
})
