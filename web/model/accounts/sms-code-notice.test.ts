import { expect, test } from 'vitest'
import { maskPhone } from './phone'
import { formatWaitDuration, smsCodeNoticeText, smsSendFailureState } from './sms-code-notice'

test.each([
  ['13800138000', '138****8000'],
  ['1380013800', '1380013800'],
  ['+8613800138000', '+8613800138000'],
  ['138 0013 8000', '138 0013 8000'],
])('%s shows as %s', (phone, shown) => {
  expect(maskPhone(phone)).toBe(shown)
})

test('a throttle with a waiting time counts it in whole seconds', () => {
  expect(smsSendFailureState({ status: 429, retryAfter: 12.2 })).toEqual({
    state: { kind: 'throttled', timed: true, message: '验证码发送失败，请稍后重试' },
    waitSeconds: 13,
  })
})

test.each([0, -5, 'later', undefined, null])(
  'a throttle for %j has no waiting time',
  (retryAfter) => {
    expect(smsSendFailureState({ status: 429, retryAfter, message: '太频繁' })).toEqual({
      state: { kind: 'throttled', timed: false, message: '太频繁' },
    })
  },
)

test.each([500, undefined])('status %s is a failure', (status) => {
  expect(smsSendFailureState({ status, retryAfter: 12 }).state.kind).toBe('failed')
})

const sent = { kind: 'sent', phone: '13800138000' } as const
const throttled = { kind: 'throttled', message: '太频繁', timed: true } as const

test.each([
  [sent, 59, 'info', '已发送至 138****8000，10 分钟内有效，59 秒后可重发'],
  [sent, 0, 'info', '没收到验证码？请检查短信是否被手机拦截，或点击「重新发送」'],
  [throttled, 8, 'warning', '获取验证码太频繁，请 8 秒后再试'],
  [throttled, 2307, 'warning', '获取验证码太频繁，请 39 分钟后再试'],
  [throttled, 0, 'info', '现在可以重新获取验证码了'],
  [{ ...throttled, timed: false }, 8, 'warning', '太频繁'],
  [{ kind: 'failed', message: '断网' } as const, 8, 'error', '断网'],
])('%j with %i seconds left', (state, left, tone, text) => {
  expect(smsCodeNoticeText(state, left)).toEqual({ tone, text })
})

test.each([
  [0, '0 秒'],
  [59, '59 秒'],
  [60, '1 分钟'],
  [61, '2 分钟'],
  [3599, '1 小时'],
  [3601, '1 小时 1 分钟'],
  [7260, '2 小时 1 分钟'],
])('%i seconds read %s', (seconds, text) => {
  expect(formatWaitDuration(seconds)).toBe(text)
})
