import { z } from 'zod'

export const NotificationSettings = z.object({
  /** SMS reminders about applications. */
  applySmsNotification: z.boolean().optional(),
})
export type NotificationSettings = z.infer<typeof NotificationSettings>

export const NotificationSettingsEdit = NotificationSettings.strict()
export type NotificationSettingsEdit = z.infer<typeof NotificationSettingsEdit>

/** Sent while the signed-in user is active on a visible page. */
export const UserActivityPing = z.strictObject({ active: z.boolean() })
export type UserActivityPing = z.infer<typeof UserActivityPing>
