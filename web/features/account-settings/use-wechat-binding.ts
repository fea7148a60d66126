import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { openConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { SseService } from '@/web/core/events/event-stream'
import { showFailure, tellInPlace } from '@/web/core/failure'
import { useUserStore } from '@/web/core/session/user-store'
import {
  getWechatBinding,
  getWechatNotifications,
  setWechatNotifications,
  unbindWechat,
} from '@/web/features/wechat-login'
import type {
  WechatBindingState,
  WechatNotificationAvailability,
} from '@/web/model/accounts/wechat'
import { toast } from '@/web/ui/toast'

/** The account's WeChat user, and what the official account may write to them. */
export function useWechatBinding() {
  const user = useUserStore()
  const binding = shallowRef<WechatBindingState | null>(null)
  const offer = shallowRef<WechatNotificationAvailability>({ available: false, kinds: [] })
  const error = ref('')
  const saving = ref(false)
  /** The switch while it is being saved. */
  const wanted = ref<boolean | null>(null)

  const isOn = computed(() => wanted.value ?? binding.value?.notifications ?? false)
  /** What is on can always be switched off. */
  const isFixed = computed(() => {
    if (!binding.value) return true
    const { bound, subscribed } = binding.value
    return !isOn.value && !(bound && subscribed && offer.value.available)
  })

  async function load(): Promise<void> {
    try {
      const state = await getWechatBinding()
      offer.value = await getWechatNotifications()
      binding.value = state
      error.value = ''
    } catch (failure) {
      error.value = tellInPlace(failure, '暂时无法读取微信绑定状态')
    }
  }

  async function change(act: () => Promise<unknown>, done: string, fallback: string) {
    if (saving.value) return
    saving.value = true
    try {
      await act()
      await load()
      toast.success(done)
    } catch (failure) {
      showFailure(failure, fallback)
      // The answer alone may have been lost.
      await load()
    } finally {
      saving.value = false
      wanted.value = null
    }
  }

  function setNotifications(enabled: boolean): void {
    if (!binding.value || saving.value) return
    wanted.value = enabled
    void change(
      () => setWechatNotifications(enabled),
      '通知偏好已保存',
      '通知偏好没有保存，请稍后重试',
    )
  }

  async function unbind(): Promise<void> {
    if (!user.userInfo?.phone) {
      toast.info('请先绑定手机号', {
        description: '微信是当前唯一登录方式，请先在下方账户信息中绑定手机号，再解除微信绑定',
      })
      return
    }
    const message = '解除后无法用该微信登录，也不会继续收到岚舟服务通知。手机号登录仍可使用。'
    if (!(await openConfirmDialog(message, { title: '解除微信绑定？' }))) return
    await change(unbindWechat, '已解除微信绑定', '微信绑定没有解除，请稍后重试')
  }

  async function noteBound(): Promise<void> {
    await load()
    toast.success('已绑定微信')
  }

  void load()
  onScopeDispose(SseService.on('open', () => void load()))
  return { binding, offer, error, saving, isOn, isFixed, load, setNotifications, unbind, noteBound }
}
