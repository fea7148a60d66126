import type { PreferenceChange } from '@/web/model/desktop-bridges'
import type { DesktopPreferences } from '@/web/model/desktop-preferences'
import type { RequestParts } from './request-parts'

/** Takes what a page has set, and answers what has changed. What the system lacks stays off. */
export function changeSettings(
  { state, shell, savePreferences, publisher }: RequestParts,
  asked: PreferenceChange,
): Partial<DesktopPreferences> {
  const { preferences } = state
  const before = new Map<string, unknown>(Object.entries(preferences))
  const given = Object.entries(asked).filter(([, value]) => value !== undefined)
  Object.assign(preferences, Object.fromEntries(given))
  preferences.notifications &&= shell.notifications.supported
  savePreferences()
  publisher.publish()
  return Object.fromEntries(
    Object.entries(preferences).filter(([key, value]) => value !== before.get(key)),
  )
}
