import { z } from 'zod'
import { TaskBucket } from './desktop-task'

export const SectionKey = z.enum([
  'assistant',
  'jobs',
  'applications',
  'progress',
  'reports',
  'profiles',
  'settings',
])
export type SectionKey = z.infer<typeof SectionKey>

export const AssistantTab = z.enum(['conversation', 'applications'])
export type AssistantTab = z.infer<typeof AssistantTab>

/** A value that is missing or makes no sense falls back alone. */
export const DesktopPreferences = z.object({
  section: SectionKey.catch('assistant'),
  assistantTab: AssistantTab.catch('conversation'),
  bucket: TaskBucket.catch('attention'),
  browserOpen: z.boolean().catch(true),
  /** The most application runs at once. */
  maxConcurrent: z.number().int().min(1).max(5).catch(5),
  /** Closing the main window hides it instead of quitting. */
  keepBackground: z.boolean().catch(true),
  notifications: z.boolean().catch(false),
  tray: z.boolean().catch(true),
  globalShortcut: z.boolean().catch(false),
  syncLogins: z.boolean().catch(true),
  /** Who was signed in last. */
  lastUid: z.number().optional().catch(undefined),
  /** Whose login the server has last confirmed, with a mark that tells it from others. */
  lastLogin: z.object({ uid: z.number(), mark: z.number() }).optional().catch(undefined),
  /** The remembered conversation. */
  conversationId: z.string().optional().catch(undefined),
  /** The applications tab shows one application rather than the overview. */
  applicationDetail: z.boolean().optional().catch(undefined),
})
export type DesktopPreferences = z.infer<typeof DesktopPreferences>
