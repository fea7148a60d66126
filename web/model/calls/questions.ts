import { QuestionListQuery, QuestionPage } from '@/web/model/interviews/interview-question'
import type { CallTable } from './call'

/** The questions of all write-ups; visitors of a shared report look things up, too. */
export const questionCalls = {
  search: {
    method: 'GET',
    path: '/questions',
    open: true,
    query: QuestionListQuery,
    result: QuestionPage,
  },
} satisfies CallTable
