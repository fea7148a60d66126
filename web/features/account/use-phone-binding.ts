import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { readPath } from '@/web/core/entry/dashboard-path'
import { failureText } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { isSameLogin, loginMark } from '@/web/core/session/login-token'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { usePoller } from '@/web/core/use-poller'
import {
  clearWechatLoginSession,
  confirmWechatProof,
  consumeWechatLogin,
  getWechatLoginStatus,
  isOver,
  restoreWechatLoginSession,
  type SavedWechatLogin,
  saveWechatLoginSession,
} from '@/web/features/wechat-login'
import type { WechatStatusReply } from '@/web/model/accounts/wechat'

const UNFINISHED = '绑定暂未完成，请重试'
const OTHER_LOGIN = '当前登录的账号已变更，请重新验证手机号'

/** On the device that began a WeChat login: verifies the phone that the WeChat user still needs. */
export function usePhoneBinding() {
  const user = useUserStore()
  const route = useRoute()
  const router = useRouter()
  const { track } = useTracking()

  const login = shallowRef<SavedWechatLogin | null>(restoreWechatLoginSession())
  const isWebLogin = computed(() => login.value?.entry === 'web')
  const proof = ref('')
  const phoneNeeded = ref(false)
  /** The login whose phone was verified here: another one is not to be bound. */
  const verifiedLogin = ref<number | null>(null)
  const phoneVerified = computed(() => verifiedLogin.value !== null)
  const finishing = ref(false)
  const expired = ref(false)
  const error = ref('')
  /** Gone as soon as the server answers again. */
  const lineError = ref('')

  const fence = createFence()
  onScopeDispose(() => void fence.enter())
  const poller = usePoller(poll, { every: 2_000, immediate: true })

  /** True: the challenge is over. A poll that fails, or comes between, leaves it to the next. */
  async function poll(): Promise<boolean> {
    const held = login.value
    if (!held || finishing.value) return false
    const current = fence.join()
    try {
      const reply = await getWechatLoginStatus(held.challenge)
      if (!current()) return true
      lineError.value = ''
      return !finishing.value && take(held, reply)
    } catch (failure) {
      if (current()) lineError.value = failureText(failure, '连接中断，请重试')
      return false
    }
  }

  function take(held: SavedWechatLogin, reply: WechatStatusReply): boolean {
    if (isOver(reply.status)) {
      expired.value = true
      phoneNeeded.value = false
      error.value = isWebLogin.value
        ? '本次微信验证已失效，请重新打开页面'
        : '本次登录已失效，请重新扫码'
      clearWechatLoginSession()
      return true
    }
    login.value = renewed(held, reply)
    saveWechatLoginSession(login.value)
    if (reply.status === 'CONFIRMED') {
      proof.value = ''
      void finish(false)
    } else if (reply.status === 'SCANNED' && reply.proof) {
      proof.value = reply.proof
      if (reply.requiresPhone === false) void finish(false)
      else phoneNeeded.value = true
    }
    return false
  }

  async function finish(binds: boolean): Promise<void> {
    const held = login.value
    if (!held || finishing.value || expired.value) return
    if (binds && !isSameLogin(verifiedLogin.value)) {
      verifiedLogin.value = null
      error.value = OTHER_LOGIN
      return
    }
    const current = fence.join()
    finishing.value = true
    error.value = ''
    try {
      if (proof.value) await confirmWechatProof(proof.value, binds)
      const token = await consumeWechatLogin(held.challenge)
      if (!current()) return
      if (!token) throw new Error(UNFINISHED)
      poller.stop()
      clearWechatLoginSession()
      user.setToken(token)
      noteDone(binds)
      await router.replace(held.authPath)
    } catch (failure) {
      if (current()) refuse(failureText(failure, UNFINISHED))
    } finally {
      finishing.value = false
    }
  }

  function noteDone(binds: boolean): void {
    const [bound, loggedIn] = isWebLogin.value
      ? ['menu_bound', 'menu_session_restored']
      : ['desktop_bound', 'desktop_logged_in']
    void track({
      eventType: 'wechat_login_step',
      metadata: { step: binds ? bound : loggedIn },
    })
  }

  function refuse(message: string): void {
    error.value = message
    if (message.includes('重新获取并验证')) verifiedLogin.value = null
    void track({ eventType: 'wechat_login_failed', metadata: { phase: 'desktop_bind' } })
  }

  function notePhone(): void {
    verifiedLogin.value = loginMark()
    void finish(true)
  }

  function verifyAgain(): void {
    verifiedLogin.value = null
    error.value = ''
  }

  async function leave(): Promise<void> {
    const { authPath = '/auth' } = login.value ?? {}
    const destination = isWebLogin.value ? 'phone' : 'qr'
    clearWechatLoginSession()
    void track({ eventType: 'wechat_login_recovery', metadata: { destination } })
    if (!isWebLogin.value) {
      await router.replace(authPath)
      return
    }
    const redirect = readPath(authPath).searchParams.get('redirect')
    // Without the word on the fallback, WeChat's browser would be sent straight back here.
    const query = { method: 'phone', wechatFallback: '1', ...(redirect && { redirect }) }
    await router.replace({ path: '/auth', query })
  }

  if (login.value) poller.start()
  else void router.replace({ path: '/auth', query: route.query })

  return {
    isWebLogin,
    proof,
    phoneNeeded,
    phoneVerified,
    finishing,
    expired,
    error: computed(() => error.value || lineError.value),
    finish,
    notePhone,
    verifyAgain,
    leave,
  }
}

function renewed(login: SavedWechatLogin, { status, expiresAt }: WechatStatusReply) {
  const later = expiresAt === undefined ? {} : { expiresAt }
  return login.entry === 'qr'
    ? { ...login, status, challenge: { ...login.challenge, ...later } }
    : { ...login, status, challenge: { ...login.challenge, ...later } }
}
