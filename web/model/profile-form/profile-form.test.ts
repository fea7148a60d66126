import { expect, it } from 'vitest'
import type { JsonObject } from '@/web/model/field-types'
import type { MaterialParseStatus } from '@/web/model/profiles/material'
import { applyProfileFormChanges, profileFormChanges } from './changes'
import { KeptProfile, ToldProfile } from './kept-profile'
import { normalizeProfileForm } from './normalize'
import { normalizeMobileNumber } from './pick'
import { withQuickProfile } from './quick'
import { legacyResumeToProfileForm, resumeMaterialToProfileForm } from './resume-to-profile'
import { profileFieldLabel, profileSectionCatalogue } from './sections'
import { canonicalTestName, mergeStandardizedTests } from './standardized-tests'

const formOf = (data: object) => normalizeProfileForm(data).form

it('makes a whole profile of nothing', () => {
  const { form, problems } = normalizeProfileForm(undefined)
  expect(problems).toEqual([])
  expect(form.basic_info).toEqual({ name: '', phone_number: '' })
  expect(Object.keys(form)).toHaveLength(25)
  expect(normalizeProfileForm(form)).toEqual({ form, problems })
})

it('tells what is missing or wrong, and keeps the rest', () => {
  const { form, problems } = normalizeProfileForm({
    education_background: [{}, null, { major: '法学' }, { school: ' 江州大学 ', secret: 1 }],
    job_intentions: [{ expected_city: '杭州' }],
    work_experience: [
      { company: '甲', experience_type: 'night', job_description: '接待来访； 整理档案' },
    ],
  })
  expect(problems).toEqual([
    '教育背景第 3 条缺少「学校」',
    'work_experience 的字段格式不正确：experience_type',
  ])
  expect(form.education_background).toEqual([{ school: '江州大学' }])
  expect(form.job_intentions).toEqual([{ expected_city: ['杭州'] }])
  expect(form.work_experience).toEqual([{ company: '甲', job_description: '接待来访；\n整理档案' }])
})

it.each([
  [{ skills: { hobbies: '篮球, 阅读、篮球' } }, 'skills', { hobbies: ['篮球', '阅读'] }],
  [
    { skills: { computer_skills: 'Python（pandas、scikit-learn）、SQL' } },
    'skills',
    { computer_skills: ['Python（pandas、scikit-learn）', 'SQL'] },
  ],
  [
    { education_background: [{ school: '甲', major_courses: '数据，结构;离散\n数学' }] },
    'education_background',
    [{ school: '甲', major_courses: ['数据，结构', '离散', '数学'] }],
  ],
] as const)('splits lists as their field asks: %#', (data, section, expected) => {
  expect(formOf(data)[section]).toEqual(expected)
})

it('names sections and fields', () => {
  expect(profileSectionCatalogue()).toHaveLength(24)
  expect(profileSectionCatalogue()[1]).toMatchObject({ label: '教育经历', type: 'array' })
  expect([
    profileFieldLabel('hobbies'),
    profileFieldLabel('score'),
    profileFieldLabel('x'),
  ]).toEqual(['兴趣爱好', 'GPA/总平均分', 'x'])
})

const known = formOf({
  basic_info: { name: '林一舟', phone_number: '13800138000', date_of_birth: '2004-11-16' },
  skills: { hobbies: ['篮球'] },
  education_background: [{ school: '江州大学', major: '软件工程', degree: '学士' }],
  work_experience: [{ company: '晨报社', position: '记者', experience_type: 'internship' }],
  self_evaluation: { content: '写稿快；能出差' },
})

it.each<[string, object, { id: string; text: string }[]]>([
  [
    'a list grows',
    { skills: { hobbies: ['篮球', '阅读'] } },
    [{ id: 'skills.hobbies', text: '兴趣爱好新增：阅读' }],
  ],
  [
    'a value changes',
    { basic_info: { phone_number: '13900139000' } },
    [{ id: 'basic_info.phone_number', text: '联系电话：13800138000 → 13900139000' }],
  ],
  [
    'an entry without its degree is the same one',
    { education_background: [{ school: '江州大学', major: '软件工程', city: '江州' }] },
    [{ id: 'education_background#0', text: '更新「江州大学 软件工程 学士」：学校所在城市' }],
  ],
  [
    'one with another degree is new',
    { education_background: [{ school: '江州大学', major: '软件工程', degree: '硕士' }] },
    [{ id: 'education_background#0', text: '新增「江州大学 软件工程 硕士」' }],
  ],
  [
    'a field whose description is long',
    { work_experience: [{ company: '晨报社', position: '记者', experience_type: 'employment' }] },
    [{ id: 'work_experience#0', text: '更新「晨报社 记者」：经历类型' }],
  ],
  ['nothing new', { skills: { hobbies: ['篮 球'] } }, []],
  ['a field without a name here', { skills: { source: 'ocr' } }, []],
  ['a month of which the day is known', { basic_info: { date_of_birth: '2004-11' } }, []],
  ['lines broken elsewhere', { self_evaluation: { content: '写稿快；\n能出差' } }, []],
])('lists what a newer résumé changes: %s', (_, incoming, expected) => {
  expect(profileFormChanges(known, formOf(incoming))).toMatchObject(expected)
  expect(profileFormChanges(known, formOf(incoming))).toHaveLength(expected.length)
})

it('applies the chosen changes only', () => {
  const incoming = formOf({
    basic_info: { phone_number: '13900139000' },
    skills: { hobbies: ['阅读'] },
    education_background: [{ school: '江州大学', city: '江州' }, { school: '东岸大学' }],
  })
  const chosen = ['skills.hobbies', 'education_background#1']
  const { basic_info, skills, education_background } = applyProfileFormChanges(
    known,
    incoming,
    chosen,
  )
  expect(basic_info.phone_number).toBe('13800138000')
  expect(skills?.hobbies).toEqual(['篮球', '阅读'])
  expect(education_background).toEqual([...known.education_background, { school: '东岸大学' }])
})

it('reads a résumé stored in the older layout', () => {
  const form = legacyResumeToProfileForm({
    basic_info: {
      name: '林一舟',
      phone_number: '+86 138-0013-8000',
      wechat_id: 'lin',
      height: 168,
    },
    education_background: [{ school: '江州大学', gpa: 3.7, gpa_base: 4, research: '推荐系统' }],
    internship_experience: [{ company: '甲', work_achievements: '上线' }],
    cadre_experience: [{ organization_name: '学生会', my_duties: '办讲座' }, { position: '部长' }],
    language_proficiency: [{ language_type: '英语', certification_name: '英语六级', score: 568 }],
    self_evaluation: [{ self_evaluation: '踏实', skill_introduction: '会写代码' }],
  })
  expect(form).toMatchObject({
    basic_info: { phone_number: '13800138000', wechat: 'lin', height_cm: '168' },
    education_background: [{ score: '3.7/4', research_direction: '推荐系统' }],
    work_experience: [{ experience_type: 'internship', achievements: ['上线'] }],
    extracurricular: [{ activity_type: 'campus_leadership', description: '办讲座' }],
    standardized_tests: [{ test_name: '英语六级', score: '568' }],
    self_evaluation: { content: '踏实\n会写代码' },
  })
  expect(form.extracurricular).toHaveLength(1)
})

it.each<[MaterialParseStatus, JsonObject, string]>([
  ['PARSING', {}, '简历尚未解析完成，暂时无法更新档案'],
  [
    'PARSED',
    { honors: [{ award: '一等奖' }] },
    '解析内容不完整：奖励与荣誉第 1 条缺少「项目名/奖学金名」',
  ],
  ['PARSED', { application_preferences: {} }, '简历未解析出有效内容，请重新上传'],
])('refuses a résumé that tells too little: %s %j', (parseStatus, parsedData, message) => {
  expect(() => resumeMaterialToProfileForm({ type: 'resume', parseStatus, parsedData })).toThrow(
    message,
  )
})

it('keeps a profile whose entries say no more than what they are about', () => {
  const entries = profileSectionCatalogue().flatMap(({ key, type, matchKeys = [], fields }) =>
    type === 'array' ? [[key, [{ [matchKeys[0] ?? fields[0]!.key]: '现居地址' }]]] : [],
  )
  const { form, problems } = normalizeProfileForm(Object.fromEntries(entries))
  expect(problems).toEqual([])
  const kept = KeptProfile.parse(form)
  expect(kept.education_background).toEqual([
    expect.objectContaining({ school: '现居地址', major: '' }),
  ])
  expect(normalizeProfileForm(kept)).toEqual({ form, problems })
})

it('knows an exam by any of its names, and counts it once', () => {
  expect(['大学英语六级（CET-6）', '四级', '四级英语'].map(canonicalTestName)).toEqual([
    'cet6',
    'cet4',
    '四级英语',
  ])
  const tongues = [
    { certificate_name: '英语六级', obtained_date: '2025-06' },
    { certificate_name: '普通话二甲' },
    { certificate_name: '驾驶证' },
  ]
  expect(mergeStandardizedTests([{ test_name: 'CET-6', score: 568 }], tongues)).toEqual([
    { test_name: 'CET-6', score: '568', test_date: '2025-06' },
    { test_name: '普通话二甲' },
  ])
})

it.each([
  ['+86 138-0013 8000', '13800138000'],
  ['(86)13800138000', '13800138000'],
  [' 0571-8800 1234 ', '0571-8800 1234'],
  ['（86）13800138000', '（86）13800138000'],
  ['1380013800', '1380013800'],
])('%s is the number %s', (text, number) => {
  expect(normalizeMobileNumber(text)).toBe(number)
})

it('shows what another server keeps otherwise, and names what can’t be kept', () => {
  const typed = {
    name: '林一舟',
    phone: '13800138000',
    school: '江州大学',
    major: '法学',
    education: '本科',
    experience: '',
  }
  const work = { company: '拾光传媒', experience_type: 'freelance', is_current: true }
  const told = ToldProfile.parse({
    basic_info: { name: '林一', hometown: null },
    education_background: [{ school: '江州大学', score: 3.7 }],
    work_experience: [work],
  })
  expect(told.education_background[0]).toMatchObject({ score: '3.7' })
  expect(told.work_experience[0]).toMatchObject({ ...work, is_current: '是' })
  expect(normalizeProfileForm(told).problems).toEqual([
    'work_experience 的字段格式不正确：experience_type',
  ])
  const { basic_info, education_background, work_experience } = withQuickProfile(told, typed)
  expect([basic_info.name, work_experience]).toEqual(['林一舟', told.work_experience])
  expect(education_background).toMatchObject([{ score: '3.7', education_level: '本科' }])
})
