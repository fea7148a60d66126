import { z } from 'zod'
import { InterviewReport, InterviewReportChange } from '@/web/model/interviews/interview-report'
import {
  InterviewReportDetail,
  ReportCreateRequest,
  ReportListPage,
  ReportListQuery,
  ReportPersonalizeRequest,
  ReportProgressUpdate,
  ReportShareResult,
} from '@/web/model/interviews/report-requests'
import type { CallTable, PushTable } from './call'

/** What an act has changed, where the server tells. */
const Changed = InterviewReportChange.nullish().transform((change) => change ?? {})

/** What the user has had made about interviews at a company. */
export const reportCalls = {
  list: { method: 'GET', path: '/reports', query: ReportListQuery, result: ReportListPage },
  create: {
    method: 'POST',
    path: '/reports',
    once: true,
    body: ReportCreateRequest,
    result: InterviewReport,
  },
  read: { method: 'GET', path: '/reports/:reportId', result: InterviewReportDetail },
  /** For whoever holds the link of a shared report; the id is the one in the link. */
  readShared: {
    method: 'GET',
    path: '/reports/public/:reportId',
    open: true,
    result: InterviewReportDetail,
  },
  /** Also for the id in a shared report's link. */
  progress: {
    method: 'GET',
    path: '/reports/:reportId/progress',
    open: true,
    result: ReportProgressUpdate,
  },
  /** Fits a report to one of the user's profiles. */
  personalize: {
    method: 'POST',
    path: '/reports/:reportId/personalize',
    body: ReportPersonalizeRequest,
    result: Changed,
  },
  share: { method: 'POST', path: '/reports/:reportId/share', result: ReportShareResult },
  /** Whoever holds the link finds nothing any more. */
  endSharing: { method: 'DELETE', path: '/reports/:reportId/share' },
  cancel: { method: 'POST', path: '/reports/:reportId/cancel', result: Changed },
  resume: {
    method: 'POST',
    path: '/reports/:reportId/resume',
    body: z.object({}),
    result: Changed,
  },
  /** Makes a finished report anew from what was collected since. */
  refresh: {
    method: 'POST',
    path: '/reports/:reportId/refresh',
    body: z.object({}),
    result: Changed,
  },
  remove: { method: 'DELETE', path: '/reports/:reportId', once: true },
} satisfies CallTable

export const reportPushes = {
  update: { channel: 'report:*', event: 'UPDATE', payload: ReportProgressUpdate },
} satisfies PushTable
