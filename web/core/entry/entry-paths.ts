import {
  type OnboardingProgress,
  shouldRedirectToOnboarding,
} from '@/web/model/profiles/onboarding-progress'
import { readPath, sanitizeDashboardPath } from './dashboard-path'
import { parseSeoJobIds } from './job-selection'

export const homePagePath = '/dashboard/home'
export const applyPagePath = '/dashboard/apply'

/** Where the entries of the WeChat menu lead. */
export const wechatEntryPaths = {
  jobs: '/dashboard/jobs',
  apply: applyPagePath,
  coach: '/dashboard/coach',
} as const

/** An entry of the menu goes by its name, any other page by its path. */
export const wechatEntryTarget = (target: unknown): string =>
  target === 'apply' || target === 'coach'
    ? wechatEntryPaths[target]
    : (sanitizeDashboardPath(target) ?? wechatEntryPaths.jobs)

export const wechatEntryName = (path: string): string =>
  Object.entries(wechatEntryPaths).find(([, known]) => known === path)?.[0] ?? path

/** Inside WeChat its own page logs in: the phone can't scan a code that it shows itself. */
export function wechatEntryRedirect(fullPath: unknown, userAgent: string) {
  const path = /MicroMessenger/i.test(userAgent) && sanitizeDashboardPath(fullPath)
  return path ? { path: '/wechat/entry', query: { target: wechatEntryName(path) } } : null
}

/**
 * The start page of the one job chosen on the public site, or null. Throws a text for the user
 * when the selection is invalid.
 */
export function seoApplyRedirectPath(
  jobIds: unknown,
  from: unknown,
  intent: unknown,
): string | null {
  if (from !== 'seo') return null
  const ids = parseSeoJobIds(jobIds)
  if (ids.length !== 1) return null
  const query = new URLSearchParams({ from: 'seo', ...(typeof intent === 'string' && { intent }) })
  return `/dashboard/apply-job/${ids[0]}?${query}`
}

export interface SeoJobEntry {
  jobId: number
  path: string
}

/** A link from the public site to the start page of one job. */
export function parseSeoJobEntryPath(path: unknown): SeoJobEntry | null {
  const safe = sanitizeDashboardPath(path)
  if (!safe) return null
  const { pathname, searchParams } = readPath(safe)
  if (pathname === applyPagePath) return parseSeoJobEntryPath(readApplyLink(searchParams))
  const jobId = Number(/^\/dashboard\/apply-job\/([1-9]\d*)$/.exec(pathname)?.[1])
  const fromSite = ['seo', 'seo_hall'].includes(searchParams.get('from') ?? '')
  return fromSite && Number.isSafeInteger(jobId) ? { jobId, path: safe } : null
}

function readApplyLink(query: URLSearchParams): string | null {
  try {
    return seoApplyRedirectPath(query.get('jobIds'), query.get('from'), query.get('intent'))
  } catch {
    return null
  }
}

/** Where a fresh login leads: always a page of the workbench itself. */
export function resolvePostLoginTarget(
  progress: OnboardingProgress | null | undefined,
  target: unknown,
): string {
  // Who came to apply for one job goes straight to it.
  const entry = parseSeoJobEntryPath(target)
  if (entry) return entry.path
  if (shouldRedirectToOnboarding(progress, 'dashboard')) return '/onboarding'
  return sanitizeDashboardPath(target) ?? '/dashboard'
}
