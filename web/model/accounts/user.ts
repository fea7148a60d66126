import { z } from 'zod'
import { DateTime, EmailText, ifKnown, JsonValue, PositiveInt } from '@/web/model/field-types'
import { OnboardingProgress } from '@/web/model/profiles/onboarding-progress'
import { NotificationSettings } from './notification-settings'

export const UserSettings = NotificationSettings.extend({
  /** Whether logins made in cloud browsers serve later applications, too. Missing where the server has no such choice. */
  keepSiteLogins: z.boolean().optional(),
  // What an earlier or a later version has noted must not keep its user out.
  onboarding: OnboardingProgress.optional().catch(undefined),
})
export type UserSettings = z.infer<typeof UserSettings>

/** What the user switches. */
export const UserSettingsEdit = UserSettings.omit({ onboarding: true }).strict()
export type UserSettingsEdit = z.infer<typeof UserSettingsEdit>

export const UserInfo = z.object({
  id: z.number().optional().describe('内部ID'),
  /** The user's id everywhere else. */
  uid: z.number().describe('UID'),
  legacyAccountOwnerUid: PositiveInt.optional().describe('历史账号清理所属账号'),
  email: ifKnown(EmailText).describe('邮箱'),
  phone: z.string().nullish().describe('手机号'),
  bannedReason: z.string().nullish().describe('封禁原因'),
  channel: z.string().nullish().describe('渠道来源'),
  nickName: z.string().nullish().describe('昵称'),
  avatar: z.string().nullish().describe('头像'),
  lang: z.string().nullish().describe('语言'),
  initStep: z.number().nullable().default(0).describe('初始化步骤'),
  isOnline: z.boolean().nullable().default(false).describe('是否在线'),
  onlineTime: DateTime.nullish().describe('在线时间'),
  offlineTime: DateTime.nullish().describe('离线时间'),
  referrerUid: z.number().nullish().describe('推荐人ID'),
  registerIp: z.string().nullish().describe('注册IP'),
  lastLoginIp: z.string().nullish().describe('最后登录IP'),
  tracker: JsonValue.nullish().describe('追踪信息'),
  settings: UserSettings.nullish().describe('用户设置'),
  /** Of a server for trying out: e-mails stay on it, whatever they say. */
  simulatesMail: z.boolean().optional(),
  /** Whether it reads photos and scans of résumés, too. */
  readsPictures: z.boolean().optional(),
  /** Whether it asks before an agent does what its user has not said, and takes their words for that. */
  heedsWords: z.boolean().optional(),
  createdAt: DateTime.optional(),
  updatedAt: DateTime.optional(),
})
export type UserInfo = z.infer<typeof UserInfo>
