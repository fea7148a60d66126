import { computed, ref } from 'vue'
import { wasShown } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import type { UserSettingsEdit } from '@/web/model/user'
import { toast } from '@/web/ui/toast'
import { updateUserSettings } from './user-api'
import { useUserStore } from './user-store'

/** One of the account's settings, on or off. `told` is what its user reads when it has changed. */
export function useAccountSwitch(
  key: keyof UserSettingsEdit,
  { isOnAtFirst, told }: { isOnAtFirst: boolean; told: (isOn: boolean) => string },
) {
  const user = useUserStore()
  const login = createFence(() => user.account)
  /** What is being saved; shown until the server has answered. */
  const wanted = ref<boolean | null>(null)

  const isOn = computed(() => wanted.value ?? user.userInfo?.settings?.[key] ?? isOnAtFirst)
  const isSaving = computed(() => wanted.value !== null)

  async function set(value: boolean): Promise<void> {
    if (isSaving.value) return
    wanted.value = value
    const isStillHere = login.join()
    try {
      await updateUserSettings({ [key]: value })
      await user.fetchUserInfo({ afresh: true })
      if (isStillHere()) toast.success(told(value))
    } catch (error) {
      // The answer alone may have been lost.
      await user.fetchUserInfo({ afresh: true, silent: true })
      if (isStillHere() && !wasShown(error)) toast.error('设置失败', { description: '请稍后重试' })
    } finally {
      wanted.value = null
    }
  }

  return { isOn, isSaving, set }
}
