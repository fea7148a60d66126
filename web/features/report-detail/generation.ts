import type { ReportProcessingStage } from '@/web/model/interviews/interview-report'

/** What the page knows of a report under way. */
export interface GenerationFacts {
  stage: ReportProcessingStage | null | undefined
  /** The server's own words. */
  text: string
  resumeReady: boolean
}

export interface ArticleProgress {
  current: number
  total?: number
  percent?: number
}

/** How many write-ups have been found, or read out of how many. */
export function readArticleProgress(text: string): ArticleProgress | null {
  const read = /处理文章\s*(\d+)\/(\d+)/.exec(text)
  if (read) {
    const [current, total] = [Number(read[1]), Number(read[2])]
    const percent = Math.min(100, Math.round((100 * current) / total))
    return total ? { current, total, percent } : { current, total }
  }
  const found = /找到\s*(\d+)\s*篇/.exec(text)
  return found && { current: Number(found[1]) }
}

/** How far each piece of writing is, with a résumé to fit the report to and without. */
const steps = [
  ['客观题索引', 18, 45],
  ['基础报告摘要', 32, 72],
  ['开始补全个性化内容', 46, 46],
  ['自我介绍', 58, 58],
  ['项目准备材料', 72, 72],
  ['面试题回答', 86, 86],
  ['反问建议', 96, 96],
] as const

function writtenPercent({ text, resumeReady }: GenerationFacts): number {
  const [, withResume, without] = steps.find(([marker]) => text.includes(marker)) ?? ['', 50, 56]
  return resumeReady ? withResume : without
}

/** Never quite done, as long as the server is at it. */
export function overallPercent(facts: GenerationFacts): number {
  const { stage, text } = facts
  if (!stage) return 0
  const articles = readArticleProgress(text)
  if (stage === 'crawling') {
    const found = articles?.current ?? 0
    return Math.round(0.28 * Math.min(92, Math.max(found ? 42 : 28, 6 * found)))
  }
  if (stage === 'processing_articles') return Math.round(28 + 0.42 * (articles?.percent ?? 16))
  return Math.min(99, stage === 'generating' ? Math.round(70 + 0.3 * writtenPercent(facts)) : 100)
}

/** How far a report was, and when. */
export interface Passed {
  percent: number
  at: number
}

/** At the pace since `begun`; null until there is one, and once nothing is left to wait for. */
export function remainingTime(begun: Passed, { percent, at }: Passed): string | null {
  const done = percent - begun.percent
  if (done <= 0 || percent >= 100) return null
  const seconds = ((at - begun.at) / 1000 / done) * (100 - percent)
  return seconds <= 45 ? '少于 1 分钟' : `约 ${Math.ceil(seconds / 60)} 分钟`
}

const stageLabels: Record<ReportProcessingStage, string> = {
  crawling: '搜索面经文章...',
  processing_articles: '处理文章中...',
  generating: '生成报告内容...',
  waiting_personalization: '等待上传简历',
  completed: '已完成',
}

export const stageLabel = (stage: ReportProcessingStage | null | undefined): string =>
  stage ? stageLabels[stage] : '处理中...'
