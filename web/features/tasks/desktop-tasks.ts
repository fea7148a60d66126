import { findWorkbenchBridge } from '@/web/core/desktop-client'
import { storedToken } from '@/web/core/session/login-token'
import { bridgeErrorMessage } from '@/web/model/client/bridge-error'
import { createFlights } from '@/web/model/single-flight'

export { bridgeErrorMessage }

export type LocalApplicationState = 'active' | 'finished' | null

/** Only a client that manages its own task browsers. */
function findShell() {
  const client = findWorkbenchBridge()
  return client?.shellVersion ? client : undefined
}

export const isInDesktopShell = (): boolean => findShell() !== undefined

/** Its browser is on the computer that started it. */
export const isDesktopTask = ({ browserProvider }: { browserProvider?: string | null }): boolean =>
  browserProvider === 'desktop'

export const isDesktopTaskOutsideShell = (task: { browserProvider?: string | null }): boolean =>
  isDesktopTask(task) && !isInDesktopShell()

export const desktopTaskElsewhereNotice =
  '这个网申任务是在岚舟桌面客户端发起的，招聘网页在发起它的那台电脑上打开。登录、验证码、确认投递都请到那台电脑的桌面客户端里处理。'

/** Null when this page's client does not run the task, or the page is in a plain browser. */
export async function getLocalApplicationState(taskId: string): Promise<LocalApplicationState> {
  const desktop = findWorkbenchBridge()
  if (desktop?.applicationState) return desktop.applicationState(taskId)
  return (await desktop?.localApplication?.(taskId)) ? 'active' : null
}

/** Of applications whose own pages are asking for the client's views. */
const asking: string[] = []

/** For the application's own page: the client brings its views, and need not lead anyone there. */
export async function showOnOwnPage(taskId: string, client = findWorkbenchBridge()): Promise<void> {
  asking.push(taskId)
  try {
    await client?.showApplication?.(taskId)
  } finally {
    asking.splice(asking.indexOf(taskId), 1)
  }
}

/** The client names the page that asks, too. Whoever has left it meanwhile is not taken back. */
export const isAnswerToOwnPage = (path: string): boolean =>
  asking.some((taskId) => path === `/dashboard/apply/${taskId}`)

const closings = createFlights(storedToken)

export const closeDesktopApplication = (taskId: string): Promise<unknown> =>
  closings(taskId, async () => findWorkbenchBridge()?.closeApplication?.(taskId)).catch(
    (cause: unknown) => {
      throw new Error(bridgeErrorMessage(cause), { cause })
    },
  )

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
