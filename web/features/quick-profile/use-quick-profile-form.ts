import { reactive } from 'vue'
import { useUserStore } from '@/web/core/session/user-store'
import { QuickProfile } from '@/web/model/profiles/quick-profile'

export type QuickProfileForm = Record<keyof QuickProfile, string>

/** The few facts that an application needs at least; the account's phone is there already. */
export function useQuickProfileForm() {
  const user = useUserStore()
  const form = reactive<QuickProfileForm>({
    name: '',
    phone: '',
    school: '',
    major: '',
    education: '',
    experience: '',
  })
  const fillPhone = () => void (form.phone ||= user.userInfo?.phone ?? '')
  fillPhone()

  /** Throws a text for the user when something is missing. */
  function read(): QuickProfile {
    fillPhone()
    const { data, error } = QuickProfile.safeParse(form)
    if (!data) throw new Error(error?.issues[0]?.message ?? '请填写完整的基础档案信息')
    return data
  }

  return { form, fillPhone, read }
}
