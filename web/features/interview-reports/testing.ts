import { InterviewReportDetail } from '@/web/model/interviews/report-requests'

/** Builders for tests: a case names only what it is about. */
export const reportDetail = (
  fields: Partial<InterviewReportDetail> = {},
): InterviewReportDetail => ({
  ...InterviewReportDetail.parse({
    reportId: 'a',
    uid: 7,
    companies: ['青禾科技'],
    positions: ['前端开发'],
    processingStatus: 'PROCESSING',
    processingStage: 'crawling',
  }),
  ...fields,
})
