import { expect, test } from 'vitest'
import { SupplementarySection } from './profile-application'
import { BasicInfo } from './profile-basic-info'
import { EducationEntry, WorkExperienceEntry } from './profile-experience'
import { ProfileRecord } from './profile-record'

const basic_info = { name: '', phone_number: '' }
const study = {
  school: '浙江大学',
  degree: '学士',
  education_level: '本科',
  major: '软件工程',
  start_time: '2023-09',
  end_time: '',
}

test('name and phone are enough for a profile, unknown keys go', () => {
  expect(ProfileRecord.parse({ basic_info: { ...basic_info, shoe_size: '42' } })).toEqual({
    basic_info,
    education_background: [],
    work_experience: [],
    project_experience: [],
    research_experience: [],
    publications: [],
    honors: [],
    extracurricular: [],
    standardized_tests: [],
  })
})

test.each([
  [{ basic_info: { name: '林一' } }, 'basic_info.phone_number'],
  [{ basic_info: { ...basic_info, expected_work_cities: 5 } }, 'basic_info.expected_work_cities'],
  [
    { education_background: [study, { ...study, end_time: undefined }] },
    'education_background.1.end_time',
  ],
  [
    { education_background: [{ ...study, recommendation_status: 'yes' }] },
    'education_background.0.recommendation_status',
  ],
  [{ addresses: [{ address_type: '通讯地址' }] }, 'addresses.0.address_type'],
])('%j fails at %s', (part, path) => {
  const { error } = ProfileRecord.safeParse({ basic_info, ...part })
  expect(error?.issues.map((issue) => issue.path.join('.'))).toEqual([path])
})

test('forms read order, labels, presence and choices from a section', () => {
  expect(Object.keys(BasicInfo.shape)).toHaveLength(93)
  expect(Object.keys(EducationEntry.shape).slice(0, 3)).toEqual(['github_url', 'school', 'degree'])
  expect(SupplementarySection.shape.resume_attachment_ref.description).toBe('简历附件')
  expect(BasicInfo.shape.name.safeParse(undefined).success).toBe(false)
  expect(BasicInfo.shape.email.safeParse(undefined).success).toBe(true)
  expect(WorkExperienceEntry.shape.experience_type.unwrap().options).toEqual([
    'internship',
    'employment',
    'other',
  ])
})
