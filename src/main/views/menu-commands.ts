import type { AppWindow } from '@/platform/shell'
import type { LaunchSettings } from '@/src/main/preferences'
import { type ClientState, signedInUid } from '@/src/main/tasks'
import type { ClientCommand } from '@/web/model/client/client-commands'
import type { SectionKey } from '@/web/model/client/desktop-preferences'
import { showWindow } from './main-window'

/** Null where the window has no place for it. */
export interface MenuCommands extends Record<ClientCommand, (() => void) | null> {
  openSection: (section: SectionKey) => void
  quit: () => void
}

export interface MenuCommandParts {
  state: ClientState
  settings: Pick<LaunchSettings, 'isShared'>
  opened: { window: AppWindow | null }
  newConversation: () => unknown
  openSection: (section: SectionKey) => Promise<void>
  openLogin: () => void
  quit: () => unknown
  track: (event: string, details: object) => void
}

export function createMenuCommands(parts: MenuCommandParts): MenuCommands {
  const { state, settings, opened } = parts
  /** The workbench has nothing to show to somebody who is not signed in. */
  const signedIn = (act: () => void) => {
    if (settings.isShared && signedInUid(state) === null) parts.openLogin()
    else act()
  }
  // A page that doesn't load tells the user itself.
  const openSection = (section: SectionKey) =>
    signedIn(() => void parts.openSection(section).catch(() => {}))
  const tellFrame = (command: 'batch' | 'palette') => () => {
    showWindow(opened.window)
    opened.window?.page.push('onCommand', command)
  }
  return {
    newConversation: () =>
      signedIn(() => {
        parts.newConversation()
        parts.track('desktop_conversation_created', { source: 'menu' })
      }),
    openBatch: settings.isShared ? () => openSection('applications') : tellFrame('batch'),
    // Over there the workbench fills the window.
    openPalette: settings.isShared ? null : tellFrame('palette'),
    openSection,
    quit: () => void parts.quit(),
  }
}
