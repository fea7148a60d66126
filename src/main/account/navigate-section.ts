import type { LaunchSettings } from '@/src/main/preferences'
import { type ClientState, ownsTask, sectionRoute } from '@/src/main/tasks'
import { SectionKey } from '@/web/model/client/desktop-preferences'

export interface SectionParts {
  state: ClientState
  settings: Pick<LaunchSettings, 'isShared'>
  openWorkbench: (url: string) => void
  requireOwner: () => Promise<unknown>
  selectTask: (id: string) => Promise<void>
  newConversation: () => unknown
  /** Lets the workbench show the conversation. */
  openAssistant: () => void
  savePreferences: () => void
  shown: { layout(): void; publish(): void }
  track: (event: string, details: object) => void
}

/** Opens one of the client's sections. The native frame has a page of settings itself. */
export function createNavigateSection(parts: SectionParts) {
  const { state, settings, shown } = parts
  const { preferences } = state

  async function openConversation(): Promise<void> {
    await parts.requireOwner()
    const remembered = state.tasks.get(preferences.conversationId ?? '')
    if (remembered?.kind !== 'conversation' || !ownsTask(state, remembered)) {
      parts.newConversation()
      return
    }
    await parts.selectTask(remembered.id)
    parts.openAssistant()
  }

  return async function navigateSection(section: string, subpage?: string | null): Promise<void> {
    if (settings.isShared && section === 'assistant') {
      await openConversation()
      return
    }
    const isOwnPage = !settings.isShared && section === 'settings' && !subpage
    const target = isOwnPage
      ? null
      : sectionRoute(section, state.workbenchOrigin, subpage ?? undefined)
    parts.track('desktop_section_view', { section })
    preferences.section = SectionKey.parse(section)
    state.mode = target ? 'workbench' : 'browser'
    if (target) parts.openWorkbench(target)
    parts.savePreferences()
    shown.layout()
    shown.publish()
  }
}
