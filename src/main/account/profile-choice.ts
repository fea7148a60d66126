import { type ClientState, signedInUid } from '@/src/main/tasks'
import type { ServerRequest } from '@/web/model/agents/agent-requests'
import type { ProfileSummary } from '@/web/model/client/desktop-bridges'
import { JsonObject } from '@/web/model/field-types'
import type { ProfileSelections } from './profile-selections'
import type { WorkspaceAnswer } from './workbench-page'

const PROFILE_LENGTH = 100_000

interface ProfileChoiceParts {
  state: ClientState
  account: {
    requireAccount(): Promise<number | null>
    selectedProfileSummary(): ProfileSummary
    workspaceRead(action: 'profile', args: { id: number }): Promise<WorkspaceAnswer>
    workspaceWrite(request: ServerRequest): Promise<unknown>
  }
  selections: ProfileSelections
  tellWorkbench: (chosen: ProfileSummary) => void
  publish: () => void
}

/** The text of a profile as agents read it. */
export const profileText = (form: unknown) => JSON.stringify(form, null, 2)

/** The profile that new work uses. */
export function createProfileChoice(parts: ProfileChoiceParts) {
  const { state, account } = parts

  async function selectProfile(id: number, saveDefault: boolean): Promise<void> {
    const uid = await account.requireAccount()
    if (!state.metadata?.profiles.some((profile) => profile.id === id)) {
      throw new Error('档案不存在，请刷新后重试')
    }
    if (saveDefault && id !== state.metadata.selectedProfileId) {
      await account.workspaceWrite({ method: 'POST', route: `/profiles/${id}/default`, body: {} })
    }
    if (uid === null || uid !== signedInUid(state)) throw new Error('登录账户已经变化')
    parts.selections.remember(uid, id)
    state.metadata = { ...state.metadata, selectedProfileId: id }
    parts.tellWorkbench(account.selectedProfileSummary())
    parts.publish()
  }

  async function selectedProfileData(): Promise<{ id: number | null; text: string }> {
    const uid = await account.requireAccount()
    const id = state.metadata?.selectedProfileId ?? null
    if (id === null) return { id, text: '' }
    const answer = await account.workspaceRead('profile', { id })
    if (uid !== signedInUid(state) || answer.unauthenticated) {
      throw new Error('请重新登录后读取档案')
    }
    // Nothing has been entered yet: whoever asks for help with that is helped, too.
    if (answer.result === null) return { id, text: '' }
    const form = JsonObject.safeParse(answer.result)
    if (!form.success) throw new Error('所选档案暂时无法读取，请重试')
    const text = profileText(form.data)
    if (text.length > PROFILE_LENGTH) throw new Error('档案资料过长，请在本任务中补充需要的部分')
    return { id, text }
  }

  return { selectProfile, selectedProfileData }
}
