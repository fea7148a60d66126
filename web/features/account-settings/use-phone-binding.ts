import { computed, reactive, ref } from 'vue'
import { z } from 'zod'
import { ApiError } from '@/web/core/api/api-error'
import { failureText } from '@/web/core/failure'
import { bindPhone, sendPhoneBindingCode } from '@/web/core/session/user-api'
import { useUserStore } from '@/web/core/session/user-store'
import { useCountdown } from '@/web/core/use-countdown'
import { smsSendFailureState } from '@/web/model/accounts/sms-code-notice'
import { toast } from '@/web/ui/toast'

const RESEND_SECONDS = 60
const Throttled = z.object({ retryAfter: z.unknown() })

/** Gives the account a phone number, which a code proves to be the user's. */
export function usePhoneBinding(onBound: () => void) {
  const user = useUserStore()
  const form = reactive({ phone: '', code: '' })
  /** The number that the latest code went to. */
  const sentTo = ref('')
  const sending = ref(false)
  const saving = ref(false)
  const error = ref('')
  const deadline = ref(0)
  const secondsLeft = useCountdown(deadline)
  const isBusy = computed(() => sending.value || saving.value)

  const wait = (seconds: number) => {
    deadline.value = Date.now() + seconds * 1_000
  }

  async function sendCode(): Promise<void> {
    if (isBusy.value || secondsLeft.value > 0) return
    const phone = form.phone.trim()
    sending.value = true
    error.value = ''
    try {
      await sendPhoneBindingCode(phone)
      sentTo.value = phone
      form.code = ''
      wait(RESEND_SECONDS)
    } catch (failure) {
      error.value = failureText(failure, '验证码发送失败')
      const { status, body } = failure instanceof ApiError ? failure : {}
      const retryAfter = Throttled.safeParse(body).data?.retryAfter
      const { waitSeconds } = smsSendFailureState({ status, retryAfter })
      if (waitSeconds) wait(waitSeconds)
    } finally {
      sending.value = false
    }
  }

  async function bind(): Promise<void> {
    if (isBusy.value) return
    saving.value = true
    error.value = ''
    try {
      await bindPhone({ phone: form.phone.trim(), code: form.code })
      await user.fetchUserInfo({ afresh: true })
      onBound()
      toast.success('手机号已绑定')
    } catch (failure) {
      error.value = failureText(failure, '绑定失败，请稍后重试')
    } finally {
      saving.value = false
    }
  }

  /** The number typed earlier stays. */
  function begin(): void {
    form.code = ''
    error.value = ''
  }

  return { form, sentTo, sending, saving, isBusy, error, secondsLeft, begin, sendCode, bind }
}
