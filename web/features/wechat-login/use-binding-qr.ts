import { onScopeDispose, ref, shallowRef } from 'vue'
import { failureText } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { usePoller } from '@/web/core/use-poller'
import type { WechatLoginChallenge, WechatLoginStatus } from '@/web/model/accounts/wechat'
import {
  confirmWechatBindingQr,
  createWechatBindingQr,
  getWechatBindingQrStatus,
} from './wechat-api'
import { isOver } from './wechat-rules'

interface BindingQrParts {
  onBusy: (busy: boolean) => void
  onDone: () => void
}

/** Binds WeChat to the signed-in account: a scan is all it takes. */
export function useBindingQr({ onBusy, onDone }: BindingQrParts) {
  const { track } = useTracking()
  const challenge = shallowRef<WechatLoginChallenge | null>(null)
  const status = ref<WechatLoginStatus>('WAITING')
  const error = ref('')
  const creating = ref(false)
  const confirming = ref(false)

  // Answers for a replaced code, or for a panel that has gone, change nothing.
  const fence = createFence()
  onScopeDispose(() => void fence.enter())
  const poller = usePoller(poll, { every: 2_000 })

  const noteStep = (step: string) =>
    void track({ eventType: 'wechat_login_step', metadata: { step } })

  async function create(): Promise<void> {
    const current = fence.enter()
    poller.stop()
    creating.value = true
    error.value = ''
    challenge.value = null
    status.value = 'WAITING'
    try {
      const created = await createWechatBindingQr()
      if (!current()) return
      challenge.value = created
      noteStep('settings_binding_qr_created')
      poller.start()
    } catch (failure) {
      if (current()) error.value = failureText(failure, '二维码生成失败')
    } finally {
      if (current()) creating.value = false
    }
  }

  /** True: no further polls. */
  async function poll(): Promise<boolean> {
    if (!challenge.value || confirming.value) return true
    const current = fence.join()
    try {
      const reply = await getWechatBindingQrStatus(challenge.value)
      return !current() || confirming.value || take(reply.status)
    } catch (failure) {
      if (current()) error.value = failureText(failure, '连接中断，请刷新重试')
      return true
    }
  }

  function take(next: WechatLoginStatus): boolean {
    status.value = next
    if (next === 'WAITING') return false
    if (next === 'CONFIRMED') finish()
    if (isOver(next)) error.value = '二维码已失效，请刷新重试'
    if (next === 'SCANNED') {
      noteStep('settings_binding_scanned')
      void confirm()
    }
    return true
  }

  function finish(): void {
    fence.enter()
    onDone()
  }

  async function confirm(): Promise<void> {
    if (!challenge.value || confirming.value || status.value !== 'SCANNED') return
    const current = fence.join()
    confirming.value = true
    onBusy(true)
    noteStep('settings_binding_confirm')
    error.value = ''
    try {
      await confirmWechatBindingQr(challenge.value)
      if (current()) finish()
    } catch (failure) {
      if (!current()) return
      error.value = failureText(failure, '绑定暂未完成，请重试')
      const metadata = { phase: 'settings_binding_confirm' }
      void track({ eventType: 'wechat_login_failed', metadata })
    } finally {
      confirming.value = false
      onBusy(false)
    }
  }

  void create()
  return { challenge, status, error, creating, confirming, create, confirm }
}
