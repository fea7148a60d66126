import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { z } from 'zod'
import { ApiError, isUnanswered } from '@/web/core/api/api-error'
import { failureText, tell } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { useCountdown } from '@/web/core/use-countdown'
import { phonePattern } from '@/web/model/accounts/phone'
import {
  smsCodeNoticeText,
  type SmsSendState,
  smsSendFailureState,
} from '@/web/model/accounts/sms-code-notice'
import { toast } from '@/web/ui/toast'
import { createAuthSession, sendLoginCode } from './login-api'
import type { InviteCode } from './use-invite-code'
import { useLoginSteps } from './use-login-steps'

const RESEND_SECONDS = 60
const BAD_INVITE = '邀请码格式不正确，请检查或清空后继续'

const Throttled = z.object({ retryAfter: z.unknown() })

export interface PhoneLoginParts {
  invite: InviteCode
  /** The proof of a WeChat scan that waits for this phone; undefined for an ordinary login. */
  wechatProof: () => string | undefined
  hasIntent: boolean
  onLoggedIn: () => void
}

/** Signing in with a phone number and the code sent to it. */
export function usePhoneLogin({ invite, wechatProof, hasIntent, onLoggedIn }: PhoneLoginParts) {
  const user = useUserStore()
  const { track } = useTracking()
  const registrationEntry = wechatProof() === undefined ? 'phone' : 'wechat_phone'
  const steps = useLoginSteps(registrationEntry)

  const form = reactive({ sub: '', subType: 'phone' as const })
  const code = ref('')
  const codeSent = ref(false)
  const sending = ref(false)
  const verifying = ref(false)
  const sendState = shallowRef<SmsSendState>()

  const wait = shallowRef({ seconds: 0, deadline: 0 })
  const secondsLeft = useCountdown(() => wait.value.deadline)
  const notice = computed(() => smsCodeNoticeText(sendState.value, secondsLeft.value))
  /** The notice changes every second, which nobody wants to hear. */
  const isTicking = computed(() => secondsLeft.value > 0 && secondsLeft.value < wait.value.seconds)

  // Whoever left the form, or signed in elsewhere, is not signed in by a late answer.
  const fence = createFence(() => user.account)
  onScopeDispose(() => void fence.enter())

  function startWait(seconds: number): void {
    wait.value = { seconds, deadline: Date.now() + seconds * 1_000 }
  }

  async function sendCode(): Promise<void> {
    if (sending.value || secondsLeft.value > 0) return
    steps.step(codeSent.value ? 'code_resend_requested' : 'code_send_requested')
    const proof = wechatProof()
    const context =
      proof === undefined
        ? { registrationContext: { kind: 'direct' as const } }
        : { registrationContext: { kind: 'wechat' as const, proof }, requireRealSms: true }
    const { sub, subType } = form
    sending.value = true
    try {
      await sendLoginCode({ sub, subType, ...context })
      noteSent(sub)
    } catch (failure) {
      noteUnsent(failure)
    } finally {
      sending.value = false
    }
  }

  function noteSent(phone: string): void {
    startWait(RESEND_SECONDS)
    codeSent.value = true
    code.value = ''
    sendState.value = { kind: 'sent', phone }
    const metadata = { hasInvite: invite.isValid.value, hasLoginIntent: hasIntent }
    void track({ eventType: 'login_code_sent', metadata: { ...metadata, registrationEntry } })
  }

  function noteUnsent(failure: unknown): void {
    const { status, body } = failure instanceof ApiError ? failure : {}
    const { state, waitSeconds } = smsSendFailureState({
      status,
      retryAfter: Throttled.safeParse(body).data?.retryAfter,
      message: failureText(failure, ''),
    })
    sendState.value = state
    // A code of an earlier visit may still be good, and one may come though the answer was lost.
    if (state.kind === 'throttled' || isUnanswered(failure)) codeSent.value = true
    if (waitSeconds) startWait(waitSeconds)
    const metadata = { reason: state.kind, status }
    void track({ eventType: 'login_code_send_failed', metadata })
  }

  async function verify(): Promise<void> {
    if (verifying.value) return
    steps.step('phone_verify_requested')
    invite.error.value = ''
    if (!invite.isAcceptable()) {
      steps.step('invite_input_invalid')
      invite.refuse(BAD_INVITE)
      return
    }
    if (code.value.length < 4) {
      steps.step('code_input_invalid')
      toast.error('请输入完整验证码')
      return
    }
    verifying.value = true
    await openSession().finally(() => {
      verifying.value = false
    })
  }

  async function openSession(): Promise<void> {
    const current = fence.enter()
    try {
      const { token } = await createAuthSession({
        ...form,
        code: code.value,
        inviteCode: invite.code.value.trim().toUpperCase(),
        registrationEntry,
      })
      if (!current()) return
      user.setToken(token)
      steps.step('phone_verified')
      onLoggedIn()
    } catch (failure) {
      if (current()) refuse(failure)
    }
  }

  function refuse(failure: unknown): void {
    const message = failureText(failure, '登录失败，请稍后重试')
    const isInvite = message.includes('邀请码')
    if (isInvite) invite.refuse(message)
    const status = failure instanceof ApiError ? failure.status : undefined
    const metadata = { reason: isInvite ? 'invite' : 'code', status }
    void track({ eventType: 'login_verify_failed', metadata })
    tell(failure, message, {
      description: isUnanswered(failure) ? '请再按一次登录' : '验证码验证失败',
    })
  }

  async function verifyWithoutInvite(): Promise<void> {
    invite.drop()
    await verify()
  }

  watch(
    () => form.sub,
    (phone) => {
      if (phone) steps.stepOnce('phone_input_started')
      if (phonePattern.test(phone)) steps.stepOnce('phone_input_completed')
    },
  )
  watch(code, (typed) => {
    if (typed) steps.stepOnce('code_input_started')
    if (typed.length === 4) steps.stepOnce('code_input_completed')
  })

  return {
    form,
    code,
    codeSent,
    sending,
    verifying,
    secondsLeft,
    notice,
    isTicking,
    steps,
    sendCode,
    verify,
    verifyWithoutInvite,
  }
}
export type PhoneLogin = ReturnType<typeof usePhoneLogin>
