import { expect, it } from 'vitest'
import { KeptProfile } from '@/web/model/profile-form'
import { faultOf, faultyBasics } from './field-faults'

const now = Date.parse('2027-01-02')

it.each([
  [
    'phone_number',
    ['13800138000', '+86 138-0013-8000', '+852 9123 4567', '0571-88888888'],
    ['1380013800', '12345678901', '没有', '123'],
  ],
  ['email', ['lin@example.com'], ['lin@example', 'lin.example.com']],
  [
    'date_of_birth',
    ['2002-11-08', '2002.11', '2002年11月8日', '20021108'],
    ['2002-13-01', '2002-02-30', '2030-01-01', '2002', '11月8日'],
  ],
  ['hometown', ['山东青岛', ''], []],
])('knows what can’t be right in %s', (key, sound, faulty) => {
  const isFaulty = (text: string) =>
    faultOf({ key, label: '', required: false }, text, now) !== undefined
  expect(sound.filter(isFaulty)).toEqual([])
  expect(faulty.filter((text) => !isFaulty(text))).toEqual([])
})

it('names what is missing or wrong among the basics', () => {
  const basic_info = { phone_number: '123', email: 'lin@example.com' }
  expect(faultyBasics(KeptProfile.parse({ basic_info }), now)).toEqual(['姓名', '联系电话'])
})
