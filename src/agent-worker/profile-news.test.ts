import { expect, it } from 'vitest'
import { createProfileNews } from './profile-news'

it('tells once what a profile has come to say otherwise', () => {
  const newsOf = createProfileNews()
  const profile = (email: string, wechat = '') =>
    JSON.stringify({ basic_info: { email, wechat }, skills: [{ name: 'Go' }] })
  expect(newsOf('task', profile('old@a.example'))).toEqual([])
  const changed = profile('new@a.example', 'zhou')
  expect(newsOf('task', changed)).toEqual(['basic_info.email："old@a.example" → "new@a.example"'])
  expect(newsOf('task', changed)).toEqual([])
})
