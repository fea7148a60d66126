import { describe, expect, it } from 'vitest'
import { emailDraftRecord } from '@/web/model/testing'
import {
  composeOf,
  failureHints,
  splitRequirementLinks,
  trimTrailingEmailLines,
} from './composer-rules'

it.each([
  ['https://a.example/1\n HTTPS://b.example/2 ', ['https://a.example/1', 'https://b.example/2']],
  ['https://a.example/1 https://a.example/1#apply', ['https://a.example/1']],
  ['招聘 https://a.example/1', []],
  ['', []],
])('finds the links of %j', (text, links) => {
  expect(splitRequirementLinks(text)).toEqual(links)
})

describe('an address below the signature', () => {
  it.each([
    ['此致\n林一舟\n\nme@mail.example\n', '此致\n林一舟'],
    ['Thanks,\r\nLin Yi-Zhou\r\nE-mail： <me@mail.example>', 'Thanks,\r\nLin Yi-Zhou'],
  ])('goes from %j', (body, left) => {
    expect(trimTrailingEmailLines(body)).toBe(left)
  })

  it.each([
    '请发送至\nhr@mail.example',
    '投递邮箱\nhr@mail.example',
    '我会在周五之前把作品集发给您。\nme@mail.example',
    'me@mail.example',
    '此致\n林一舟',
  ])('stays in %j', (body) => {
    expect(trimTrailingEmailLines(body)).toBe(body)
  })
})

it('asks for another recipient until there is one', () => {
  const failed = emailDraftRecord({ status: 'FAILED', failureReason: 'recipient_unknown' })
  const form = composeOf(failed)
  expect(failureHints(failed, form)).toHaveProperty('recipients')
  expect(failureHints(failed, { ...form, recipients: 'other@qinghe.example' })).toEqual({})
  expect(failureHints(emailDraftRecord({ failureReason: 'recipient_unknown' }), form)).toEqual({})
})
