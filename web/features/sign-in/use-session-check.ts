import { storeToRefs } from 'pinia'
import { onScopeDispose, ref, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { findWorkbenchBridge } from '@/web/core/desktop-client'
import { sanitizeDashboardPath } from '@/web/core/entry/dashboard-path'
import { resolvePostLoginTarget, wechatEntryRedirect } from '@/web/core/entry/entry-paths'
import { bindHallLoginActionOwner } from '@/web/core/entry/hall-login-action'
import { createFence } from '@/web/core/fence'
import {
  readOnboardingTarget,
  rebindOnboardingTarget,
  saveOnboardingTarget,
} from '@/web/core/session/onboarding-target'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import type { UserInfo } from '@/web/model/accounts/user'

/** Finds out who is there and sends them on; stays when somebody has to log in or to agree. */
export function useSessionCheck(embedded: boolean) {
  const user = useUserStore()
  const route = useRoute()
  const router = useRouter()
  const { track } = useTracking()

  const checking = ref(true)
  const failed = ref(false)
  const mode = ref<'login' | 'authorize'>('login')
  const { userInfo } = storeToRefs(user)
  let reportedTarget: string | null = null
  /** The page around this frame is loading the goal: no form is to come up meanwhile. */
  let isFrameLeft = false

  // Whoever left the page meanwhile is not taken anywhere.
  const fence = createFence()
  let isClosed = false
  onScopeDispose(() => {
    isClosed = true
    fence.enter()
  })

  async function check(): Promise<void> {
    checking.value = true
    failed.value = false
    const login = createFence(() => user.token).join()
    try {
      await (user.isLoggedIn ? goOn() : welcome())
    } catch (error) {
      console.error('登录后的跳转失败', error)
      if (login()) noteUnknownUser()
    }
    // Another tab signed in or out meanwhile: what was found speaks of the login before.
    if (login() || isClosed) checking.value = isFrameLeft
    else await check()
  }

  async function welcome(): Promise<void> {
    const { wechatFallback, redirect } = route.query
    const entry = wechatEntryRedirect(redirect, navigator.userAgent)
    const isTaken = !embedded && wechatFallback !== '1' && router.hasRoute('wechat-entry')
    if (entry && isTaken) await router.replace(entry)
    else mode.value = 'login'
  }

  async function goOn(): Promise<void> {
    const current = fence.enter()
    const { token } = user
    const found = await user.fetchUserInfo()
    if (!current() || user.token !== token) return
    if (!found) {
      noteUnknownUser()
      return
    }
    if (route.query['callback'] === undefined) await leave(found.user)
    else mode.value = 'authorize'
  }

  /** The login may have ended with the request; else it is worth another try. */
  function noteUnknownUser(): void {
    failed.value = user.isLoggedIn
    mode.value = 'login'
    if (!user.isLoggedIn) return
    void track({ eventType: 'seo_target_resume_failed', metadata: { stage: 'user_info' } })
  }

  /** The goal of before the login, which now belongs to this user. */
  function claimTarget(uid: number): { stored: string | null; redirect: string | null } {
    bindHallLoginActionOwner(uid)
    const wanted = sanitizeDashboardPath(route.query['redirect'])
    // A goal without a page would lead astray at every login.
    const redirect = wanted && hasPage(wanted) ? wanted : null
    if (redirect) saveOnboardingTarget(redirect, uid)
    else rebindOnboardingTarget(uid)
    const stored = readOnboardingTarget(uid)
    return { stored: stored && hasPage(stored) ? stored : null, redirect }
  }

  /** What no page answers, the route for all other paths does. */
  const hasPage = (path: string) =>
    !router.resolve(path).matched.at(-1)?.path.startsWith('/:pathMatch')

  async function leave({ uid, settings }: UserInfo): Promise<void> {
    const { stored, redirect } = claimTarget(uid)
    // Nobody is sent to a page that is not there.
    const onboarding = router.hasRoute('onboarding') ? settings?.onboarding : null
    const destination = resolvePostLoginTarget(onboarding, stored ?? redirect)
    if (embedded) {
      noteResumed(stored, 'redirect_requested', uid)
      window.top?.location.assign(new URL(destination, location.origin))
      isFrameLeft = true
      return
    }
    if (await router.replace(destination)) {
      const metadata = { stage: 'navigation' }
      void track({ eventType: 'seo_target_resume_failed', uid, metadata })
      failed.value = true
      return
    }
    await findWorkbenchBridge()?.finishEntry?.(destination)
    noteResumed(stored, destination === '/onboarding' ? 'onboarding' : 'target', uid)
  }

  function noteResumed(target: string | null, stage: string, uid: number): void {
    if (!target || target === reportedTarget) return
    reportedTarget = target
    const metadata = { stage, view: target.replace(/[?#].*$/s, '') }
    void track({ eventType: 'seo_target_resumed', uid, metadata })
  }

  // Another tab may sign out, in, or in as somebody else, while this one stands waiting.
  watch(
    () => user.token,
    () => {
      if (!checking.value) void check()
    },
  )

  return { checking, failed, mode, userInfo, check }
}
