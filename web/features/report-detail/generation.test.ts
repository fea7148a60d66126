import { expect, it } from 'vitest'
import {
  type GenerationFacts,
  overallPercent,
  readArticleProgress,
  remainingTime,
} from './generation'

it.each([
  [{ stage: null }, 0, null],
  [{}, 8, '约 1-2 分钟'],
  [{ text: '找到 20 篇面经，正在搜索小红书...' }, 26, '约 1 分钟'],
  [{ stage: 'processing_articles', text: '处理文章 3/10' }, 41, '约 1 分钟'],
  [{ stage: 'processing_articles', text: '处理文章 0/0' }, 35, '少于 1 分钟'],
  [{ stage: 'generating', text: '正在整理客观题索引...' }, 84, '少于 1 分钟'],
  [{ stage: 'generating', text: '客观题索引', resumeReady: true }, 75, '约 3 分钟'],
  [{ stage: 'completed' }, 99, null],
] as [Partial<GenerationFacts>, number, string | null][])(
  'estimates %j at %i %%, with %s left',
  (known, overall, remaining) => {
    const facts: GenerationFacts = { stage: 'crawling', text: '', resumeReady: false, ...known }
    expect([overallPercent(facts), remainingTime(facts)]).toEqual([overall, remaining])
  },
)

it('reads the server’s words', () => {
  expect(readArticleProgress('找到 12 篇面经')).toEqual({ current: 12 })
  expect(readArticleProgress('正在处理')).toBeNull()
})
