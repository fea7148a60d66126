import type { PreferenceChange } from '@/web/model/client/desktop-bridges'
import type { DesktopPreferences } from '@/web/model/client/desktop-preferences'
import type { RequestParts } from './request-parts'

/** Takes what a page has set, and answers what of it has changed. What the system lacks stays off. */
export async function changeSettings(
  { state, shell, native, savePreferences, publisher }: RequestParts,
  asked: PreferenceChange,
): Promise<Partial<DesktopPreferences>> {
  const { preferences } = state
  const before = { ...preferences }
  const given = Object.entries(asked).filter(([, value]) => value !== undefined)
  Object.assign(preferences, Object.fromEntries(given))
  preferences.notifications &&= shell.notifications.supported
  savePreferences()
  publisher.publish()
  // The system may ask the user first.
  await native.configure()
  publisher.publish()
  const settings = given.map(([key]) => key as keyof PreferenceChange)
  return Object.fromEntries(
    settings
      .filter((key) => preferences[key] !== before[key])
      .map((key) => [key, preferences[key]]),
  )
}
