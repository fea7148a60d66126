import { singleFlight } from '@/web/model/single-flight'

/** What the desktop client offers its workbench page for the applications it runs itself. */
interface DesktopTaskBridge {
  /** Only a client that manages its own task browsers has one. */
  shellVersion?: number
  applicationState?: (taskId: string) => Promise<LocalApplicationState>
  localApplication?: (taskId: string) => Promise<boolean>
  closeApplication: (taskId: string) => Promise<unknown>
  syncTitle: (taskId: string, title: string) => Promise<unknown>
}

export type LocalApplicationState = 'active' | 'finished' | null

const bridge = () => (window as { vanduDesktop?: DesktopTaskBridge }).vanduDesktop
const shell = () => (bridge()?.shellVersion ? bridge() : undefined)

export const isInDesktopShell = (): boolean => shell() !== undefined

/** Null when this page's client does not run the task, or the page is in a plain browser. */
export async function getLocalApplicationState(taskId: string): Promise<LocalApplicationState> {
  const desktop = bridge()
  if (desktop?.applicationState) return desktop.applicationState(taskId)
  return (await desktop?.localApplication?.(taskId)) ? 'active' : null
}

export const closeDesktopApplication = (taskId: string): Promise<unknown> =>
  singleFlight(`close-desktop-application:${taskId}`, async () =>
    bridge()?.closeApplication(taskId),
  )

/** Names the task's window after its job. */
export async function syncDesktopTitle(
  taskId: string,
  { company, jobPosition }: { company?: string | null; jobPosition?: string | null },
): Promise<void> {
  await shell()?.syncTitle(taskId, [company, jobPosition].filter(Boolean).join(' · '))
}

/** A desktop task that another computer's client runs, or that is seen in a plain browser. */
export async function isDesktopTaskElsewhere(task: {
  id: string
  browserProvider?: string | null
}): Promise<boolean> {
  if (task.browserProvider !== 'desktop') return false
  return !isInDesktopShell() || (await getLocalApplicationState(task.id)) === null
}
