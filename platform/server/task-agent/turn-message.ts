import type { ServerParts } from '@/platform/server/parts'
import type { StoredTask, TurnInput } from '@/platform/server/tasks/kinds'
import type { RunMessage } from '@/web/model/agent-messages'
import type { AttentionTodo } from '@/web/model/attention'
import type { TaskMessage } from '@/web/model/task-message'
import type { Approval } from './kinds'
import type { TaskFiles } from './task-files'

const REMEMBERED_MESSAGES = 16
const REMEMBERED_LENGTH = 2000
const UNCLEAR =
  '（点击过提交，结果不明：先看网页是否明确显示投递成功；没有就用 hand_over_submission 请用户核对，不能再次提交。）'

/** What was said before this turn's own input. */
export function historyOf(messages: readonly TaskMessage[], text: string) {
  const said = messages.flatMap(({ role, content }) => {
    if (content.type !== 'text' || !content.text.trim()) return []
    if (role !== 'user' && role !== 'assistant') return []
    return [{ role, text: content.text.slice(0, REMEMBERED_LENGTH) }]
  })
  const isPast = (one: (typeof said)[number]) => one.role !== 'user' || !text.includes(one.text)
  return said.slice(0, said.findLastIndex(isPast) + 1).slice(-REMEMBERED_MESSAGES)
}

interface Turn {
  task: StoredTask
  epoch: string
  input: TurnInput
  /** What the task waited for before. */
  attention: AttentionTodo | null
  token: string
  /** What the user has approved, and nobody has done yet. */
  approval: Approval | undefined
  /** The form as far as it is known in this browser. */
  form: { id: string; pages: readonly unknown[] }
}

function confirmedIn({ approval, form }: Turn) {
  if (!approval) return { confirmation: null, confirmationState: null }
  const { id, summary, operation } = approval
  const isFormLost = approval.form.length > 0 && form.pages.length === 0
  return {
    confirmation: { id, approved: true, isFormLost },
    confirmationState: { id, summary, operation, status: 'approved' as const },
  }
}

/** What the agent is told of its turn. */
export function turnMessage(
  parts: Pick<ServerParts, 'store' | 'realModel' | 'address'>,
  files: TaskFiles,
  turn: Turn,
): RunMessage {
  const { task, epoch, input, attention, token, form } = turn
  const { store, realModel, address } = parts
  const profile = store.profiles.find(task.profileId ?? 0)
  const attachments = files.listFor(task)
  return {
    type: 'run',
    kind: 'application',
    inCloud: true,
    taskId: task.id,
    epoch,
    ownerUid: task.uid,
    text: [input.text, task.sending === 'unclear' && UNCLEAR].filter(Boolean).join('\n\n'),
    title: [task.company, task.jobPosition].filter(Boolean).join(' · '),
    url: task.url ?? '',
    profile: JSON.stringify(profile?.record ?? {}, null, 2),
    profileId: profile?.id ?? null,
    attachments,
    history: historyOf(store.taskMessages.under(task.id), input.text),
    brief: false,
    userMessage: input.isUsers,
    ...confirmedIn(turn),
    formId: form.id,
    newAttachments: attachments.filter(({ id }) => input.newFiles.includes(Number(id))),
    attention,
    serviceCompleted: task.serviceCompletedAt != null,
    viewport: null,
    model: {
      provider: realModel ? 'own' : 'local',
      model: realModel?.name ?? 'scripted',
      baseURL: `${address()}/api/desktop-agent/applications/${task.id}/llm`,
      token,
    },
  }
}
