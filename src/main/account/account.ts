import { z } from 'zod'
import type { Page } from '@/platform/shell'
import type { LaunchSettings } from '@/src/main/preferences'
import { type ClientState, signedInUid } from '@/src/main/tasks'
import type { ProfileSummary } from '@/web/model/desktop-bridges'
import { DesktopAccount } from '@/web/model/desktop-state'
import type { ProfileSelections } from './profile-selections'
import {
  type ReadArguments,
  readRoute,
  type WorkspaceAnswer,
  workspaceRead,
} from './workspace-read'

const SignedIn = z.object({ user: z.object({ uid: z.number().int().min(1) }) })

export interface AccountParts {
  state: ClientState
  settings: Pick<LaunchSettings, 'workbenchUrl' | 'isShared'>
  /** Of the workbench, which holds the login. */
  page: () => Page | undefined
  selections: ProfileSelections
  /** Puts the tasks of the account that left away, and those of the one that came before the user. */
  changeAccount: (account: DesktopAccount) => Promise<void>
  publish: () => void
}

/** Who is signed in on the workbench, and with which profiles. */
export function createAccount(parts: AccountParts) {
  const { state, settings } = parts
  let refreshing: Promise<void> | null = null

  const read = (action: string, args: ReadArguments = {}): Promise<WorkspaceAnswer> =>
    workspaceRead(
      parts.page(),
      settings.workbenchUrl,
      readRoute(action, args, state.metadata?.selectedProfileId ?? null),
    )

  async function refresh(): Promise<void> {
    const user = await read('user')
    if (user.unavailable) return
    const uid = SignedIn.safeParse(user.result).data?.user.uid ?? null
    const account = uid === null ? null : { uid }
    if (!state.metadata || uid !== signedInUid(state)) {
      const fresh = { account, profiles: [], selectedProfileId: null, connected: true }
      await parts.changeAccount(fresh)
    }
    const profiles = uid === null ? null : await read('profiles')
    if (uid === null || !profiles) {
      state.metadata = { account: null, profiles: [], selectedProfileId: null, connected: true }
    } else if (!profiles.unauthenticated) {
      const list = DesktopAccount.shape.profiles.safeParse(profiles.result).data ?? []
      const selectedProfileId = parts.selections.resolve(uid, list)?.id ?? null
      state.metadata = { account, profiles: list, selectedProfileId, connected: true }
    }
  }

  /** Callers that come while one refresh runs get its outcome. */
  function refreshAccount(): Promise<void> {
    refreshing ??= publishChange(refresh).finally(() => {
      refreshing = null
    })
    return refreshing
  }

  /** Read every few seconds, the account seldom changes; what did not change is not published. */
  async function publishChange(run: () => Promise<void>): Promise<void> {
    const before = JSON.stringify(state.metadata)
    try {
      await run()
    } catch {
      if (state.metadata) state.metadata = { ...state.metadata, connected: false }
    }
    if (JSON.stringify(state.metadata) !== before) parts.publish()
  }

  /** The signed-in account; a workbench on the web may do without one. */
  async function requireAccount(): Promise<number | null> {
    if (!settings.isShared) return signedInUid(state)
    await refreshAccount()
    const uid = signedInUid(state)
    if (uid === null || !state.metadata?.connected) {
      throw new Error('请先登录线上岚舟账号，确认档案后再开始投递')
    }
    return uid
  }

  function selectedProfileSummary(): ProfileSummary {
    const { profiles = [], selectedProfileId } = state.metadata ?? {}
    const chosen = profiles.find(({ id }) => id === selectedProfileId)
    return { id: chosen?.id ?? null, name: chosen?.name ?? null, ownerUid: signedInUid(state) }
  }

  return { refreshAccount, requireAccount, selectedProfileSummary, workspaceRead: read }
}
export type Account = ReturnType<typeof createAccount>
