import { z } from 'zod'
import { UtcDateTime, UuidText } from '@/web/model/field-types'
import { withOther } from '@/web/model/other-words'
import { joinedRules } from '@/web/model/record-rules'
import { EmailCodePrompt, SmsCodePrompt } from './code-prompts'
import { VisualCaptcha } from './visual-captcha'

export const CheckResult = z.enum([
  'not_logged_in',
  'qr_pending_confirm',
  'verification_required',
  'registration_required',
  'session_lost',
  'unknown',
])
export type CheckResult = z.infer<typeof CheckResult>

export const checkResultLabels: Record<CheckResult, string> = {
  not_logged_in: '尚未完成登录',
  qr_pending_confirm: '扫码后待手机确认',
  verification_required: '仍需网站验证',
  registration_required: '需要注册账号',
  session_lost: '登录状态失效',
  unknown: '暂不能确认原因',
}

/** Action phrase of the to-do that asks to let an interrupted filling go on. */
export const attentionResumeText = '继续未完成的填写'
/** Of those that come with a card, and with the last press. */
export const todoActions = { approve: '确认投递', send: '完成投递' } as const

const plainCharacter =
  /^[\p{L}\p{N}\s，。！？、；：‘’“”（）「」《》【】,.!?;()'/／·\-—…+＋→←>»×≤≥]$/u
const longNumber = /[0-9０-９]{6}/
const accountOrLink = /https?:|www\.|@/i
/** A length such as 「密码为 8 位」 names no credential. */
const credentialValue =
  /(?:密码|验证码|账号|password|token|secret)\s*[为是:：=]\s*(?![0-9０-９]{1,2}\s*位)\S/i

function oddCharacters(text: string): string[] {
  return [...new Set(text)].filter((character) => !plainCharacter.test(character))
}

/** Free text of the agent, kept clear of personal data, and of where a page would like it to go. */
const withoutAddresses = (text: z.ZodString) =>
  text
    .refine((said) => !longNumber.test(said), '禁止在操作说明中提供手机号、验证码或证件号码')
    .refine((said) => !accountOrLink.test(said), '禁止在操作说明中提供账号或链接')
    .refine((said) => !credentialValue.test(said), '禁止在操作说明中提供凭据值')

/** What the user should do next. */
export const NextStepText = withoutAddresses(
  z
    .string()
    .trim()
    .min(1)
    .max(120)
    .refine((text) => oddCharacters(text).length === 0, {
      error: ({ input }) => {
        const named = oddCharacters(String(input)).map((character) => `「${character}」`)
        return `下一步说明里不能用这些符号：${named.join('')}，换成文字或中文标点后重试；只写操作说明，不写账号、验证码或链接`
      },
    }),
)

/** Where the user presses last, which names buttons as their page does. */
export const HandOverText = withoutAddresses(z.string().trim().min(1).max(200))

/** What an agent may ask of its user in the page. */
export const UserStep = z.enum(['login', 'captcha', 'upload', 'missing_info', 'press', 'blocked'])

/** The one thing an application task waits for its user to do. */
export const AttentionTodo = z
  .object({
    id: UuidText,
    kind: withOther(z.enum(['action', 'verification', 'blocked']), 'action'),
    action: z
      .string()
      .trim()
      .min(1)
      .max(20)
      .regex(/^[\p{L} ]*$/u, '仅限操作短语，禁止联系方式、链接及验证码'),
    createdAt: UtcDateTime,
    /** As its agent has said; without it the words of `action` tell. */
    asks: UserStep.optional(),
    /** Why a re-check failed; comes together with `nextStep`. */
    checkResult: CheckResult.optional(),
    nextStep: NextStepText.optional(),
    visualCaptcha: VisualCaptcha.optional(),
    smsCode: SmsCodePrompt.optional(),
    emailCode: EmailCodePrompt.optional(),
  })
  .superRefine(
    joinedRules((todo, fail) => {
      const asksForCode = todo.smsCode !== undefined || todo.emailCode !== undefined
      if (todo.visualCaptcha && (todo.kind !== 'verification' || asksForCode)) {
        fail('visualCaptcha', '视觉验证只能用于独立的网站验证待办')
      }
      if (todo.smsCode && todo.emailCode) {
        fail('emailCode', '一条待办只能是短信或邮箱验证码之一')
      }
      if ((todo.checkResult === undefined) !== (todo.nextStep === undefined)) {
        fail('nextStep', '检查结果和下一步说明必须同时提供')
      }
    }),
  )
export type AttentionTodo = z.infer<typeof AttentionTodo>

export interface TodoSite {
  positionId: number | null
  host: string | null
}

/** The site a to-do concerns, as usage events name it. */
export function todoSiteHost(task: {
  positionId?: number | null | undefined
  url?: string | null | undefined
}): TodoSite {
  const host = task.url && URL.canParse(task.url) ? new URL(task.url).hostname.toLowerCase() : ''
  return { positionId: task.positionId ?? null, host: host || null }
}
