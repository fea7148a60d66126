import { expect, it } from 'vitest'
import { isSameJob } from './same-job'

const url = 'https://campus.qinghe.example/jobs/7'

it.each([
  ['a link that was pasted before', { url }, { url, title: '前端开发' }, true],
  ['the same link, written otherwise', { url }, { url: `${url.replace('https', 'http')}/` }, true],
  ['another link of the employer', { url }, { url: 'https://campus.qinghe.example/jobs/8' }, false],
  [
    'a link that a friend has shared',
    { url: `${url}?id=3`, title: '前端开发' },
    { url: `${url}?id=3&from=share`, title: '前端开发' },
    true,
  ],
  [
    'two jobs of one name',
    { url: `${url}?id=3`, title: '前端开发' },
    { url: `${url}?id=4`, title: '前端开发' },
    false,
  ],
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
