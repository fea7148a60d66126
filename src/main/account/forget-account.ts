import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { ClientState } from '@/src/main/tasks'

export interface ForgetAccountParts {
  state: ClientState
  dataRoot: string
  isLeased: (taskId: string) => boolean
  stopTask: (taskId: string) => Promise<void>
  /** Closes the account's pages first. */
  forgetLogins: (uid: number) => Promise<void>
  shown: { layout(): void; publish(): void; clearPreview(): void }
}

/** The account is deleted: its conversations, applications, files and site logins leave this computer, too. */
export function createForgetAccount(parts: ForgetAccountParts) {
  const { state, shown } = parts

  return async function forgetAccount(uid: number): Promise<void> {
    const ids = [...state.tasks.values()]
      .filter(({ ownerUid }) => ownerUid === uid)
      .map(({ id }) => id)
    await Promise.all(ids.filter(parts.isLeased).map(parts.stopTask))
    shown.clearPreview()
    const forgetting = parts.forgetLogins(uid)
    for (const id of ids) state.tasks.delete(id)
    if (!state.tasks.has(state.selectedTaskId ?? '')) state.selectedTaskId = null
    shown.layout()
    // Saves what is left.
    shown.publish()
    const files = ids.map((id) => join(parts.dataRoot, 'attachments', id))
    await Promise.all([
      forgetting,
      ...files.map((folder) => rm(folder, { recursive: true, force: true })),
    ])
  }
}
