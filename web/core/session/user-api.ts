import { z } from 'zod'
import { apiClient } from '@/web/core/api/api-client'
import type { UserActivityPing } from '@/web/model/notification-settings'
import { UserInfo, type UserSettings } from '@/web/model/user'

const SignedInUser = z.object({ user: UserInfo })
export type SignedInUser = z.infer<typeof SignedInUser>

export const getUserInfo = (sessionProbe = false) =>
  apiClient.get('/user/info', {}, { sessionProbe, result: SignedInUser })

export const updateUserSettings = (settings: Partial<UserSettings>) =>
  apiClient.patch('/user/settings', settings)

export const updateNickname = (body: { nickName: string }) =>
  apiClient.patch('/user/nickname', body)

/** Confirmed with the account's own phone number or, without one, with the words. */
export const deleteAccount = (body: { phone: string } | { confirmation: '确认注销' }) =>
  apiClient.delete('/user/account', {}, { data: body })

export const reportNotificationPresence = (body: UserActivityPing, signal?: AbortSignal) =>
  apiClient.post('/user/notification-presence', body, { signal, silent: true })
