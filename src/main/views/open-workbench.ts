import type { View } from '@/platform/shell'
import type { LaunchSettings } from '@/src/main/preferences'
import type { ClientState } from '@/src/main/tasks'

export interface OpenWorkbenchParts {
  state: ClientState
  settings: Pick<LaunchSettings, 'isShared' | 'workbenchOrigin'>
  opened: { workbench: View | null; workbenchError: string | null }
  /** Lets the workbench go there by itself. */
  navigate: (path: string) => void
  shown: { layout(): void; publish(): void }
}

/** Shows a page of the workbench. */
export function createOpenWorkbench(parts: OpenWorkbenchParts) {
  const { state, settings, opened, shown } = parts
  return function openWorkbench(path: string): void {
    const { href, pathname, search } = new URL(path, settings.workbenchOrigin)
    const page = opened.workbench?.page
    // A page that has failed to load is asked for again.
    const current = page?.url && !opened.workbenchError ? new URL(page.url).pathname : ''
    state.mode = 'workbench'
    const isWithin =
      settings.isShared && [current, pathname].every((one) => one.startsWith('/dashboard/'))
    // The signed-in workbench keeps what was typed in it.
    if (isWithin) parts.navigate(pathname + search)
    // A failure reaches the user through the page's own events.
    else if (current !== pathname) void page?.load(href).catch(() => {})
    shown.layout()
    shown.publish()
  }
}
