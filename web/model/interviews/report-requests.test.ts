import { expect, test } from 'vitest'
import { InterviewArticle, QuestionListQuery } from './interview-question'
import { InterviewReportChange } from './interview-report'
import { InterviewReportDetail, ReportCreateRequest } from './report-requests'

const article = { sourceId: 'a1', sourcePlatform: 'niuke', title: '一面', content: '自我介绍' }
const report = { reportId: '7c0e', uid: 1 }

test('a report stays readable whatever platform its articles come from', () => {
  const internal = { ...article, sourcePlatform: 'internal' }
  const detail = InterviewReportDetail.parse({
    ...report,
    articles: [article, internal],
    objectiveQuestions: [
      { sourceId: 'q1', questionType: 'objective', question: '？', sourceArticle: internal },
    ],
  })
  expect(detail.articles.map((entry) => entry.sourcePlatform)).toEqual(['niuke', 'internal'])
  expect(detail).toMatchObject({ processingStatus: 'PENDING', reportTier: 'basic', articleIds: [] })
  expect(InterviewArticle.safeParse(internal).success).toBe(false)
})

test('a change of a report leaves alone what it does not name', () => {
  expect(InterviewReportChange.parse({ reportTier: 'personalized' })).toEqual({
    reportTier: 'personalized',
  })
})

test.each([
  ['12, 面经, 7,, 1.5', [12, 7]],
  [
    ['12', ' 7 ', '面经', '', null, 3],
    [12, 7, 3],
  ],
  [undefined, undefined],
])('article ids %j read as %j', (articleIds, ids) => {
  expect(QuestionListQuery.parse({ articleIds }).articleIds).toEqual(ids)
  expect(QuestionListQuery.parse({})).toEqual({ page: 1, pageSize: 20 })
})

test('a report needs a company and a position', () => {
  const { error } = ReportCreateRequest.safeParse({ companies: [], positions: [] })
  expect(error?.issues.map((issue) => issue.message)).toEqual([
    '至少指定一个公司',
    '至少指定一个职位',
  ])
})
