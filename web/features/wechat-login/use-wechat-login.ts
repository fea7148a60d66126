import { useEventListener } from '@vueuse/core'
import { onScopeDispose, ref, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { failureText } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { usePoller } from '@/web/core/use-poller'
import type {
  WechatLoginChallenge,
  WechatLoginStatus,
  WechatStatusReply,
} from '@/web/model/accounts/wechat'
import {
  confirmWechatProof,
  consumeWechatLogin,
  createWechatLoginChallenge,
  getWechatLoginStatus,
} from './wechat-api'
import {
  clearWechatLoginSession,
  restoreWechatLoginSession,
  safeAuthPath,
  saveWechatLoginSession,
} from './wechat-login-session'
import { canAutoRefreshQr, shouldRefreshOnReturn } from './wechat-rules'

type RefreshTrigger = 'initial' | 'manual' | 'auto' | 'return'
type FailedPhase =
  | 'qr_create'
  | 'scan_timeout'
  | 'confirmation_timeout'
  | 'poll'
  | 'desktop_confirm'

/** A login by QR code: shown here, scanned and confirmed on the phone. */
export function useWechatLogin(onLoggedIn: () => void) {
  const user = useUserStore()
  const router = useRouter()
  const { track } = useTracking()

  const challenge = shallowRef<WechatLoginChallenge | null>(null)
  const status = ref<WechatLoginStatus>('WAITING')
  const error = ref('')
  const loading = ref(false)
  const loggingIn = ref(false)
  /** The code ran out before anyone scanned it, and was not replaced. */
  const expired = ref(false)
  let autoRefreshes = 0
  // The goal in this address counts, not the one for which a resumed code was made.
  const authPath = safeAuthPath(location.pathname + location.search)

  // Answers for a replaced code, or for a view that has gone, are dropped.
  const fence = createFence()
  onScopeDispose(() => void fence.enter())
  const poller = usePoller(poll, { every: 2_000 })

  const noteStep = (step: string) =>
    void track({ eventType: 'wechat_login_step', metadata: { step } })
  const noteFailure = (phase: FailedPhase, more = {}) =>
    void track({ eventType: 'wechat_login_failed', metadata: { phase, ...more } })

  function fail(failure: unknown, fallback: string, phase: FailedPhase): void {
    error.value = failureText(failure, fallback)
    noteFailure(phase)
  }

  function show(next: WechatLoginChallenge): void {
    challenge.value = next
    saveWechatLoginSession({ entry: 'qr', challenge: next, status: status.value, authPath })
  }

  function noteRefresh(trigger: RefreshTrigger): void {
    const metadata = challenge.value
      ? { step: 'qr_refresh_requested', trigger }
      : { step: 'qr_requested' }
    void track({ eventType: 'auth_flow_step', metadata })
  }

  async function refresh(trigger: RefreshTrigger): Promise<void> {
    noteRefresh(trigger)
    autoRefreshes = trigger === 'auto' ? autoRefreshes + 1 : 0
    const current = fence.enter()
    poller.stop()
    clearWechatLoginSession()
    challenge.value = null
    status.value = 'WAITING'
    error.value = ''
    expired.value = false
    loading.value = true
    try {
      const created = await createWechatLoginChallenge()
      if (!current()) return
      show(created)
      noteStep('qr_created')
      poller.start()
    } catch (failure) {
      if (current()) fail(failure, '暂时无法生成二维码', 'qr_create')
    } finally {
      if (current()) loading.value = false
    }
  }

  /** True: there is nothing more to wait for. */
  async function poll(): Promise<boolean> {
    const held = challenge.value
    if (!held || loggingIn.value) return true
    const current = fence.join()
    try {
      const reply = await getWechatLoginStatus(held)
      return !current() || loggingIn.value || take(held, reply)
    } catch (failure) {
      if (current()) fail(failure, '连接中断，请刷新二维码', 'poll')
      return true
    }
  }

  function take(held: WechatLoginChallenge, reply: WechatStatusReply): boolean {
    const before = status.value
    status.value = reply.status
    if (reply.status === 'SCANNED' && before !== 'SCANNED') noteStep('scanned')
    if (reply.status === 'EXPIRED') {
      expire(before)
      return true
    }
    show({ ...held, expiresAt: reply.expiresAt ?? held.expiresAt })
    if (reply.status === 'SCANNED') return continueScan(reply)
    if (reply.status === 'CONFIRMED') void complete()
    if (reply.status === 'CONSUMED') clearWechatLoginSession()
    return reply.status !== 'WAITING'
  }

  function expire(before: WechatLoginStatus): void {
    const isUnscanned = before === 'WAITING'
    const autoRefresh = isUnscanned && canAutoRefreshQr(document.hidden, autoRefreshes)
    if (isUnscanned) noteFailure('scan_timeout', { autoRefresh })
    else noteFailure('confirmation_timeout')
    clearWechatLoginSession()
    if (autoRefresh) void refresh('auto')
    else expired.value = isUnscanned
  }

  function continueScan({ proof, requiresPhone }: WechatStatusReply): boolean {
    if (!proof) return false
    if (requiresPhone) {
      noteStep('desktop_phone_required')
      const query = authPath.replace(/^[^?]*/, '')
      void router.replace(`/wechat/bind-phone${query}`)
    } else if (!error.value) {
      void complete(proof)
    }
    return true
  }

  async function complete(proof?: string): Promise<void> {
    const held = challenge.value
    if (!held || loggingIn.value) return
    const current = fence.join()
    loggingIn.value = true
    error.value = ''
    try {
      if (proof) await confirmWechatProof(proof)
      const token = await consumeWechatLogin(held)
      if (!current()) return
      if (!token) throw new Error('登录暂未完成，请重试')
      clearWechatLoginSession()
      user.setToken(token)
      noteStep('desktop_logged_in')
      onLoggedIn()
    } catch (failure) {
      if (!current()) return
      fail(failure, '登录暂未完成，请重试', 'desktop_confirm')
      poller.start()
    } finally {
      loggingIn.value = false
    }
  }

  function start(): void {
    const saved = restoreWechatLoginSession()
    if (saved?.entry !== 'qr') {
      void refresh('initial')
      return
    }
    challenge.value = saved.challenge
    status.value = saved.status
    noteStep('qr_restored')
    void resume()
  }

  async function resume(): Promise<void> {
    if (!(await poll())) poller.start()
  }

  useEventListener(document, 'visibilitychange', () => {
    if (document.hidden) return
    if (shouldRefreshOnReturn(expired.value, loading.value || loggingIn.value)) {
      void refresh('return')
    }
  })
  start()

  return { challenge, status, error, loading, loggingIn, expired, refresh }
}
