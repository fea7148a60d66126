import type { ServerParts } from '@/platform/server/parts'
import { answersIn, HELPED } from '@/platform/server/task-reviews/questions'
import type { StoredTask, TurnInput } from '@/platform/server/tasks/kinds'
import type { RunMessage } from '@/web/model/agents/agent-messages'
import { rememberedOf, saidWithFiles } from '@/web/model/agents/said-before'
import type { AttentionTodo } from '@/web/model/applications/attention'
import type { TaskMessage } from '@/web/model/applications/task-message'
import type { Approval } from './kinds'
import type { TaskFiles } from './task-files'

/** What was said before this turn's own input; `helped` is what others have added, and when. */
export function historyOf(
  messages: readonly TaskMessage[],
  text: string,
  helped: readonly { at: number; text: string }[] = [],
) {
  const said = messages.flatMap(({ role, content, createdAt }) => {
    if (content.type !== 'text' || !content.text.trim()) return []
    if (role !== 'user' && role !== 'assistant') return []
    const files = content.attachments ?? []
    return [{ at: createdAt.getTime(), role, text: content.text, files }]
  })
  const all = [
    ...said,
    ...helped.map((one) => ({ ...one, role: 'user' as const, files: [] })),
  ].toSorted((a, b) => a.at - b.at)
  const isPast = (one: (typeof all)[number]) => one.role !== 'user' || !text.includes(one.text)
  const past = all.slice(0, all.findLastIndex(isPast) + 1)
  return rememberedOf(
    past.map((one) => ({ role: one.role, text: saidWithFiles(one.text, one.files) })),
  )
}

/** What holders of the task's link have submitted belongs to its form, however often that is filled in. */
const helpedWith = ({ reviews }: ServerParts['store'], { id }: StoredTask) =>
  (reviews.find(id)?.rounds ?? []).flatMap((round) => {
    const answers = answersIn(round)
    return round.submittedAt && answers
      ? [{ at: Date.parse(round.submittedAt), text: `${HELPED}\n${answers}` }]
      : []
  })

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
  form: { id: string; pages: readonly unknown[]; kept: unknown }
  missed: RunMessage['missed']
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
  const { task, epoch, input, attention, token, form, missed } = turn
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
    text: input.text,
    isUnclear: task.sending === 'unclear',
    missed,
    title: [task.company, task.jobPosition].filter(Boolean).join(' · '),
    url: task.url ?? '',
    profile: JSON.stringify(profile?.record ?? {}, null, 2),
    profileId: profile?.id ?? null,
    attachments,
    history: historyOf(store.taskMessages.under(task.id), input.text, helpedWith(store, task)),
    brief: false,
    userMessage: input.isUsers,
    ...confirmedIn(turn),
    formId: form.id,
    form: form.kept,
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
