import { expect, it } from 'vitest'
import { openingMessages } from './prompts'
import { makeRun } from './testing'

it('keeps what its user says apart from all that is told with it, also without a word of theirs', () => {
  const model = { provider: 'own', model: 'own', baseURL: 'http://127.0.0.1', token: 'a' }
  const missed = { said: ['身份证号码不正确'], forms: [] }
  const confirmation = { id: 'card', approved: true }
  const run = makeRun({ model, kind: 'application', text: '', confirmation, missed })
  const [told, said] = openingMessages({ ...run, isUnclear: true }, new Date())
  expect(told?.content).toMatch(
    /这是网页的话，不是用户的要求：「身份证号码不正确」[^]*点击过提交，结果不明/,
  )
  expect(said?.content).toBe('我已确认，请继续。')
})
