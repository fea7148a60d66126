import { expect, it } from 'vitest'
import { hallEntryLink, hallEntryTitle } from './public-entry'

it.each([
  ['/jobs/campus/上海', 'page=2&type=campus&x=1&q=', '/jobs/campus/上海?page=2&type=campus'],
  ['/jobs', 'page=21&city=杭州', `/jobs?city=${encodeURIComponent('杭州')}`],
  ['/jobs', 'page=02&type=other', '/jobs'],
  ['/weekly/2026w07', `q=${'长'.repeat(101)}`, '/weekly/2026w07'],
  ['/jobs', `q=a&city=${'x'.repeat(2000)}`, '/jobs'],
  ['/dashboard/apply', '', null],
  ['https://evil.example/jobs', '', null],
  ['/jobs/../admin', '', null],
  [['/jobs'], '', null],
])('leads from %j with %j to %j', (entry, entryQuery, link) => {
  expect(hallEntryLink(entry, entryQuery)).toBe(link)
})

it.each([
  ['/jobs', ' 杭州岗位 ', '杭州岗位'],
  ['/companies/%E9%9D%92%E7%A6%BE', '\n', '青禾'],
  ['/qiuzhao/2026', undefined, '2026届秋招汇总表'],
  ['/weekly', undefined, '求职周报'],
  ['/jobs/directions/intern/data', undefined, '全国实习方向'],
  ['/jobs/campus/上海/技术', undefined, '上海技术校招岗位'],
  ['/jobs', 'x'.repeat(101), '岗位'],
])('names %s (%j) %s', (entry, entryTitle, title) => {
  expect(hallEntryTitle(entry, entryTitle)).toBe(title)
})
