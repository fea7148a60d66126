import { firstQuestionText, isRealQuestion, platformOf } from '@/web/features/interview-questions'
import type { ReportArticle } from '@/web/model/interviews/interview-question'
import { isFromTarget, isOffTarget } from '@/web/model/interviews/report-target'
import type { QuestionGroup } from './question-bank'
import { articleRelevance } from './relevance'

const DAY = 86_400_000

/** A write-up with what a reader wants to know before opening it. */
export interface Source {
  article: ReportArticle
  /** Questions of the bank, as it is filtered now, that come from here. */
  matched: number
  /** Questions to go over: those, or what the text itself asks. */
  questionCount: number
  preview: string[]
  /** It tells of the report's own company. */
  isOwn: boolean
}

const extractedTexts = ({ extractedQuestions }: ReportArticle): string[] => [
  ...new Set(
    (extractedQuestions ?? [])
      .map(({ question }) => question)
      .filter(isRealQuestion)
      .map(firstQuestionText),
  ),
]

/** The write-ups about the report's targets: those on its companies first, then the most useful. */
export function rankSources(
  articles: readonly ReportArticle[],
  terms: readonly string[],
  groups: readonly QuestionGroup[],
  companies: readonly string[] = [],
): Source[] {
  const asked = groups.flatMap(({ questions }) => questions)
  return articles
    .filter((article) => !isOffTarget(article, terms))
    .map((article) => {
      const matches = article.id
        ? asked.filter(({ sourceArticle }) => sourceArticle?.id === article.id)
        : []
      const extracted = extractedTexts(article)
      const preview = matches.length ? matches.map(({ question }) => question) : extracted
      return {
        article,
        matched: matches.length,
        questionCount: matches.length || extracted.length,
        preview: preview.slice(0, 3),
        isOwn: isFromTarget(companies, article),
        score: 20 * matches.length + articleRelevance(article, terms),
      }
    })
    .filter(({ score, questionCount }) => score > 0 || questionCount > 0)
    .toSorted(
      (a, b) =>
        Number(b.isOwn) - Number(a.isOwn) ||
        b.score - a.score ||
        timeOf(b.article) - timeOf(a.article),
    )
}

const timeOf = ({ createdAt }: ReportArticle): number => createdAt?.getTime() ?? 0

export const fitLabel = ({ matched, questionCount }: Source): string => {
  if (matched) return '题库命中'
  return questionCount >= 3 ? '更贴岗' : '可复盘'
}

export function ageOf({ createdAt }: ReportArticle, now: number) {
  if (!createdAt) return { label: '时间待确认', tone: 'neutral' } as const
  const days = (now - createdAt.getTime()) / DAY
  if (days <= 180) return { label: '近 6 个月', tone: 'success' } as const
  if (days <= 365) return { label: '6-12 个月', tone: 'warning' } as const
  return { label: '1-2 年', tone: 'neutral' } as const
}

export const isRecent = ({ createdAt }: ReportArticle, now: number): boolean =>
  !!createdAt && now - createdAt.getTime() <= 90 * DAY

export interface PlatformCount {
  label: string
  count: number
}

// Of equal counts unknown platforms come first.
const platformOrder = ['niuke', 'xiaohongshu', 'internal']

export function countPlatforms(articles: readonly ReportArticle[]): PlatformCount[] {
  const counts = new Map<string, number>()
  for (const { sourcePlatform } of articles) {
    const platform = sourcePlatform ?? 'other'
    counts.set(platform, (counts.get(platform) ?? 0) + 1)
  }
  return [...counts]
    .toSorted(([a, m], [b, n]) => n - m || platformOrder.indexOf(a) - platformOrder.indexOf(b))
    .map(([platform, count]) => ({ label: platformOf(platform).label, count }))
}

export const platformSummary = (platforms: readonly PlatformCount[]): string =>
  platforms.map(({ label, count }) => `${label} ${count}`).join(' · ') || '平台分布生成后展示'

/** The months that the write-ups are from. Empty without dates. */
export function timeRange(articles: readonly ReportArticle[]): string {
  const times = articles.map(timeOf).filter(Boolean)
  if (times.length === 0) return ''
  const [first, last] = [Math.min(...times), Math.max(...times)].map((time) => {
    const date = new Date(time)
    return `${date.getFullYear()}.${String(date.getMonth() + 1).padStart(2, '0')}`
  })
  return first === last ? first! : `${first} - ${last}`
}
