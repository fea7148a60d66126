import { computed, ref } from 'vue'
import { wasShown } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import type { UserInfo, UserSettingsEdit } from '@/web/model/accounts/user'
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

  const saidBy = (info: UserInfo | null) => info?.settings?.[key] ?? isOnAtFirst
  const isOn = computed(() => wanted.value ?? saidBy(user.userInfo))
  const isSaving = computed(() => wanted.value !== null)

  async function set(value: boolean): Promise<void> {
    if (isSaving.value) return
    wanted.value = value
    const isStillHere = login.join()
    try {
      await updateUserSettings({ [key]: value })
      const now = await user.fetchUserInfo({ afresh: true })
      if (!isStillHere()) return
      // A server may pass over a setting that it doesn't know.
      if (now && saidBy(now.user) !== value) toast.error('设置没有改变')
      else toast.success(told(value))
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
