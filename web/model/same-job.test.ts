import { expect, it } from 'vitest'
import { isSameJob } from './same-job'

const url = 'https://campus.qinghe.example/jobs/7'

it.each([
  ['a link that was pasted before', { url }, { url, title: '前端开发' }, true],
  ['the same link, written otherwise', { url }, { url: `${url.replace('https', 'http')}/` }, true],
  ['another link of the employer', { url }, { url: 'https://campus.qinghe.example/jobs/8' }, false],
  ['two jobs behind one entry', { url, title: '前端开发' }, { url, title: '测试开发' }, false],
  [
    'one job, one of them without a link',
    { company: '青禾', title: '测试 开发' },
    { url, company: '青禾', title: '测试开发' },
    true,
  ],
  [
    'the job of another employer',
    { company: '海棠', title: '测试开发' },
    { url, company: '青禾', title: '测试开发' },
    false,
  ],
  ['two of which nothing is known', {}, {}, false],
])('%s', (_, one, other, expected) => {
  expect(isSameJob(one, other)).toBe(expected)
  expect(isSameJob(other, one)).toBe(expected)
})
