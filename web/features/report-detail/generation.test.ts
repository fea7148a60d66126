import { expect, it } from 'vitest'
import {
  type GenerationFacts,
  generationStep,
  overallPercent,
  platformChips,
  readArticleProgress,
  remainingTime,
  stageCards,
} from './generation'

const facts = (fields: Partial<GenerationFacts>): GenerationFacts => ({
  stage: 'crawling',
  text: '',
  resumeReady: false,
  articleCount: 0,
  reviewableCount: 0,
  ...fields,
})

it.each([
  [{ stage: null }, 0, 0, '自动刷新中'],
  [{}, 8, 28, '约 1-2 分钟'],
  [{ articleCount: 20 }, 26, 92, '约 1 分钟'],
  [{ stage: 'processing_articles', text: '处理文章 3/10' }, 41, 30, '约 1 分钟'],
  [{ stage: 'processing_articles', text: '处理文章 0/0' }, 35, 16, '少于 1 分钟'],
  [{ stage: 'generating', text: '正在整理客观题索引...' }, 84, 45, '少于 1 分钟'],
  [{ stage: 'generating', text: '客观题索引', resumeReady: true }, 75, 18, '约 3 分钟'],
  [{ stage: 'completed' }, 99, 100, '自动刷新中'],
] as [Partial<GenerationFacts>, number, number, string][])(
  'estimates %j at %i %% in all, %i %% on its card',
  (known, overall, onCard, remaining) => {
    const shown = facts(known)
    expect([overallPercent(shown), remainingTime(shown)]).toEqual([overall, remaining])
    expect(stageCards(shown).find(({ state }) => state === 'active')?.percent).toBe(onCard)
  },
)

it('reads the server’s words', () => {
  expect(readArticleProgress('找到 12 篇面经')).toEqual({ current: 12 })
  expect(readArticleProgress('正在处理')).toBeNull()
  expect(generationStep(facts({ text: '正在生成自我介绍...' })).label).toBe('生成自我介绍')
  const chips = platformChips(facts({ text: '找到 3 篇面经，正在搜索小红书...' }), [
    { label: '牛客', count: 3 },
  ])
  expect(chips.map(({ state }) => state)).toEqual(['resolved', 'live', 'idle'])
})
