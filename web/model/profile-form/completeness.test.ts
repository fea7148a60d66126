import { expect, it } from 'vitest'
import { profileCompleteness } from './completeness'
import { KeptProfile } from './kept-profile'
import { normalizeProfileForm } from './normalize'

const person = { name: '林一', phone_number: '13800138000' }

it.each([
  ['nothing', {}, 0, []],
  [
    'name, phone, a school and a project',
    { basic_info: person, education_background: [{}], project_experience: [{}] },
    80,
    ['姓名', '电话', '教育经历', '工作 / 项目经历'],
  ],
  ['blank skills', { skills: { hobbies: ['  '], languages: '' } }, 0, []],
  ['one certificate', { certificates: [{ certificate_name: 'CPA' }] }, 5, ['技能']],
])('scores %s', (_, known, score, filled) => {
  const profile = KeptProfile.parse({ basic_info: {}, ...known })
  const found = profileCompleteness(profile)
  expect(found.score).toBe(score)
  expect(found.dimensions.filter((one) => one.filled).map(({ label }) => label)).toEqual(filled)
})

it('keeps a profile whose entries are only begun', () => {
  const { form } = normalizeProfileForm({
    education_background: [{ school: '江州大学' }],
    work_experience: [{ company: '拾光传媒' }],
  })
  const kept = KeptProfile.parse(form)
  expect(kept.education_background[0]).toMatchObject({ school: '江州大学', degree: '' })
  expect(normalizeProfileForm(kept).form).toEqual(form)
})
