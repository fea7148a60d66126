import type { AppWindow, Size } from '@/platform/shell'
import type { ClientState } from '@/src/main/tasks'
import { sameWorkbench } from '@/src/main/workbench'
import type { WindowState } from './window-state'

/** With the workbench in it. */
export const LEAST_SIZE: Size = { width: 1000, height: 640 }

const entries = {
  '/auth': {
    kind: 'login',
    size: { width: 960, height: 640 },
    least: { width: 760, height: 560 },
  },
  '/desktop-demo': {
    kind: 'demo',
    size: { width: 1180, height: 760 },
    least: { width: 900, height: 560 },
  },
} as const

export interface EntryParts {
  state: Pick<ClientState, 'mode'>
  windowState: WindowState
  window: () => AppWindow | null
  workbenchUrl: string
  layout: () => void
  publish: () => void
}

/** Login and demonstration have a window of their own size; whoever is through gets theirs back. */
export function createEntryPresentation(parts: EntryParts): (url: string) => void {
  const { state, windowState, window, workbenchUrl, layout, publish } = parts
  let workSize: Size | null = null
  return (url) => {
    const path = sameWorkbench(url, workbenchUrl) ? new URL(url).pathname : ''
    const entry = path in entries ? entries[path as keyof typeof entries] : null
    const kind = entry?.kind ?? null
    const main = window()
    if (kind === windowState.entryPresentation || !main || main.destroyed) return
    if (!windowState.entryPresentation) workSize = main.bounds
    if (!entry) state.mode = 'workbench'
    Object.assign(windowState, { entryPresentation: kind, overlayOpen: false })
    const least = entry?.least ?? LEAST_SIZE
    const size = entry?.size ?? workSize ?? LEAST_SIZE
    main.setMinimumSize(least.width, least.height)
    main.setSize(size.width, size.height)
    layout()
    publish()
  }
}
