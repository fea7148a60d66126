import { computed } from 'vue'
import { useAccountSwitch } from './use-account-switch'
import { useUserStore } from './user-store'

/** The switch of the SMS reminders, wherever it stands. */
export function useSmsReminder() {
  const user = useUserStore()
  const { isOn, isSaving, set } = useAccountSwitch('applySmsNotification', {
    isOnAtFirst: false,
    told: (isNowOn) => (isNowOn ? '已开启投递短信提醒' : '已关闭投递短信提醒'),
  })
  const hasPhone = computed(() => Boolean(user.userInfo?.phone))
  const isFixed = computed(() => !hasPhone.value && !isOn.value)
  return { isOn, hasPhone, isFixed, isSaving, set }
}
