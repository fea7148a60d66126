import type { Store } from '@/platform/server/store'
import type { ReportProcessingStage } from '@/web/model/interviews/interview-report'
import { isFromTarget } from '@/web/model/interviews/report-target'
import { hasProfileContent } from '@/web/model/profile-form'
import { ReportPiece } from './kinds'
import type { ReportChanges, ReportSource, ReportWriter, StoredReport } from './report-writer'
import type { Catalogue } from './write-ups/catalogue'

export interface ReportStep {
  stage: ReportProcessingStage
  /** Pages find out by its words how far the report has got. */
  progress: string
  /** Milliseconds before it is done, for people to see it. */
  time: number
  work: () => ReportChanges | Promise<ReportChanges>
}

/** Where the sample write-ups are from. Nothing of it is read on the web. */
const places = ['niuke', 'xiaohongshu', 'internal']

const pieceTexts: Record<ReportPiece, string> = {
  index: '正在整理客观题索引...',
  summary: '正在生成基础报告摘要...',
  start: '开始补全个性化内容...',
  intro: '正在生成自我介绍...',
  projects: '正在生成项目准备材料...',
  answers: '正在生成面试题回答...',
  reverse: '正在生成反问建议...',
}
const basicPieces: ReportPiece[] = ['index', 'summary']

interface StepParts {
  store: Pick<Store, 'profiles'>
  catalogue: Catalogue
  write: ReportWriter
}

/** Tells what comes next by what a report has already, so that any stop is only a pause. */
export function createReportSteps({ store, catalogue, write }: StepParts) {
  /** The content that the report is fitted to. */
  function profileOf({ profileId, uid }: StoredReport) {
    const profile = store.profiles.find(profileId ?? 0)
    return profile?.uid === uid && hasProfileContent(profile.record) ? profile.record : null
  }

  const sourceOf = (report: StoredReport): ReportSource => ({
    report,
    profile: profileOf(report),
    writeUps: catalogue.read(report.articleIds),
    questions: catalogue.questions(report.articleIds).toSorted((a, b) => b.frequency - a.frequency),
  })

  function search(report: StoredReport): ReportStep {
    const { companies, articleIds, searched } = report
    return {
      stage: 'crawling',
      progress: searched
        ? `找到 ${articleIds.length} 篇示例面经，正在继续查找...`
        : '正在查找示例面经...',
      time: 2500,
      work() {
        const read = places.slice(0, searched + 1)
        const all = catalogue.find(report)
        const found = all.filter(({ sourcePlatform }) => read.includes(sourcePlatform ?? ''))
        const own = found.filter((one) => isFromTarget(companies, one))
        return {
          searched: searched + 1,
          articleIds: found.map(({ id }) => id),
          expandedCompanies: [...new Set(own.flatMap(({ company }) => company ?? []))],
          expandedPositions: [...new Set(found.flatMap(({ position }) => position ?? []))],
        }
      },
    }
  }

  const readNext = ({ read, articleIds }: StoredReport): ReportStep => ({
    stage: 'processing_articles',
    progress: `处理文章 ${read}/${articleIds.length}`,
    time: 1200,
    work: () => ({ read: read + 1 }),
  })

  function writeNext(report: StoredReport): ReportStep | null {
    const pieces = profileOf(report) ? ReportPiece.options : basicPieces
    const piece = pieces.find((one) => !report.written.includes(one))
    if (!piece) return null
    const written = [...report.written, piece]
    const work = () => {
      const changes = write(piece, sourceOf(report))
      return changes instanceof Promise
        ? changes.then((later) => ({ ...later, written }))
        : { ...changes, written }
    }
    return { stage: 'generating', progress: pieceTexts[piece], time: 2500, work }
  }

  return {
    profileOf,
    /** Null when the report is done. */
    next(report: StoredReport): ReportStep | null {
      if (report.searched < places.length) return search(report)
      if (report.read < report.articleIds.length) return readNext(report)
      return writeNext(report)
    },
  }
}
