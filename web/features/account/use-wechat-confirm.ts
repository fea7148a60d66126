import { computed, ref, shallowRef } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { isInWechat } from '@/web/core/device-kind'
import { failureText } from '@/web/core/failure'
import { isSameLogin, loginMark } from '@/web/core/session/login-token'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import {
  authorisationUrl,
  cancelWechatLogin,
  type ConfirmLink,
  confirmWechatProof,
  getWechatConfig,
  identifyWechatUser,
  isConfirmLink,
} from '@/web/features/wechat-login'
import type { WechatConfig } from '@/web/model/accounts/wechat'
import {
  findConfirmation,
  forgetConfirmation,
  saveConfirmation,
  type WechatConfirmation,
} from './wechat-confirmation'

const OTHER_LOGIN = '当前登录的账号已变更，请重新验证手机号'

const text = (value: unknown) => (typeof value === 'string' ? value : '')

/** Inside WeChat: names the user who scanned a code and lets them agree or cancel. */
export function useWechatConfirm() {
  const user = useUserStore()
  const router = useRouter()
  const { query } = useRoute()
  const { track } = useTracking()
  const link: ConfirmLink = { id: text(query['id']), nonce: text(query['nonce']) }

  const error = ref('')
  const identity = shallowRef<WechatConfirmation | null>(null)
  const busy = ref(false)
  const outcome = ref<'' | '已确认' | '已取消'>('')
  const simulation = ref(false)

  /** A WeChat user without an account, to be bound to the one whose phone is verified here. */
  const isNew = (known: WechatConfirmation) => !known.bindingUid && !known.bound
  const needsPhone = computed(() => {
    const known = identity.value
    return known !== null && isNew(known) && !isSameLogin(known.verifiedLogin, user.token)
  })

  const noteFailure = (phase: 'identify' | 'confirm') =>
    void track({ eventType: 'wechat_login_failed', metadata: { phase } })
  const noteStep = (step: string, more = {}) =>
    void track({ eventType: 'wechat_login_step', metadata: { step, ...more } })

  async function open(): Promise<void> {
    try {
      if (!isConfirmLink(link)) throw new Error('确认链接无效，请重新扫码')
      const config = await getWechatConfig()
      simulation.value = config.simulation
      if (!config.enabled) throw new Error('微信登录暂未开放')
      const known = findConfirmation(link, Date.now())
      if (known) {
        identity.value = known
        return
      }
      forgetConfirmation()
      await (text(query['code']) ? identify() : askWechat(config))
    } catch (failure) {
      forgetConfirmation()
      error.value = failureText(failure, '验证失败，请重新扫码')
      noteFailure('identify')
    }
  }

  function askWechat(config: WechatConfig): void {
    if (!isInWechat(navigator.userAgent)) {
      throw new Error('请在微信中打开服务号发来的确认链接')
    }
    location.replace(authorisationUrl(config, link))
  }

  async function identify(): Promise<void> {
    // Another answer than the one to our own question may come from anybody.
    if (query['state'] !== link.nonce) throw new Error('微信授权校验失败，请重新扫码')
    const found = await identifyWechatUser({ ...link, code: text(query['code']) })
    const known = { ...found, ...link, verifiedLogin: null }
    saveConfirmation(known)
    noteStep('identified', { needsPhone: !found.bound && !found.bindingUid })
    // The code leaves the address bar and the history.
    await router.replace({ path: '/wechat/confirm', query: { ...link } })
    identity.value = known
  }

  function notePhone(verified: boolean): void {
    if (!identity.value) return
    identity.value = { ...identity.value, verifiedLogin: verified ? loginMark() : null }
    if (verified && findConfirmation(link, Date.now())) saveConfirmation(identity.value)
  }

  async function settle(agrees: boolean): Promise<void> {
    const known = identity.value
    if (busy.value || !known) return
    const binds = isNew(known)
    if (agrees && binds && !isSameLogin(known.verifiedLogin)) {
      notePhone(false)
      error.value = OTHER_LOGIN
      return
    }
    busy.value = true
    error.value = ''
    try {
      await (agrees ? confirmWechatProof(known.proof, binds) : cancelWechatLogin(known.proof))
      forgetConfirmation()
      outcome.value = agrees ? '已确认' : '已取消'
      noteStep(agrees ? 'confirmed' : 'cancelled')
    } catch (failure) {
      refuse(failureText(failure, '操作失败'))
    } finally {
      busy.value = false
    }
  }

  function refuse(message: string): void {
    error.value = message
    if (message.includes('重新获取并验证')) notePhone(false)
    if (/失效|过期/.test(message)) {
      identity.value = null
      forgetConfirmation()
    }
    noteFailure('confirm')
  }

  const noteRecovery = () =>
    void track({ eventType: 'wechat_login_recovery', metadata: { destination: 'phone' } })

  return {
    error,
    identity,
    busy,
    outcome,
    simulation,
    needsPhone,
    open,
    notePhone,
    settle,
    noteRecovery,
  }
}
