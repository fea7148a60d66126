import { DesktopPreferences } from '@/web/model/client/desktop-preferences'
import { type ClientState, createClientState } from './client-state'

/** A client with nothing in it yet; for tests of every room. */
export function emptyState(uid: number | null = null): ClientState {
  const state = createClientState({
    workbenchOrigin: 'vandu://workbench',
    preferences: DesktopPreferences.parse({}),
  })
  signIn(state, uid)
  return state
}

export function signIn(state: ClientState, uid: number | null): void {
  const account = uid === null ? null : { uid }
  state.metadata = { account, profiles: [], selectedProfileId: null, connected: true }
}
