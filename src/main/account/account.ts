import { z } from 'zod'
import type { LaunchSettings } from '@/src/main/preferences'
import { type ClientState, signedInUid } from '@/src/main/tasks'
import type { ServerRequest } from '@/web/model/agents/agent-requests'
import type { ProfileSummary } from '@/web/model/client/desktop-bridges'
import { DesktopAccount } from '@/web/model/client/desktop-state'
import { fnv1a } from '@/web/model/hash'
import { createFlights } from '@/web/model/single-flight'
import { readList } from './envelope'
import { createProfileChoice } from './profile-choice'
import type { ProfileSelections } from './profile-selections'
import type { WorkbenchPage, WorkspaceAnswer } from './workbench-page'
import { mayWrite, type ReadArguments, readRoute } from './workspace-routes'

const SignedIn = z.object({ user: DesktopAccount.shape.account.unwrap() })

const READ_AGAIN_MS = 30_000
const SIGNED_OUT = '请先登录线上岚舟账号，确认档案后再开始投递'
const OFFLINE = '暂时连不上岚舟服务器，请检查网络后重试'

/** Who is signed in on the workbench; undefined while there is no page to ask. */
async function readAccount({
  read,
}: Pick<WorkbenchPage, 'read'>): Promise<DesktopAccount['account'] | undefined> {
  const user = await read('/user/info')
  if (user.unavailable) return undefined
  // Only a clear answer ends a login, and with it every agent's run.
  return user.unauthenticated ? null : SignedIn.parse(user.result).user
}

export const readUid = async (workbench: Pick<WorkbenchPage, 'read'>) => {
  const account = await readAccount(workbench)
  return account && account.uid
}

export interface AccountParts {
  state: ClientState
  settings: Pick<LaunchSettings, 'isShared'>
  /** Holds the login. */
  workbench: WorkbenchPage
  selections: ProfileSelections
  /** Puts the tasks of the account that left away, and those of the one that came before the user. */
  changeAccount: (account: DesktopAccount) => Promise<void>
  /** Nobody is signed in any more: what becomes of the account whose login this was. */
  onLoginEnded: (login: string) => Promise<void>
  /** Lets the workbench follow the choice of a profile. */
  tellWorkbench: (chosen: ProfileSummary) => void
  savePreferences: () => void
  publish: () => void
}

/** Who is signed in on the workbench, and with which profiles. */
export function createAccount(parts: AccountParts) {
  const { state, settings, workbench } = parts
  const { preferences } = state
  const refreshes = createFlights()
  /** Of the account that is known with its profiles. */
  let knownLogin: string | null = null
  let isOffline = false

  async function read(action: string, args: ReadArguments = {}): Promise<WorkspaceAnswer> {
    const route = readRoute(action, args, state.metadata?.selectedProfileId ?? null)
    return route === null ? { result: null } : workbench.read(route)
  }

  async function refresh(): Promise<void> {
    const login = await workbench.token()
    const account = await readAccount(workbench)
    if (account === undefined) return
    const uid = account && account.uid
    if (uid !== signedInUid(state)) {
      const fresh = { account, profiles: [], selectedProfileId: null, connected: true }
      await parts.changeAccount(fresh)
    }
    const profiles = uid === null ? null : await read('profiles')
    if (uid === null || !profiles) {
      state.metadata = { account: null, profiles: [], selectedProfileId: null, connected: true }
    } else if (!profiles.unauthenticated) {
      const list = readList(DesktopAccount.shape.profiles.element, profiles.result) ?? []
      const selectedProfileId = parts.selections.resolve(uid, list)?.id ?? null
      state.metadata = { account, profiles: list, selectedProfileId, connected: true }
    }
    knownLogin = login
    if (uid !== null && login !== null) rememberLogin({ uid, mark: fnv1a(login) })
  }

  function rememberLogin(login: NonNullable<typeof preferences.lastLogin>): void {
    const { uid, mark } = preferences.lastLogin ?? {}
    if (uid === login.uid && mark === login.mark) return
    preferences.lastLogin = login
    try {
      parts.savePreferences()
    } catch {
      // The next change of a setting takes it along.
    }
  }

  /** A client that starts without the server goes on for whom the login was last. */
  async function recallAccount(): Promise<void> {
    const { lastLogin } = preferences
    const login = await workbench.token()
    if (!lastLogin || login === null || fnv1a(login) !== lastLogin.mark) return
    const account = { uid: lastLogin.uid }
    const nothingRead = { profiles: [], selectedProfileId: null, connected: false }
    await parts.changeAccount({ account, ...nothingRead })
    knownLogin = login
  }

  /** Callers that come while one refresh runs get its outcome. */
  function refreshAccount(): Promise<void> {
    return refreshes('account', () => publishChange(refresh))
  }

  let followed: { login: string | null; at: number } | undefined

  /** To be called every few seconds: while the login stays, the account is read only now and then. */
  async function followAccount(): Promise<void> {
    const login = await workbench.token()
    const isKnown = login === followed?.login && state.metadata?.connected
    if (isKnown && Date.now() - (followed?.at ?? 0) < READ_AGAIN_MS) return
    const ended = login ?? followed?.login
    followed = { login, at: Date.now() }
    await refreshAccount()
    if (ended && signedInUid(state) === null) await parts.onLoginEnded(ended)
  }

  /** The account seldom changes; what did not change is not published. */
  async function publishChange(run: () => Promise<void>): Promise<void> {
    const before = JSON.stringify(state.metadata)
    try {
      await run()
      isOffline = false
    } catch {
      isOffline = true
      if (state.metadata) state.metadata = { ...state.metadata, connected: false }
      else await recallAccount()
    }
    if (JSON.stringify(state.metadata) !== before) parts.publish()
  }

  /** The signed-in account; a workbench on the web may do without one. */
  async function requireAccount(): Promise<number | null> {
    if (!settings.isShared) return signedInUid(state)
    await refreshAccount()
    const uid = signedInUid(state)
    if (isOffline) throw new Error(OFFLINE)
    if (uid === null) throw new Error(SIGNED_OUT)
    return uid
  }

  /** The same for what needs no server: while its login stays, the account is known. */
  async function requireOwner(): Promise<number | null> {
    const uid = signedInUid(state)
    const isKnown = uid !== null && (await workbench.token()) === knownLogin
    return isKnown ? uid : requireAccount()
  }

  function selectedProfileSummary(): ProfileSummary {
    const { profiles = [], selectedProfileId } = state.metadata ?? {}
    const chosen = profiles.find(({ id }) => id === selectedProfileId)
    return { id: chosen?.id ?? null, name: chosen?.name ?? null, ownerUid: signedInUid(state) }
  }

  /** With an account named, nothing is written for another one. */
  async function workspaceWrite(request: ServerRequest, expectedUid?: number | null) {
    const uid = await requireAccount()
    if (expectedUid !== undefined && uid !== expectedUid) {
      throw new Error('登录账户已经变化，未写入岗位')
    }
    if (!mayWrite(request.method, request.route)) throw new Error('不支持的业务写入')
    return workbench.write(request)
  }

  const account = {
    refreshAccount,
    followAccount,
    requireAccount,
    requireOwner,
    selectedProfileSummary,
    workspaceRead: read,
    workspaceWrite,
  }
  return { ...account, ...createProfileChoice({ ...parts, account }) }
}
export type Account = ReturnType<typeof createAccount>
