import { expect, it } from 'vitest'
import { profileSectionCatalogue } from '@/web/model/profile-form'
import { buildProfileFormGroups } from './form-sections'

const sections = buildProfileFormGroups().flatMap((group) => group.sections)
const field = (section: string, key: string) =>
  sections.find((one) => one.key === section)?.fields.find((one) => one.key === key)

it('offers every field of the record once', () => {
  for (const { key, fields } of profileSectionCatalogue()) {
    const offered = sections.find((section) => section.dataKey === key)!.fields
    const known = fields.map((one) => one.key).filter((one) => !one.endsWith('_attachment_ref'))
    expect(offered.map((one) => one.key).toSorted()).toEqual(known.toSorted())
  }
  expect(sections).toHaveLength(24)
})

it('puts the kind of work first and its values into words', () => {
  expect(sections.find(({ key }) => key === 'work')?.fields[0]).toMatchObject({
    key: 'experience_type',
    label: '经历类型',
    advanced: false,
    options: [{ label: '实习' }, { label: '正式工作' }, { label: '其他' }],
  })
})

it.each([
  ['extracurricular', 'activity_type', { type: 'select', advanced: true, required: false }],
  ['basic', 'hobbies', { label: '兴趣爱好', derived: true, advanced: true }],
  ['basic', 'party_join_date', { placeholder: '请输入入党时间', derived: false }],
  [
    'education',
    'experience_description',
    { label: '学校经历内容：明确提供的毕业论文、校园活动或学习经历摘要' },
  ],
  ['language_proficiency', 'proficiency', { type: 'select', preserveLegacyChoice: true }],
  ['certificates', 'score', { label: '成绩', advanced: false }],
  ['honors', 'scope_level', { type: 'choice' }],
  ['patents', 'patent_name', { required: true }],
])('describes %s.%s', (section, key, known) => {
  expect(field(section, key)).toMatchObject(known)
})
