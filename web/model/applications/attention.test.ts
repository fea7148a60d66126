import { expect, test } from 'vitest'
import type { z } from 'zod'
import { AttentionTodo, HandOverText, todoSiteHost } from './attention'
import { EmailCodePrompt, smsCodePhase, SmsCodePrompt, SmsCodeSubmission } from './code-prompts'
import { VisualCaptchaRegion } from './visual-captcha'

const id = 'a2f8a1e0-0000-4000-8000-000000000000'
const sentAt = '2026-12-31T08:00:00.000Z'
const region = {
  x: 0.5,
  y: 0,
  width: 0.5000005,
  height: 1,
  viewportWidth: 800,
  viewportHeight: 600,
}
const visualCaptcha = { arm: 'dialog', type: 'slide', region }
const smsCode = { arm: 'dialog', phone: '138****5678', sentAt, attempt: 1 }
const emailCode = { email: 'zh***@qq.com', sentAt, attempt: 1 }

function failures(schema: z.ZodType, value: unknown): string[] {
  const issues = schema.safeParse(value).error?.issues ?? []
  return issues.map((issue) => `${issue.path.join('.')}: ${issue.message}`)
}

const captchaAlone = 'visualCaptcha: 视觉验证只能用于独立的网站验证待办'
const oneCode = 'emailCode: 一条待办只能是短信或邮箱验证码之一'
const bothSaid = 'nextStep: 检查结果和下一步说明必须同时提供'
const phrase = 'action: 仅限操作短语，禁止联系方式、链接及验证码'

test.each([
  [{}, []],
  [{ kind: 'verification', visualCaptcha }, []],
  [{ visualCaptcha }, [captchaAlone]],
  [{ kind: 'verification', visualCaptcha, smsCode, emailCode }, [captchaAlone, oneCode]],
  [{ checkResult: 'unknown' }, [bothSaid]],
  [{ nextStep: '请重新登录' }, [bothSaid]],
  [{ checkResult: 'unknown', nextStep: '请重新登录' }, []],
  [{ action: '登录-招聘网站' }, [phrase]],
  // A rule over several fields waits until each field is right.
  [{ action: '扫码2', checkResult: 'unknown' }, [phrase]],
])('a to-do with %j fails with %j', (fields, expected) => {
  const todo = { id, kind: 'action', action: '登录 招聘网站', createdAt: sentAt, ...fields }
  expect(failures(AttentionTodo, todo)).toEqual(expected)
})

test.each([
  ['点击“登录”，再选 A/B → 下一步', ''],
  [
    '先点#再点👍#',
    '下一步说明里不能用这些符号：「#」「👍」，换成文字或中文标点后重试；只写操作说明，不写账号、验证码或链接',
  ],
  ['拨打１２３456７', '禁止在操作说明中提供手机号、验证码或证件号码'],
  ['打开 WWW.a.cn', '禁止在操作说明中提供账号或链接'],
  ['密码：abc', '禁止在操作说明中提供凭据值'],
  ['Password 为 x1', '禁止在操作说明中提供凭据值'],
  ['密码为 123 位置', '禁止在操作说明中提供凭据值'],
  ['密码为 8 位', ''],
  ['验证码是１２位', ''],
])('the next step %j fails with %j', (nextStep, message) => {
  const failed = failures(AttentionTodo.shape.nextStep, nextStep)
  expect(failed).toEqual(message ? [`: ${message}`] : [])
})

test.each([
  ['请在网页上核对内容，然后点击「提交 & 投递」。', true],
  ['请打开 https://pay.example 缴费，再点击「提交申请」。', false],
  ['请把验证码发给 13800138000。', false],
])('the last press may be handed over with %j: %j', (text, isAllowed) => {
  expect(HandOverText.safeParse(text).success).toBe(isAllowed)
})

const retryRule = 'retry: 只有第 2 次弹窗写 retry，且必须写'

test.each([
  [SmsCodePrompt, { ...smsCode, attempt: 2, retry: 'resent' }, []],
  [SmsCodePrompt, { ...smsCode, attempt: 2 }, [retryRule]],
  [EmailCodePrompt, { ...emailCode, retry: 'resent' }, [retryRule]],
  [
    SmsCodePrompt,
    { ...smsCode, phone: '13812345678' },
    ['phone: 手机号必须是前 3 后 4 的脱敏格式'],
  ],
  [EmailCodePrompt, { ...emailCode, email: 'zhang@qq.com' }, ['email: 邮箱必须是打码后的格式']],
  [SmsCodeSubmission, { attentionId: id, code: ' 123456 ' }, []],
  [SmsCodeSubmission, { attentionId: id, code: '12-34' }, ['code: 请输入短信里的 4～8 位验证码']],
  [VisualCaptchaRegion, region, []],
  [VisualCaptchaRegion, { ...region, width: 0.6 }, [': 验证码区域不能超出视口']],
  [VisualCaptchaRegion, { ...region, width: 1.2 }, ['width: 不能大于 1']],
])('a code prompt or region is checked: %#', (schema, value, expected) => {
  expect(failures(schema, value)).toEqual(expected)
})

test.each([
  [9_999, 'waiting', 10_000],
  [10_000, 'input', 600_000],
  [600_000, 'expired', 600_000],
])('%i ms after sending the SMS prompt is %s', (age, phase, end) => {
  const start = Date.parse(sentAt)
  expect(smsCodePhase({ sentAt }, start + age)).toEqual({ phase, at: start + end })
})

test.each([
  [
    { positionId: 3, url: 'https://Jobs.Example.CN/a' },
    { positionId: 3, host: 'jobs.example.cn' },
  ],
  [{ url: 'jobs' }, { positionId: null, host: null }],
  [{ url: 'mailto:hr@a.cn' }, { positionId: null, host: null }],
  [{}, { positionId: null, host: null }],
])('the site of %j', (task, site) => {
  expect(todoSiteHost(task)).toEqual(site)
})
