import type { ServerParts } from '@/platform/server/parts'
import { historyOf } from '@/platform/server/task-agent/turn-message'
import type { RunMessage } from '@/web/model/agents/agent-messages'
import type { StoredCoachSession } from './kinds'

interface Turn {
  session: StoredCoachSession
  epoch: string
  text: string
  token: string
}

/** What the assistant is told of its turn. */
export function turnMessage(
  { store, realModel, address }: Pick<ServerParts, 'store' | 'realModel' | 'address'>,
  { session: { id, uid, title }, epoch, text, token }: Turn,
): RunMessage {
  const profile = store.profiles.of(uid).find(({ isDefault }) => isDefault)
  return {
    type: 'run',
    kind: 'conversation',
    inCloud: true,
    taskId: id,
    epoch,
    ownerUid: uid,
    text,
    title,
    url: '',
    profile: JSON.stringify(profile?.record ?? {}, null, 2),
    profileId: profile?.id ?? null,
    attachments: [],
    history: historyOf(store.coachMessages.under(id), text),
    brief: false,
    userMessage: true,
    confirmation: null,
    newAttachments: [],
    attention: null,
    confirmationState: null,
    serviceCompleted: false,
    viewport: null,
    model: {
      provider: realModel ? 'own' : 'local',
      model: realModel?.name ?? 'scripted',
      baseURL: `${address()}/api/desktop-agent/assistant/llm`,
      token,
    },
  }
}
