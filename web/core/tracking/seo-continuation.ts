import { z } from 'zod'
import { guardedStorage } from '@/web/core/guarded-storage'
import { parseUrl } from '@/web/core/parse-url'
import { settings } from '@/web/core/settings'
import { isPlainPath, readVisitRecord } from './seo-entry'

const SeoContinuation = z.object({
  seoJourneyId: z.string(),
  seoEntryPath: z.string(),
  seoCta: z.string(),
  seoDestination: z.string(),
  seoFlowType: z.string(),
  seoOriginJobId: z.number().optional(),
})
/** One journey from a public page into the workbench. */
export type SeoContinuation = z.infer<typeof SeoContinuation>

const stored = guardedStorage('seo_continuation', SeoContinuation)

export interface CtaClick {
  /** The page the visitor clicked on. */
  entry: string
  destination: string
  name: string
}

const ENTRY = new RegExp(
  '^/((jobs|companies|qiuzhao|weekly|blog|guides)(/.*)?' +
    '|auto-apply|job-match|resume-builder|interview-prep|application-tracker|about)?$',
)

const FLOWS: [RegExp, string][] = [
  [/^\/dashboard\/apply-job\/\d+\/?$/, 'job'],
  [/^\/dashboard\/jobs$/, 'hall'],
  [/^\/dashboard\/apply$/, 'apply'],
  [/^\/dashboard\/profile/, 'profile'],
  [/^\/dashboard\/mianjing/, 'interview'],
  [/^\/dashboard\/status$/, 'status'],
  [/^\/dashboard\/coach$/, 'coach'],
]

function flowType({ pathname, searchParams }: URL): string {
  const flow = FLOWS.find(([path]) => path.test(pathname))?.[1] ?? 'workspace'
  return flow === 'apply' && searchParams.has('jobIds') ? 'batch' : flow
}

/** Where a link really leads: the login page only stands in between. */
function readTarget(destination: string): URL | null {
  const origin = settings.siteOrigin
  const link = parseUrl(destination, origin)
  if (link?.origin !== origin) return null
  if (link.pathname !== '/auth') return link
  const target = parseUrl(link.searchParams.get('redirect') ?? '/', origin)
  return target?.origin === origin ? target : null
}

/** The journey that a click on a public page begins; null when it leads nowhere we follow. */
export function startJourney(click: CtaClick): SeoContinuation | null {
  const target = readTarget(click.destination)
  const entry = click.entry.replace(/[?#].*$/s, '') || '/'
  if (!target || !/^\/dashboard(\/|$)/.test(target.pathname)) return null
  if (!ENTRY.test(entry) || !isPlainPath(entry)) return null
  const flow = flowType(target)
  const job = /\d+(?=\/?$)/.exec(target.pathname)?.[0]
  return {
    seoJourneyId: crypto.randomUUID(),
    seoEntryPath: entry,
    seoCta: /^[\w-]{1,80}$/.test(click.name) ? click.name : 'public-link',
    seoDestination: target.pathname,
    seoFlowType: flow,
    ...(flow === 'job' && { seoOriginJobId: Number(job) }),
  }
}

/** The journey of this tab as event metadata; a click begins a new one. */
export function readSeoContinuation(
  uid?: number | null,
  click?: CtaClick,
): SeoContinuation | Record<string, never> {
  if (click) {
    const journey = startJourney(click)
    if (!journey) return {}
    stored.write(journey, uid ?? null)
    return journey
  }
  return readVisitRecord(stored, uid) ?? {}
}
