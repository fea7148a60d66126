import { z } from 'zod'
import { AccountDeletion, NicknameEdit } from '@/web/model/accounts/account'
import { InviteSummary } from '@/web/model/accounts/invite-sharing'
import { PhoneForm, PhoneLoginForm } from '@/web/model/accounts/login'
import { UserActivityPing } from '@/web/model/accounts/notification-settings'
import { UserInfo, UserSettingsEdit } from '@/web/model/accounts/user'
import type { CallTable } from './call'

export const userCalls = {
  info: { method: 'GET', path: '/user/info', result: z.object({ user: UserInfo }) },
  saveSettings: { method: 'PATCH', path: '/user/settings', body: UserSettingsEdit },
  rename: { method: 'PATCH', path: '/user/nickname', body: NicknameEdit, result: NicknameEdit },
  reportPresence: { method: 'POST', path: '/user/notification-presence', body: UserActivityPing },
  invite: { method: 'GET', path: '/user/invite', result: InviteSummary },
  deleteAccount: { method: 'DELETE', path: '/user/account', once: true, body: AccountDeletion },
  sendBindingCode: { method: 'POST', path: '/auth/phone-binding/code', body: PhoneForm },
  bindPhone: { method: 'POST', path: '/auth/phone-binding', once: true, body: PhoneLoginForm },
} satisfies CallTable
