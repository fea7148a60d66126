import { z } from 'zod'
import { failureText } from '@/web/core/failure'
import { lastingStorage } from '@/web/core/guarded-storage'

/**
 * Where an application runs: in the desktop client's browser, in the user's own one through an
 * extension, or on the server.
 */
export type ExecutionMode = 'desktop' | 'local' | 'cloud'

const ExecutionPreference = z.enum(['auto', 'local', 'cloud'])
export type ExecutionPreference = z.infer<typeof ExecutionPreference>

export interface LaunchResult {
  id: string
  mode: ExecutionMode
  /** Why the cloud had to step in. */
  reason?: string
}

/** What a launch outside the desktop client can do. */
export interface ExecutionOperations {
  /** Rejects where the user's own browser can't be reached. */
  checkLocal: () => Promise<unknown>
  createLocal: () => Promise<{ id: string; ticket: string }>
  openLocal: (ticket: string) => Promise<unknown>
  /** Resolves once the task can't start in the user's browser any more. */
  fenceLocal: (id: string) => Promise<unknown>
  createCloud: () => Promise<string>
}

export function readExecutionPreference(): ExecutionPreference {
  try {
    const stored = lastingStorage.getItem('vandu-browser-execution')
    return ExecutionPreference.catch('auto').parse(stored)
  } catch {
    return 'auto'
  }
}

/** Never two applications for one wish: the cloud follows only where the other start is ruled out. */
export async function chooseExecutionMode(
  preference: ExecutionPreference,
  { checkLocal, createLocal, openLocal, fenceLocal, createCloud }: ExecutionOperations,
): Promise<LaunchResult> {
  const goToCloud = async (reason?: string): Promise<LaunchResult> => ({
    id: await createCloud(),
    mode: 'cloud',
    ...(reason !== undefined && { reason }),
  })
  if (preference === 'cloud') return goToCloud()
  try {
    await checkLocal()
  } catch (error) {
    if (preference === 'local') throw error
    return goToCloud(failureText(error, '本机连接不可用'))
  }
  const { id, ticket } = await createLocal()
  try {
    await openLocal(ticket)
    return { id, mode: 'local' }
  } catch (error) {
    if (preference === 'local') throw error
    await fenceLocal(id).catch((cause: unknown) => {
      const text = '本机启动结果尚未确认，已阻止自动转云端。请到本机任务检查，避免重复投递。'
      throw new Error(text, { cause })
    })
    return goToCloud(failureText(error, '本机启动失败'))
  }
}
