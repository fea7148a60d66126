import { expect, test } from 'vitest'
import { ParsedResume } from './parsed-resume'

const basic_info = {
  name: '林一',
  gender: '女',
  date_of_birth: '2004-03-02',
  phone_number: '13800000000',
  email: 'linyi@example.com',
}

test('a résumé with personal data alone has fifteen empty lists', () => {
  const { basic_info: person, ...sections } = ParsedResume.parse({ basic_info })
  expect(person).toEqual(basic_info)
  expect(Object.values(sections)).toEqual(Array.from({ length: 15 }, () => []))
})

test.each([
  [true, { basic_info: { ...basic_info, height: 175 } }],
  [true, { basic_info: { ...basic_info, height: '175' } }],
  [true, { basic_info, research_experience: [{ project_name: '视觉定位' }] }],
  [false, { basic_info: { ...basic_info, email: 'linyi' } }],
  [false, { basic_info: { ...basic_info, gender: undefined } }],
])('readable %s: %j', (readable, resume) => {
  expect(ParsedResume.safeParse(resume).success).toBe(readable)
})
