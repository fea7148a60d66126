import { randomUUID } from 'node:crypto'
import { newSecret } from '@/platform/server/accounts/accounts'
import { Refusal } from '@/platform/server/http/envelope'
import type { ServerParts } from '@/platform/server/parts'
import { reportPushes } from '@/web/model/calls/reports'
import type { ReportCreateRequest } from '@/web/model/interviews/report-requests'
import { beginAnew, isReadable } from './editions'
import { createReportSteps } from './report-steps'
import { finished, type ReportChanges, type StoredReport } from './report-writer'
import { createModelWriter } from './write-by-model'
import { writeByRules } from './write-by-rules'
import { createCatalogue } from './write-ups/catalogue'

const DAY = 86_400_000
const SHARED_FOR = 30 * DAY

type Parts = Pick<ServerParts, 'store' | 'clock' | 'events' | 'realModel' | 'log'>

/** Reports on interviews, made step by step in the background. */
export function createReports({ store, clock, events, realModel, log }: Parts) {
  const { reports, profiles } = store
  const catalogue = createCatalogue(clock.now())
  const write = realModel ? createModelWriter(realModel) : writeByRules
  const steps = createReportSteps({ store, catalogue, write })
  /** The step that each report is at. Whatever ends a run takes it away. */
  const turns = new Map<string, object>()
  const now = () => new Date(clock.now())

  function tell(report: StoredReport, changes: ReportChanges): StoredReport {
    const changed = reports.change(report, { ...changes, updatedAt: now() })
    const { id, uid, processingStatus: status, processingStage: stage, progress } = changed
    const update = { reportId: id, status, stage, progress: progress ?? undefined }
    events.push(uid, reportPushes.update, update, id)
    return changed
  }

  function goOn(report: StoredReport): StoredReport {
    const step = steps.next(report)
    if (!step) return finish(report)
    const turn = {}
    turns.set(report.id, turn)

    const keep = (changes: ReportChanges) =>
      store.together(() => {
        const present = turns.get(report.id) === turn && reports.find(report.id)
        if (present) goOn(reports.change(present, changes))
      })
    const fail = (error: unknown) => {
      log(`报告生成失败：${error instanceof Error ? error.message : String(error)}`)
      store.together(() => {
        const present = turns.get(report.id) === turn && reports.find(report.id)
        if (present) stop(present, 'FAILED', '生成内容时出错，已完成的部分会保留，请稍后继续处理。')
      })
    }
    function take() {
      if (turns.get(report.id) !== turn) return
      try {
        const changes = step!.work()
        if (changes instanceof Promise) changes.then(keep).catch(fail)
        else keep(changes)
      } catch (error) {
        fail(error)
      }
    }
    store.afterwards(() => void clock.after(step.time, take))
    return tell(report, { processingStage: step.stage, progress: step.progress })
  }

  function finish(report: StoredReport): StoredReport {
    turns.delete(report.id)
    return tell(report, finished(steps.profileOf(report) !== null, now()))
  }

  function stop(
    report: StoredReport,
    processingStatus: 'FAILED' | 'CANCELED' | 'INTERRUPTED',
    progress: string,
  ): StoredReport {
    turns.delete(report.id)
    return tell(report, { processingStatus, progress })
  }

  const start = (report: StoredReport, changes: ReportChanges = {}): StoredReport =>
    goOn(reports.change(report, { ...changes, processingStatus: 'PROCESSING' }))

  function refuseWhileRunning({ processingStatus }: StoredReport) {
    if (processingStatus === 'PROCESSING') throw new Refusal(409, '报告正在生成中')
  }

  // Whoever was at work here is gone; the user decides whether it goes on.
  store.together(() => {
    for (const report of reports.all()) {
      if (report.processingStatus !== 'PROCESSING') continue
      stop(report, 'INTERRUPTED', '服务重启，生成已中断。可以从中断处继续处理。')
    }
  })

  return {
    catalogue,
    /** Without a choice the default profile is taken, if it has any content. */
    create(uid: number, { profileId, ...order }: ReportCreateRequest): StoredReport {
      const chosen = profileId
        ? profiles.own(uid, profileId)
        : profiles.of(uid).find(({ isDefault }) => isDefault)
      const id = randomUUID()
      const times = { createdAt: now(), updatedAt: now() }
      const known = { number: store.nextId(), profileId: chosen?.id ?? null }
      const report = reports.put({ id, uid, ...known, ...order, ...times })
      return start(report, { resumeReady: steps.profileOf(report) !== null })
    },
    personalize(report: StoredReport, profileId?: number): StoredReport {
      refuseWhileRunning(report)
      if (!isReadable(report)) throw new Refusal(409, '基础题库完成后才能补全个性化内容')
      const chosen = profileId
        ? profiles.own(report.uid, profileId)
        : profiles.of(report.uid).find(({ isDefault }) => isDefault)
      const fitted = reports.change(report, { profileId: chosen?.id ?? null })
      if (!steps.profileOf(fitted)) throw new Refusal(400, '这份档案还没有简历内容')
      const begun = beginAnew(report, { ...report.whole, written: ['index'] })
      return start(fitted, { ...begun, resumeReady: true })
    },
    cancel(report: StoredReport): StoredReport {
      if (report.processingStatus !== 'PROCESSING') throw new Refusal(409, '报告已不在生成中')
      return stop(report, 'CANCELED', '已停止当前生成任务，可稍后继续处理。')
    },
    /** Goes on where it stopped. */
    resume(report: StoredReport): StoredReport {
      refuseWhileRunning(report)
      if (report.processingStatus === 'COMPLETED') throw new Refusal(409, '报告已经生成')
      return start(report)
    },
    refresh(report: StoredReport): StoredReport {
      refuseWhileRunning(report)
      return start(report, { ...beginAnew(report), resumeReady: steps.profileOf(report) !== null })
    },
    remove(report: StoredReport): void {
      turns.delete(report.id)
      reports.drop(report)
    },
    /** A link that still holds stays; a new one has an address of its own. */
    share(report: StoredReport): StoredReport {
      if (!isReadable(report)) throw new Refusal(409, '报告完成后才能分享')
      if (isShared(report, clock.now())) return report
      return reports.change(report, {
        shareKey: newSecret().slice(0, 22),
        shareTier: report.reportTier,
        shareExpiresAt: new Date(clock.now() + SHARED_FOR),
      })
    },
    endSharing: (report: StoredReport): StoredReport =>
      reports.change(report, { shareKey: null, shareExpiresAt: null }),
    findShared: (key: string): StoredReport | undefined =>
      reports.all().find((one) => one.shareKey === key && isShared(one, clock.now())),
  }
}

const isShared = ({ shareKey, shareExpiresAt }: StoredReport, now: number): boolean =>
  shareKey !== null && (shareExpiresAt?.getTime() ?? 0) > now

export type Reports = ReturnType<typeof createReports>
