import { expect, it } from 'vitest'
import { InterviewQuestion, ReportArticle } from '@/web/model/interviews/interview-question'
import { targetTerms } from '@/web/model/interviews/report-target'
import { focusTags, planRounds } from './interview-flow'
import {
  categoryTree,
  cleanSubjective,
  groupQuestions,
  narrowGroups,
  questionStars,
  rankQuestions,
  scopeTexts,
} from './question-bank'
import { countPlatforms, rankSources, timeRange } from './source-list'

const article = (fields: Partial<ReportArticle>) =>
  ReportArticle.parse({ id: 1, sourceId: 's', title: '面经', content: '', ...fields })
const question = (fields: Partial<InterviewQuestion>) =>
  InterviewQuestion.parse({
    id: 1,
    sourceId: 'q',
    questionType: 'objective',
    question: '什么是闭包？',
    ...fields,
  })
const terms = targetTerms({
  companies: ['青禾科技'],
  expandedCompanies: [],
  positions: ['Web/前端开发'],
  expandedPositions: [' '],
})

it('names the targets whole and in pieces', () => {
  expect(terms).toEqual(['青禾科技', 'web/前端开发', 'web', '前端开发'])
})

it('shows real questions, those about the targets first', () => {
  const java = article({ id: 2, title: 'Java 面经' })
  const web = article({ title: '前端开发面经' })
  const relevant = Array.from({ length: 8 }, (_, id) =>
    question({ id, question: `第 ${id} 个：什么是 Vue`, sourceArticle: web }),
  )
  const others = [
    question({ id: 20, sourceArticle: java }),
    question({ id: 21, question: '一面 介绍一下项目' }),
  ]
  const ids = (questions: InterviewQuestion[]) =>
    rankQuestions(questions, terms).map(({ id }) => id)
  expect(ids([...relevant, ...others])).toEqual([7, 6, 5, 4, 3, 2, 1, 0])
  // Too few are relevant: all are shown, the newest first.
  expect(ids([...relevant.slice(0, 3), ...others])).toEqual([20, 2, 1, 0])
  const answers = [
    { questionId: 1, question: '1、自我介绍 2、离职原因', keypoints: [], answer: '' },
  ]
  expect(cleanSubjective([...answers, ...answers]).map((one) => one.question)).toEqual(['自我介绍'])
})

it('groups the bank by category and narrows it', () => {
  const groups = groupQuestions([
    question({ category: '网络', subCategory: 'HTTP' }),
    question({ category: ' 框架 ', subCategory: 'Vue', frequency: 3, keywords: ['a', 'b'] }),
    question({ category: '框架', subCategory: 'Vue' }),
    question({}),
  ])
  expect(groups.map(({ key }) => key)).toEqual(['框架__Vue', '网络__HTTP', '未分类__其他'])
  expect(categoryTree(groups).map(({ name, count }) => `${name}${count}`)).toEqual([
    '框架2',
    '网络1',
    '未分类1',
  ])
  const often = narrowGroups(groups, ({ frequency }) => frequency > 1)
  expect(often.map(({ questions }) => questions.map(questionStars))).toEqual([[4]])
  const child = narrowGroups(groups, () => true, { kind: 'child', key: '网络__HTTP' })
  expect(scopeTexts('mastered', '网络 / HTTP', child)).toEqual({
    title: '已切换到 网络 / HTTP · 已掌握',
    summary: '右侧题目列表已限定在当前方向，现展示 1 题 / 1 组。',
  })
})

it('ranks the write-ups by what they bring to the bank', () => {
  const dated = (createdAt: string) => new Date(createdAt)
  const articles = [
    article({ id: 1, title: '前端开发', sourcePlatform: 'niuke', createdAt: dated('2026-03-02') }),
    article({ id: 2, sourcePlatform: 'internal', createdAt: dated('2026-11-02') }),
    article({ id: 3, title: 'Java 后端', sourcePlatform: 'niuke' }),
    article({ id: 4 }),
  ]
  const groups = groupQuestions([question({ sourceArticle: articles[1]! })])
  const ranked = rankSources(articles, terms, groups)
  expect(ranked.map(({ article: { id }, matched }) => [id, matched])).toEqual([
    [2, 1],
    [1, 0],
  ])
  expect(timeRange(ranked.map((one) => one.article))).toBe('2026.03 - 2026.11')
  expect(countPlatforms(articles).map(({ label }) => label)).toEqual(['牛客', '面经', '内部资料'])
})

it('plans the rounds around the main subjects', () => {
  const facts = { rounds: 2, topCategories: ['框架'], hasObjective: true, hasSubjective: false }
  expect(focusTags(facts)).toEqual(['框架', '高频题筛查'])
  expect(planRounds(facts).map(({ focus }) => focus)).toEqual(['框架', '框架'])
  expect(planRounds({ ...facts, rounds: null, topCategories: [] })).toHaveLength(3)
})
