import { expect, it } from 'vitest'
import {
  type GenerationFacts,
  overallPercent,
  readArticleProgress,
  remainingTime,
} from './generation'

it.each([
  [{ stage: null }, 0],
  [{}, 8],
  [{ text: '找到 20 篇面经，正在搜索小红书...' }, 26],
  [{ text: '找到 20 篇示例面经，正在继续查找...' }, 26],
  [{ stage: 'processing_articles', text: '处理文章 3/10' }, 41],
  [{ stage: 'processing_articles', text: '处理文章 0/0' }, 35],
  [{ stage: 'generating', text: '正在整理客观题索引...' }, 84],
  [{ stage: 'generating', text: '客观题索引', resumeReady: true }, 75],
  [{ stage: 'completed' }, 99],
] as [Partial<GenerationFacts>, number][])('takes %j for %i %% of the way', (known, overall) => {
  const facts: GenerationFacts = { stage: 'crawling', text: '', resumeReady: false, ...known }
  expect(overallPercent(facts)).toBe(overall)
})

it.each([
  [8, 0, null],
  [40, 10, '少于 1 分钟'],
  // A model that takes its time.
  [40, 160, '约 5 分钟'],
  [84, 760, '约 3 分钟'],
])('learns from the way to %i %% in %i s what is left', (percent, seconds, left) => {
  expect(remainingTime({ percent: 8, at: 0 }, { percent, at: seconds * 1000 })).toBe(left)
})

it('reads the server’s words', () => {
  expect(readArticleProgress('找到 12 篇面经')).toEqual({ current: 12 })
  expect(readArticleProgress('正在处理')).toBeNull()
})
