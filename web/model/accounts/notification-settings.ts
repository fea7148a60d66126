import { z } from 'zod'

export const NotificationSettings = z.object({
  /** SMS reminders about applications. */
  applySmsNotification: z.boolean().optional(),
})
export type NotificationSettings = z.infer<typeof NotificationSettings>

/** Sent while the signed-in user is active on a visible page. */
export const UserActivityPing = z.strictObject({ active: z.boolean() })
export type UserActivityPing = z.infer<typeof UserActivityPing>
