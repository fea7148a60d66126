import { maskPhone } from './phone'

/** How the last request for a code ended. */
export type SmsSendState =
  | { kind: 'sent'; phone: string }
  /** `timed`: the server said how long to wait. */
  | { kind: 'throttled'; message: string; timed: boolean }
  | { kind: 'failed'; message: string }

export interface SmsCodeNotice {
  tone: 'info' | 'warning' | 'error'
  text: string
}

interface SmsSendFailure {
  status?: number
  /** `retryAfter` of the error body, as it came. */
  retryAfter?: unknown
  message?: string
}

export function smsSendFailureState(failure: SmsSendFailure): {
  state: SmsSendState
  waitSeconds?: number
} {
  const message = failure.message || '验证码发送失败，请稍后重试'
  if (failure.status !== 429) return { state: { kind: 'failed', message } }
  const wait = Number(failure.retryAfter)
  const timed = Number.isFinite(wait) && wait > 0
  const state = { kind: 'throttled', message, timed } as const
  return timed ? { state, waitSeconds: Math.ceil(wait) } : { state }
}

const inWords = (seconds: number) =>
  seconds > 120 ? `${Math.ceil(seconds / 60)} 分钟` : `${seconds} 秒`

export function smsCodeNoticeText(
  state: SmsSendState | undefined,
  secondsLeft: number,
): SmsCodeNotice | undefined {
  if (!state) return undefined
  if (state.kind === 'failed') return { tone: 'error', text: state.message }
  if (state.kind === 'sent') return { tone: 'info', text: sentText(state.phone, secondsLeft) }
  if (!state.timed) return { tone: 'warning', text: state.message }
  return secondsLeft > 0
    ? { tone: 'warning', text: `获取验证码太频繁，请 ${inWords(secondsLeft)}后再试` }
    : { tone: 'info', text: '现在可以重新获取验证码了' }
}

function sentText(phone: string, secondsLeft: number): string {
  return secondsLeft > 0
    ? `已发送至 ${maskPhone(phone)}，10 分钟内有效，${secondsLeft} 秒后可重发`
    : '没收到验证码？请检查短信是否被手机拦截，或点击「重新发送」'
}

/** Minutes are rounded up, so nobody is told to come back too early. */
export function formatWaitDuration(seconds: number): string {
  if (seconds < 60) return `${seconds} 秒`
  const minutes = Math.ceil(seconds / 60)
  if (minutes < 60) return `${minutes} 分钟`
  const rest = minutes % 60
  return `${Math.floor(minutes / 60)} 小时${rest ? ` ${rest} 分钟` : ''}`
}
