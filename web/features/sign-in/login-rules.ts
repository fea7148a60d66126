import { isInWechat } from '@/web/core/device-kind'
import { hasControlCharacter, readPath } from '@/web/core/entry/dashboard-path'

export type LoginMethod = 'phone' | 'wechat'
/** What a visitor from the public site was about to do. */
export type SeoRedirectIntent = 'job' | 'hall' | 'batch'

export function parseSeoRedirectIntent(query: string): SeoRedirectIntent | null {
  const redirect = new URLSearchParams(query).get('redirect')
  if (!redirect?.startsWith('/dashboard/')) return null
  if (redirect.includes('\\') || hasControlCharacter(redirect)) return null
  const { pathname, searchParams } = readPath(redirect)
  if (searchParams.get('from') !== 'seo') return null
  const path = pathname.replace(/\/$/, '')
  if (/^\/dashboard\/apply-job\/\d+$/.test(path)) return 'job'
  if (path === '/dashboard/jobs') return 'hall'
  return path === '/dashboard/apply' && searchParams.get('jobIds') ? 'batch' : null
}

/** The form stands in a frame on a page of the public site. */
export const isEmbeddedLogin = (query: string, framed: boolean): boolean =>
  framed && new URLSearchParams(query).get('embed') === '1'

export interface LoginSetting {
  /** `method` of the address. */
  method: string | null
  mobile: boolean
  userAgent: string
  embedded: boolean
  /** The visitor comes from the public site with a goal. */
  hasSeoIntent: boolean
}

export function chooseLoginMethod(setting: LoginSetting): LoginMethod {
  const { method, mobile, userAgent, embedded, hasSeoIntent } = setting
  if (method === 'phone' || method === 'wechat') return method
  if (hasSeoIntent && !mobile) return 'wechat'
  return embedded || (mobile && !isInWechat(userAgent)) ? 'phone' : 'wechat'
}

/** What the form says about the goal that waits behind the login. */
export const keptTargets: Record<SeoRedirectIntent | 'other', { kept: string; next: string }> = {
  hall: { kept: '已为你保留岗位筛选', next: '登录后继续浏览符合条件的岗位。' },
  batch: { kept: '已为你保留所选岗位', next: '登录后核对所选岗位，再准备网申。' },
  job: {
    kept: '已为你保留目标岗位',
    next: '登录后继续此岗位，并确认用于网申的档案与简历。',
  },
  other: { kept: '登录后继续', next: '不用再找，登录后带你过去。' },
}
