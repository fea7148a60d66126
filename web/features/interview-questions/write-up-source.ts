import { settings } from '@/web/core/settings'
import type { ReportArticle } from '@/web/model/interviews/interview-question'
import { safeHttpUrl } from '@/web/model/safe-http-url'
import type { Tone } from '@/web/ui/marks'

const platforms = new Map<string, { label: string; tone: Tone }>([
  ['niuke', { label: '牛客', tone: 'moss' }],
  ['xiaohongshu', { label: '小红书', tone: 'rose' }],
  ['internal', { label: '内部资料', tone: 'sand' }],
])
const elsewhere = { label: '面经', tone: 'neutral' } as const

export const platformOf = (name: string | null | undefined) =>
  platforms.get(name ?? '') ?? elsewhere

const FORUM_ID = /^niuke_(.+)$/s

/** Where the original stands. Collected addresses may be anything: only a plain web address is one. */
export function writeUpLink({ sourcePlatform, sourceId, url }: ReportArticle): string | null {
  const id = sourcePlatform === 'niuke' ? FORUM_ID.exec(sourceId)?.[1] : undefined
  return safeHttpUrl(
    id ? settings.interviewForumPage.replace('{id}', () => encodeURIComponent(id)) : url?.trim(),
  )
}

/** Dialogs lead to the original only where its address was collected. */
export const collectedLink = (writeUp: ReportArticle): string | null =>
  writeUp.url ? writeUpLink(writeUp) : null

const joined = (parts: (string | null | undefined)[]) => parts.filter(Boolean).join(' · ')

export const originOf = ({ company, position, sourcePlatform }: ReportArticle): string =>
  joined([company, position, platformOf(sourcePlatform).label])

export const employerOf = ({ company, position }: ReportArticle): string =>
  joined([company, position]) || '来源面经'

/** What is known of the interview. */
export const factsOf = ({
  season,
  city,
  interviewType,
  interviewRounds,
}: ReportArticle): string[] =>
  [season, city, interviewType, interviewRounds && `${interviewRounds} 轮`].filter(
    (fact): fact is string => Boolean(fact),
  )

const kinds: Record<string, string> = { objective: '客观题', subjective: '主观题' }

export const questionKindLabel = (kind: string): string => kinds[kind] ?? kind
