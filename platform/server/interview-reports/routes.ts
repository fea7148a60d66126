import { Refusal } from '@/platform/server/http/envelope'
import { pageOf } from '@/platform/server/http/page-of'
import { resource } from '@/platform/server/http/resource'
import { questionCalls } from '@/web/model/calls/questions'
import { reportCalls } from '@/web/model/calls/reports'
import type { InterviewReportDetail } from '@/web/model/interviews/report-requests'
import { guestsViewOf, readableOf } from './editions'
import type { StoredReport } from './report-writer'

const FRESH_FOR = 7 * 86_400_000

const describe = (report: StoredReport) => ({
  ...readableOf(report),
  id: report.number,
  reportId: report.id,
})

export const reportRoutes = resource(reportCalls, (parts) => {
  const { reports, address } = parts
  const { catalogue } = reports
  const own = ({ uid, reportId }: { uid: number; reportId: string }) =>
    parts.store.reports.own(uid, reportId)
  const publicUrlOf = ({ shareKey }: StoredReport) =>
    shareKey && `${address()}/mianjing/share/${shareKey}`

  function detail(report: StoredReport): InterviewReportDetail {
    const { processedAt, articleIds, read } = readableOf(report)
    return {
      ...describe(report),
      publicUrl: publicUrlOf(report),
      refreshSuggestedAt: processedAt && new Date(processedAt.getTime() + FRESH_FOR),
      articles: catalogue.read(articleIds),
      objectiveQuestions: catalogue.questions(articleIds.slice(0, read)),
    }
  }

  function shared(key: string): StoredReport {
    const report = reports.findShared(key)
    if (!report) throw new Refusal(404, '分享链接不存在或已过期')
    return guestsViewOf(report)
  }

  return {
    list({ uid, query: { processingStatus, ...page } }) {
      const found = parts.store.reports
        .of(uid)
        .filter((one) => !processingStatus || one.processingStatus === processingStatus)
        .toReversed()
      return pageOf(found.map(describe), page)
    },
    create: ({ uid, body }) => describe(reports.create(uid, body)),
    read: (call) => detail(own(call)),
    // Visitors know the report by its link alone.
    readShared: ({ reportId }) => ({
      ...detail(shared(reportId)),
      id: undefined,
      reportId,
      publicUrl: null,
    }),
    progress({ uid, reportId }) {
      const mine = parts.store.reports.find(reportId)
      const report = mine && mine.uid === uid ? mine : shared(reportId)
      const { processingStatus: status, processingStage: stage, progress } = report
      return { reportId, status, stage, progress: progress ?? undefined }
    },
    personalize: ({ body: { profileId }, ...call }) =>
      describe(reports.personalize(own(call), profileId)),
    share(call) {
      const report = reports.share(own(call))
      return {
        publicUrl: publicUrlOf(report)!,
        shareExpiresAt: report.shareExpiresAt,
        shareTier: report.shareTier,
      }
    },
    endSharing(call) {
      reports.endSharing(own(call))
    },
    cancel: (call) => describe(reports.cancel(own(call))),
    resume: (call) => describe(reports.resume(own(call))),
    refresh: (call) => describe(reports.refresh(own(call))),
    remove: (call) => reports.remove(own(call)),
  }
})

export const questionRoutes = resource(questionCalls, ({ reports: { catalogue } }) => ({
  search({ query: { keyword, category, questionType, articleIds, ...page } }) {
    const sought = keyword?.trim().toLowerCase() ?? ''
    const found = catalogue
      .questions(articleIds?.length ? articleIds : undefined)
      .filter((one) => !category || one.category === category)
      .filter((one) => !questionType || one.questionType === questionType)
      .filter(({ question, keywords, subCategory }) =>
        [question, subCategory ?? '', ...keywords].some((text) =>
          text.toLowerCase().includes(sought),
        ),
      )
      .toSorted((a, b) => b.frequency - a.frequency)
    return pageOf(found, page)
  },
}))
