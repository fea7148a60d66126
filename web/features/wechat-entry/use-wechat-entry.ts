import { onScopeDispose, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { isInWechat } from '@/web/core/device-kind'
import { wechatEntryName, wechatEntryTarget } from '@/web/core/entry/entry-paths'
import { failureText } from '@/web/core/failure'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import {
  finishWechatWebLogin,
  getWechatConfig,
  saveWechatLoginSession,
  startWechatWebLogin,
} from '@/web/features/wechat-login'
import { findWebLogin, forgetWebLogin, saveWebLogin, type WebLoginRecord } from './web-login-record'

const ENTRY = '/wechat/entry'
const LAPSED = '微信登录验证已失效，请重试'

/** What WeChat sends the user back with. */
interface WechatAnswer {
  code: string
  state: string
  loginId: string
}

/** From the official account's menu to a page of the workbench, signed in by WeChat itself. */
export function useWechatEntry() {
  const user = useUserStore()
  const router = useRouter()
  const { track } = useTracking()
  const { query } = useRoute()
  const text = (key: keyof WechatAnswer) => String(query[key] ?? '')

  const error = ref('')
  const working = ref(false)
  let target = wechatEntryTarget(query['target'])
  let answer: WechatAnswer | null = {
    code: text('code'),
    state: text('state'),
    loginId: text('loginId'),
  }
  let hasLeft = false
  onScopeDispose(() => (hasLeft = true))

  const noteStep = (step: string) =>
    void track({ eventType: 'wechat_login_step', metadata: { step } })

  async function run(): Promise<void> {
    if (working.value || hasLeft) return
    working.value = true
    error.value = ''
    try {
      await open()
    } catch (failure) {
      if (hasLeft) return
      error.value = failureText(failure, '暂时无法恢复微信登录，请重试')
      void track({ eventType: 'wechat_login_failed', metadata: { phase: 'menu_session' } })
    } finally {
      working.value = false
    }
  }

  async function open(): Promise<void> {
    const login = findWebLogin()
    if (answer?.loginId) {
      if (login?.id === answer.loginId) target = wechatEntryTarget(login.target)
      // The code leaves the address bar and the history.
      await router.replace(ENTRY)
    }
    if (user.isLoggedIn && (await resume())) return
    if (hasLeft) return
    if (!isInWechat(navigator.userAgent)) await usePhone()
    else if (answer && Object.values(answer).some(Boolean)) await finish(answer, login)
    else await start()
  }

  /** True: whoever was signed in still is, and goes on. */
  async function resume(): Promise<boolean> {
    const found = await user.fetchUserInfo({ sessionProbe: true })
    if (hasLeft) return true
    if (!found && user.isLoggedIn) throw new Error('暂时无法验证登录状态，请重试')
    if (!found) return false
    forgetWebLogin()
    await router.replace(target)
    return true
  }

  async function finish({ code, state, loginId }: WechatAnswer, login: WebLoginRecord | null) {
    // Another answer than the one to our own question may come from anybody.
    const isOurs =
      code && state && login?.id === loginId && Date.parse(login.expiresAt) > Date.now()
    if (!isOurs) throw new Error(LAPSED)
    const { id, pollSecret, expiresAt } = login
    const result = await finishWechatWebLogin({ id, pollSecret, code, state })
    if (hasLeft) return
    forgetWebLogin()
    if (result.requiresPhone) {
      noteStep('menu_phone_required')
      const redirect = new URLSearchParams({ redirect: target })
      saveWechatLoginSession({
        entry: 'web',
        challenge: { id, pollSecret, expiresAt },
        status: 'SCANNED',
        authPath: `/auth?${redirect}`,
      })
      await router.replace({ path: '/wechat/bind-phone', query: { redirect: target } })
      return
    }
    user.setToken(result.token)
    const found = await user.fetchUserInfo({ sessionProbe: true })
    if (hasLeft) return
    if (!found) throw new Error('暂时无法读取账号，请重试')
    noteStep('menu_session_restored')
    await router.replace(target)
  }

  async function start(): Promise<void> {
    const config = await getWechatConfig().catch(() => null)
    if (hasLeft) return
    if (config?.enabled === false) {
      await usePhone()
      return
    }
    const login = await startWechatWebLogin()
    if (hasLeft) return
    saveWebLogin({ ...login, target: wechatEntryName(target) })
    location.replace(login.authorizationUrl)
  }

  async function usePhone(): Promise<void> {
    forgetWebLogin()
    user.clearSession()
    // Without the word on the fallback, WeChat's browser would be sent straight back here.
    const login = { method: 'phone', redirect: target, wechatFallback: '1' }
    await router.replace({ path: '/auth', query: login })
  }

  async function retry(): Promise<void> {
    forgetWebLogin()
    answer = null
    await router.replace(ENTRY)
    await run()
  }

  void run()
  return { error, working, retry, usePhone }
}
