import { expect, it } from 'vitest'
import { usableJobLink } from './job-link'

it.each([
  ['https://campus.example/岗位', 'https://campus.example/%E5%B2%97%E4%BD%8D'],
  ['ftp://campus.example/job', null],
  ['javascript:alert(1)', null],
  ['https://user:secret@campus.example/', null],
  ['/dashboard', null],
  [['https://campus.example/'], null],
])('takes a forwarded %j as %s', (given, expected) => {
  expect(usableJobLink(given)).toBe(expected)
})
