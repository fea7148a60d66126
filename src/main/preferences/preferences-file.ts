import { readFileSync } from 'node:fs'
import { writeOwnFileSync } from '@/src/files'
import { DesktopPreferences } from '@/web/model/client/desktop-preferences'

/** Without a readable file the client starts as it was first installed. */
export function loadPreferences(path: string): DesktopPreferences {
  return DesktopPreferences.safeParse(readSaved(path)).data ?? DesktopPreferences.parse({})
}

function readSaved(path: string): unknown {
  try {
    return JSON.parse(readFileSync(path, 'utf8'))
  } catch {
    return {}
  }
}

export function savePreferences(path: string, preferences: DesktopPreferences): void {
  writeOwnFileSync(path, JSON.stringify(preferences, null, 2))
}
