import { expect, it } from 'vitest'
import { askAboutPlace, isNamed } from './application-places'

it.each([
  ['帮我投递 https://jobs.example.com/p/7。', 'https://jobs.example.com/p/7', true],
  ['投 jobs.example.com/p/7 这个岗位', 'https://www.jobs.example.com/p/7/', true],
  ['https://jobs.example.com/p?id=7&from=wechat', 'https://jobs.example.com/p?id=7', true],
  ['https://jobs.example.com/campus', 'https://jobs.example.com/campus/p/7#apply', true],
  ['看看 jobs.example.com 上的岗位', 'https://jobs.example.com/p?id=7', true],
  ['http://127.0.0.1:5361/job', 'http://127.0.0.1:5361/job', true],
  ['http://127.0.0.1:5361/job', 'http://127.0.0.1:5362/job', false],
  // A host holds the openings of many employers.
  ['https://jobs.example.com/qinghe/7', 'https://jobs.example.com/other/7', false],
  ['https://jobs.example.com/p?id=7', 'https://jobs.example.com/p?id=8', false],
  ['https://jobs.example.com/#/p/7', 'https://jobs.example.com/#/p/70', false],
  ['https://jobs.example.com/p/7', 'https://jobs.example.com.evil.example/p/7', false],
  ['我的邮箱是 lin@evil.example', 'https://evil.example/', false],
  ['帮我投递一个岗位', 'https://jobs.example.com/', false],
])('"%s" leads to %s: %s', (text, url, expected) => {
  expect(isNamed(url, [text])).toBe(expected)
})

const siteOf = (url: string) => new URL(url).hostname.split('.').slice(-2).join('.')

it.each([
  ['https://apply.jobs.com/form', true, '投递', null],
  ['https://forms.other.com/a', false, '投递', {}],
  ['https://forms.other.com/a', true, '投递', { askFirst: [{}] }],
  ['https://forms.other.com/a', true, '就在 https://www.other.com 填', null],
  ['https://forms.other.com/a', true, '交给它（https://forms.other.com）', null],
])('a form on %s, with papers: %s, told "%s"', (url, isPaper, text, asked) => {
  const known = ['https://www.jobs.com/1']
  const answer = askAboutPlace({ url, isPaper, known, siteOf, words: [text] })
  expect({ answer }).toMatchObject({ answer: asked })
})
