import type { NavigationGuardReturn, RouteLocationNormalized, Router } from 'vue-router'
import { START_LOCATION } from 'vue-router'
import {
  parseSeoJobEntryPath,
  seoApplyRedirectPath,
  wechatEntryRedirect,
} from '@/web/core/entry/entry-paths'
import { isGuestJobHallRoute } from '@/web/core/entry/guest-hall'
import { showFailure } from '@/web/core/failure'
import { isDesktopWorkbench } from '@/web/core/reports/client-kind'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { noteOnboardingTarget } from '@/web/core/session/onboarding-target'
import { useUserStore } from '@/web/core/session/user-store'
import { SECTIONS } from '@/web/model/client/sections'
import { shouldRedirectToOnboarding } from '@/web/model/profiles/onboarding-progress'

type Target = RouteLocationNormalized
/** Nothing: the next rule decides. */
type Verdict = NavigationGuardReturn

/**
 * Every navigation passes these rules in order; the first verdict holds. Nobody is sent to a page
 * that is not there: its path leads elsewhere, where the same rule would send them again, without end.
 */
export const createNavigationGuard =
  (router: Router) =>
  async (to: Target, from: Target): Promise<Verdict> => {
    const early = toChosenJob(to) ?? (await toWorkbench(to))
    if (early !== undefined) return early
    if (!to.meta.requiresAuth) return true
    const user = useUserStore()
    if (!user.isLoggedIn) return toLogin(to, router)
    if (user.userInfo?.legacyAccountOwnerUid) return toSettings(to, router)
    return (await noteApplication(to, from, router)) ?? toOnboarding(to, router) ?? true
  }

/** A public link that applies to one job leads to that job's start page. */
function toChosenJob({ path, query }: Target): Verdict {
  if (path !== '/dashboard/apply') return undefined
  try {
    const target = seoApplyRedirectPath(query['jobIds'], query['from'], query['intent'])
    return target ? { ...splitPath(target), replace: true } : undefined
  } catch {
    // The task list explains what is wrong with the selection.
    return undefined
  }
}

function splitPath(path: string) {
  const [pathname = '', query] = path.split('?')
  return { path: pathname, query: Object.fromEntries(new URLSearchParams(query)) }
}

/** Who is signed in has no use for the landing page, nor has who has installed the client. */
async function toWorkbench({ name }: Target): Promise<Verdict> {
  if (name !== 'landing') return undefined
  const user = useUserStore()
  const { token } = user
  const found = user.isLoggedIn && (await user.fetchUserInfo({ sessionProbe: true }))
  if (found && user.token === token) return { path: '/dashboard', replace: true }
  return isDesktopWorkbench() ? { path: SECTIONS.jobs.route, replace: true } : undefined
}

function toLogin({ path, query, fullPath }: Target, router: Router): Verdict {
  if (isGuestJobHallRoute(path, query)) return true
  const wechat = wechatEntryRedirect(fullPath, navigator.userAgent)
  if (wechat && router.hasRoute('wechat-entry')) return wechat
  return { path: '/auth', query: { redirect: fullPath } }
}

/** A legacy account that another one manages may only use its settings. */
const toSettings = ({ name }: Target, router: Router): Verdict =>
  name === 'settings' || !router.hasRoute('settings') || { name: 'settings', replace: true }

/** An application from the public site counts as a start: its user need not settle in first. */
async function noteApplication(to: Target, from: Target, router: Router): Promise<Verdict> {
  const entry = parseSeoJobEntryPath(to.fullPath)
  if (!entry) return undefined
  const onboarding = useOnboardingStore()
  try {
    await onboarding.refresh(true)
    if (onboarding.progress && !onboarding.progress.applicationFocusedAt) {
      await onboarding.update({ action: 'continue_application', jobId: entry.jobId })
    }
    return undefined
  } catch (error) {
    // The login had expired: the way back leads to the job, not to the page before it.
    if (!useUserStore().isLoggedIn) return toLogin(to, router)
    showFailure(error, '暂时无法打开这个岗位，请稍后重试')
    // The user stays where they were, unless that is an empty window.
    return from === START_LOCATION ? undefined : false
  }
}

function toOnboarding({ name, fullPath }: Target, router: Router): Verdict {
  if (!router.hasRoute('onboarding')) return undefined
  const goal = shouldRedirectToOnboarding(useOnboardingStore().progress, String(name ?? ''))
  if (!goal) return undefined
  noteOnboardingTarget(fullPath, useUserStore().userInfo?.uid ?? null)
  return { path: '/onboarding', replace: true }
}
