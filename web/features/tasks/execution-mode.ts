import { z } from 'zod'
import { lastingStorage } from '@/web/core/guarded-storage'

/** Where an application runs: in the desktop client's browser, or on the server. */
export type ExecutionMode = 'desktop' | 'cloud'

export interface LaunchResult {
  id: string
  mode: ExecutionMode
  /** Why it runs on the server, where the user had left the choice open. */
  reason?: string
}

/** `local` is the user's own browser, which no deployment reaches so far. */
const ExecutionPreference = z.enum(['auto', 'local', 'cloud'])

export function readExecutionPreference(): z.infer<typeof ExecutionPreference> {
  try {
    const stored = lastingStorage.getItem('vandu-browser-execution')
    return ExecutionPreference.catch('auto').parse(stored)
  } catch {
    return 'auto'
  }
}
