import { apiOf, type CallOptions } from '@/web/core/api/calls'
import type { UserActivityPing } from '@/web/model/accounts/notification-settings'
import type { UserSettingsEdit } from '@/web/model/accounts/user'
import { userCalls } from '@/web/model/calls/accounts'

const user = apiOf(userCalls)

export const getUserInfo = (options: Pick<CallOptions, 'sessionProbe' | 'silent' | 'aside'> = {}) =>
  user.info({}, options)
export type SignedInUser = Awaited<ReturnType<typeof getUserInfo>>

export const updateUserSettings = (settings: UserSettingsEdit) =>
  user.saveSettings({ body: settings })

/** The dialogs of these three tell what went wrong. A wrong code is no reason to end the login. */
const inDialog = { silent: true }

export const updateNickname = (body: { nickName: string }) => user.rename({ body }, inDialog)

export const sendPhoneBindingCode = (phone: string) =>
  user.sendBindingCode({ body: { phone } }, inDialog)

export const bindPhone = (body: { phone: string; code: string }) =>
  user.bindPhone({ body }, inDialog)

/** Confirmed with the account's own phone number or, without one, with the words. */
export const deleteAccount = (
  body: { phone: string } | { confirmation: '确认注销' },
  options?: CallOptions,
) => user.deleteAccount({ body }, options)

export const reportNotificationPresence = (body: UserActivityPing, signal?: AbortSignal) =>
  user.reportPresence({ body }, { signal, silent: true })
