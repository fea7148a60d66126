import { apiOf } from '@/web/core/api/calls'
import { reportCalls } from '@/web/model/calls/reports'
import type { ReportPersonalizeRequest } from '@/web/model/interviews/report-requests'

export const reportApi = apiOf(reportCalls)

export const getReport = (reportId: string) => reportApi.read({ reportId })
export const personalizeReport = (reportId: string, body: ReportPersonalizeRequest = {}) =>
  reportApi.personalize({ reportId, body })
export const refreshReport = (reportId: string) => reportApi.refresh({ reportId, body: {} })
