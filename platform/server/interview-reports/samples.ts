import type { ServerParts } from '@/platform/server/parts'
import { createReportSteps } from './report-steps'
import { finished, type ReportChanges } from './report-writer'
import { writeByRules } from './write-by-rules'

const HOUR = 3_600_000

interface Sample {
  company: string
  position: string
  hoursAgo: number
  /** Not fitted to a profile yet. */
  isBasic?: boolean
  /** How many steps were done when it stopped. */
  stopsAfter?: number
}

const samples: Sample[] = [
  { company: '拾光传媒', position: '前端开发', hoursAgo: 260 },
  { company: '海棠银行', position: '管培生', hoursAgo: 70, stopsAfter: 6 },
  { company: '青禾科技', position: '前端开发', hoursAgo: 30 },
  { company: '云杉智能', position: '产品经理', hoursAgo: 2, isBasic: true },
]

/** Reports in several states, one of which waits to be fitted to its user. */
export function addReportSamples(
  { store, clock, reports }: Pick<ServerParts, 'store' | 'clock' | 'reports'>,
  uid: number,
  profileId: number,
) {
  const { catalogue } = reports
  const steps = createReportSteps({ store, catalogue, write: writeByRules })
  samples.forEach(({ company, position, hoursAgo, isBasic, stopsAfter = Infinity }, place) => {
    const at = new Date(clock.now() - hoursAgo * HOUR)
    let report = store.reports.put({
      id: `5a3f0c1e-7b2d-4e61-9c48-00000000000${place + 1}`,
      number: store.nextId(),
      uid,
      companies: [company],
      positions: [position],
      profileId: isBasic ? null : profileId,
      resumeReady: !isBasic,
      createdAt: at,
      updatedAt: at,
    })
    let step = steps.next(report)
    for (let done = 0; step && done < stopsAfter; done++, step = steps.next(report)) {
      report = store.reports.change(report, step.work() as ReportChanges)
    }
    store.reports.change(
      report,
      step
        ? {
            processingStatus: 'INTERRUPTED',
            processingStage: step.stage,
            progress: step.progress,
          }
        : finished(!isBasic, at),
    )
  })
}
