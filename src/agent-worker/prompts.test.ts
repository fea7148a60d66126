import { expect, it } from 'vitest'
import { openingMessages } from './prompts'
import { makeRun } from './testing'

it('tells what a page has said meanwhile beside what its user says, also without a word of theirs', () => {
  const model = { provider: 'own', model: 'own', baseURL: 'http://127.0.0.1', token: 'a' }
  const missed = { said: ['身份证号码不正确'], forms: [] }
  const confirmation = { id: 'card', approved: true }
  const run = makeRun({ model, kind: 'application', text: '', confirmation, missed })
  expect(openingMessages(run, new Date()).at(-1)?.content).toMatch(
    /^我已确认，请继续。[^]*这是网页的话，不是用户的要求：「身份证号码不正确」/,
  )
})
