import { findWorkbenchBridge } from '@/web/core/desktop-client'
import { storedToken } from '@/web/core/session/login-token'
import { createFlights } from '@/web/model/single-flight'

export type LocalApplicationState = 'active' | 'finished' | null

/** Only a client that manages its own task browsers. */
function findShell() {
  const client = findWorkbenchBridge()
  return client?.shellVersion ? client : undefined
}

export const isInDesktopShell = (): boolean => findShell() !== undefined

/** Null when this page's client does not run the task, or the page is in a plain browser. */
export async function getLocalApplicationState(taskId: string): Promise<LocalApplicationState> {
  const desktop = findWorkbenchBridge()
  if (desktop?.applicationState) return desktop.applicationState(taskId)
  return (await desktop?.localApplication?.(taskId)) ? 'active' : null
}

const closings = createFlights(storedToken)

export const closeDesktopApplication = (taskId: string): Promise<unknown> =>
  closings(taskId, async () => findWorkbenchBridge()?.closeApplication?.(taskId))

/** Names the task's window after its job. */
export async function syncDesktopTitle(
  taskId: string,
  { company, jobPosition }: { company?: string | null; jobPosition?: string | null },
): Promise<void> {
  await findShell()?.syncTitle?.(taskId, [company, jobPosition].filter(Boolean).join(' · '))
}

/** A desktop task that another computer's client runs, or that is seen in a plain browser. */
export async function isDesktopTaskElsewhere(task: {
  id: string
  browserProvider?: string | null
}): Promise<boolean> {
  if (task.browserProvider !== 'desktop') return false
  return !isInDesktopShell() || (await getLocalApplicationState(task.id)) === null
}
