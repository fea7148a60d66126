import { expect, it } from 'vitest'
import { wordsForUsers } from './words-for-users'

it.each([
  ['"简历.pdf" 不能为空', true],
  ['支持 PDF、Word，最大 10 MB', true],
  ['NullPointerException at com.example', false],
  ["Duplicate entry '前端' for key 'uk_name'", false],
  ['Cannot deserialize value "本科" of type `int`', false],
])('%s is for users: %s', (text, isForThem) => {
  expect(wordsForUsers(text)).toBe(isForThem ? text : undefined)
})
