import { computed, ref } from 'vue'
import { wasShown } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { toast } from '@/web/ui/toast'
import { updateUserSettings } from './user-api'
import { useUserStore } from './user-store'

/** The switch of the SMS reminders, wherever it stands. */
export function useSmsReminder() {
  const user = useUserStore()
  const login = createFence(() => user.account)
  /** What is being saved; shown until the server has answered. */
  const wanted = ref<boolean | null>(null)

  const isOn = computed(
    () => wanted.value ?? user.userInfo?.settings?.applySmsNotification ?? false,
  )
  const hasPhone = computed(() => Boolean(user.userInfo?.phone))
  const isSaving = computed(() => wanted.value !== null)
  const isFixed = computed(() => !hasPhone.value && !isOn.value)

  async function set(applySmsNotification: boolean): Promise<void> {
    if (isSaving.value) return
    wanted.value = applySmsNotification
    const isStillHere = login.join()
    try {
      await updateUserSettings({ applySmsNotification })
      await user.fetchUserInfo({ afresh: true })
      if (isStillHere())
        toast.success(applySmsNotification ? '已开启投递短信提醒' : '已关闭投递短信提醒')
    } catch (error) {
      // The answer alone may have been lost.
      await user.fetchUserInfo({ afresh: true, silent: true })
      if (isStillHere() && !wasShown(error)) toast.error('设置失败', { description: '请稍后重试' })
    } finally {
      wanted.value = null
    }
  }

  return { isOn, hasPhone, isFixed, isSaving, set }
}
