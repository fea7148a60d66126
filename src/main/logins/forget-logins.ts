import type { Shell } from '@/platform/shell'
import { partitionName } from '@/src/main/tabs'
import type { ClientState, TaskTab } from '@/src/main/tasks'
import type { LoginMarks } from './login-marks'

export interface ForgetLoginsParts {
  shell: Pick<Shell, 'partition'>
  state: ClientState
  marks: LoginMarks
  /** Settles when the page is gone. */
  disposeTab: (tab: TaskTab) => Promise<void>
  savePreferences: () => void
}

/** Takes an account's logins to recruiting sites, and its open pages, off this computer. */
export function createForgetLogins(parts: ForgetLoginsParts) {
  const { shell, state, marks } = parts

  /** `null` stands for whoever worked here signed out. */
  async function forgetLogins(uid: number | null): Promise<void> {
    const own = [...state.tabs.values()].filter(
      ({ taskId }) => state.tasks.get(taskId)?.ownerUid === uid,
    )
    marks.forget(uid)
    // A page that is still there would write its login anew.
    await Promise.all(own.map(parts.disposeTab))
    await shell.partition(partitionName({ ownerUid: uid })).clear()
  }

  return {
    forgetLogins,
    /** Somebody has signed in: whoever used this computer before leaves no login behind. */
    forgetEarlierLogins: async (uid: number): Promise<void> => {
      const { preferences } = state
      const earlier = preferences.lastUid
      const hadGuest = [...state.tasks.values()].some(({ ownerUid }) => ownerUid === null)
      if (hadGuest) await forgetLogins(null)
      if (earlier === uid) return
      if (earlier !== undefined) await forgetLogins(earlier)
      preferences.lastUid = uid
      parts.savePreferences()
    },
  }
}
