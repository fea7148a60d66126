import { z } from 'zod'
import { readPath, sanitizeDashboardPath } from '@/web/core/entry/dashboard-path'
import { guardedStorage } from '@/web/core/guarded-storage'
import type { OnboardingProgress } from '@/web/model/profiles/onboarding-progress'

/** The dashboard path at which a user continues after onboarding. */
const OnboardingTarget = z.object({
  path: z.string().refine((path) => sanitizeDashboardPath(path) !== null),
})

const stored = guardedStorage('onboarding_target', OnboardingTarget)

export function saveOnboardingTarget(path: string, ownerUid: number | null = null): void {
  if (sanitizeDashboardPath(path)) stored.write({ path }, ownerUid)
}

export const readOnboardingTarget = (ownerUid: number | null = null): string | null =>
  stored.read(ownerUid)?.path ?? null

/** The job hall shows some job's details from the start, and names it in its address. */
const nothingChosen = ['tab', 'from', 'onboarding', 'viewJob', 'assistant']

/** Names a job, an employer or the like: a mere page of the workbench is nothing that one came for. */
function isChoice(path: string): boolean {
  const { pathname, searchParams } = readPath(path)
  if (pathname.startsWith('/dashboard/apply-job/')) return true
  if (/^\/dashboard(?:\/home)?\/?$/.test(pathname)) return false
  return [...searchParams.keys()].some((key) => !nothingChosen.includes(key))
}

/** The goal as far as it is worth leading a newcomer back to it. */
export function readChosenTarget(ownerUid: number | null = null): string | null {
  const path = readOnboardingTarget(ownerUid)
  return path && isChoice(path) ? path : null
}

/** For whoever is led to onboarding: the first goal holds, unless only the next one names something. */
export function noteOnboardingTarget(path: string, ownerUid: number | null = null): void {
  const target = readOnboardingTarget(ownerUid)
  if (!target || (isChoice(path) && !isChoice(target))) saveOnboardingTarget(path, ownerUid)
}

export const clearOnboardingTarget = (): void => stored.clear()

/** Right after a login: a guest's target becomes the user's. */
export function rebindOnboardingTarget(ownerUid: number): void {
  const path = readOnboardingTarget()
  if (path) saveOnboardingTarget(path, ownerUid)
}

/** What continues after onboarding, in words for the user. */
export function continuationIntentText(path: string): string {
  const intent = readPath(path).searchParams.get('intent')?.trim().slice(0, 100)
  if (intent) return intent
  return path.startsWith('/dashboard/apply-job/') ? '继续刚才的岗位投递' : '继续刚才选择的岗位'
}

export const isOnboardingTargetSkipped = (
  progress: Pick<OnboardingProgress, 'targetSkippedAt' | 'completedAt'> | null | undefined,
): boolean => Boolean(progress?.targetSkippedAt && !progress.completedAt)
