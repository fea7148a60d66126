import { findWorkbenchBridge } from '@/web/core/desktop-client'
import { storedToken } from '@/web/core/session/login-token'
import type { ApplicationStart } from '@/web/model/client/desktop-bridges'
import { createFlights } from '@/web/model/single-flight'
import {
  bridgeErrorMessage,
  closeDesktopApplication,
  getLocalApplicationState,
  isInDesktopShell,
} from './desktop-tasks'

/** New applications run in the client's own browser, not in the cloud. */
export const isDesktopExecutionMode = async (): Promise<boolean> =>
  (await findWorkbenchBridge()?.executionMode?.()) === 'desktop'

type StartRequest = Pick<
  ApplicationStart,
  'url' | 'positionId' | 'profileId' | 'background' | 'recommendation' | 'again'
>

/** Resolves with the task's id, or with null where applications run in the cloud. */
export async function startDesktopApplication(request: StartRequest): Promise<string | null> {
  if (!(await isDesktopExecutionMode())) return null
  try {
    // Only plain data crosses to the client.
    const plain = JSON.parse(JSON.stringify({ ...request, autoStart: true })) as ApplicationStart
    return (await findWorkbenchBridge()?.startApplication?.(plain))?.taskId ?? null
  } catch (error) {
    throw new Error(bridgeErrorMessage(error), { cause: error })
  }
}

const closings = createFlights(storedToken)
const handled = new Set<string>()

/** For a task that has ended: resolves with true when its window was still open here. */
export async function closeLocalApplicationOnce(taskId: string): Promise<boolean> {
  if (!isInDesktopShell() || handled.has(taskId)) return false
  return closings(taskId, async () => {
    const isOpen = (await getLocalApplicationState(taskId)) === 'active'
    if (isOpen) await closeDesktopApplication(taskId)
    handled.add(taskId)
    return isOpen
  })
}
