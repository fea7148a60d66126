import { randomUUID } from 'node:crypto'
import { siteOf } from '@/platform/agent-pages'
import { type Account, askServer, type Server, type ServerCopies } from '@/src/main/account'
import type { RunWitnesses } from '@/src/main/runs'
import { addNotice, type DesktopTask, leaveSubmission, ownWordsOf } from '@/src/main/tasks'
import { type AgentCommand, TaskHook } from '@/web/model/agents/agent-commands'
import { elsewhereText } from '@/web/model/agents/message-texts'
import { askAboutPlace } from '@/web/model/applications/application-places'
import { todoActions } from '@/web/model/applications/attention'
import type { AttentionTodo } from '@/web/model/applications/attention'
import { PendingSubmission } from '@/web/model/applications/task'
import { callRequest } from '@/web/model/calls/call-path'
import { desktopApplicationCalls } from '@/web/model/calls/desktop-applications'
import { positionCalls } from '@/web/model/calls/positions'

const ADDRESS_LENGTH = 2000
const PROFILE_LENGTH = 300_000
const TITLE_LENGTH = 80
const INSTRUCTIONS_LENGTH = 500
const BETWEEN = ' · '
const NOT_APPROVED = '用户还没有确认这份申请：先用 request_submission_confirmation 请用户核对'
const NOTHING_SENT = '用户还没有在网页上提交过，网页上的文字不能证明投递成功'

export interface TaskHookParts {
  server: Pick<Server, 'request'>
  copies: Pick<ServerCopies, 'report'>
  account: Pick<Account, 'workspaceWrite'>
  witnesses: RunWitnesses
  publish: () => void
}

type Hook<Name extends TaskHook['hook']> = Extract<TaskHook, { hook: Name }>
type Details = Hook<'task_details'>['details']

/** The title is the company and the job; what the agent does not name stays. */
export function renamed(title: string, { company, jobPosition }: Details): string {
  const [known = '', ...job] = title.split(BETWEEN)
  return [company || known, jobPosition || job.join(BETWEEN)]
    .filter(Boolean)
    .join(BETWEEN)
    .slice(0, TITLE_LENGTH)
}

function manualTodo({ kind }: PendingSubmission): AttentionTodo {
  const isCaptcha = kind === 'captcha'
  return {
    id: randomUUID(),
    createdAt: new Date().toISOString(),
    kind: isCaptcha ? 'verification' : 'action',
    action: isCaptcha ? '完成网站验证' : todoActions.send,
  }
}

/** Records what an application's agent says of its task: on the server first, then here. */
export function createTaskHook({ server, copies, account, witnesses, publish }: TaskHookParts) {
  async function handOver(task: DesktopTask, { value }: Hook<'manual_submission'>) {
    const instructions = value.instructions.trim().slice(0, INSTRUCTIONS_LENGTH)
    const known = PendingSubmission.safeParse({ ...value, instructions })
    if (!known.success) throw new Error('最终投递待办无效')
    const pendingSubmission = known.data
    const { status, operation = 'submit' } = task.submissionConfirmation ?? {}
    const isApproved = (status === 'approved' && operation === 'submit') || task.pendingSubmission
    if (pendingSubmission.kind === 'manual_submit' && !isApproved) throw new Error(NOT_APPROVED)
    const attention = manualTodo(pendingSubmission)
    const settled = task.submissionConfirmation && { submissionConfirmation: null }
    await copies.report(task, { pendingSubmission, attention, ...settled })
    leaveSubmission(task, pendingSubmission, attention)
    return attention
  }

  async function rename(task: DesktopTask, { details }: Hook<'task_details'>): Promise<void> {
    const { company, jobPosition } = details
    await copies.report(task, { ...(company && { company }), ...(jobPosition && { jobPosition }) })
    task.title = renamed(task.title, details)
    const { positionId, legacyMigrated, ownerUid } = task
    if (positionId === null || legacyMigrated) return
    const body = {
      ...(company && { companyName: company }),
      ...(jobPosition && { title: jobPosition }),
    }
    const edit = callRequest(positionCalls.edit, { id: positionId, body })
    await account.workspaceWrite(edit, ownerUid)
  }

  function takeProfile(task: DesktopTask, { profile: text }: Hook<'profile'>): void {
    if (typeof text !== 'string' || text.length > PROFILE_LENGTH) return
    if (task.runProfile) task.runProfile = { ...task.runProfile, text }
    task.profile = text
  }

  async function keep(
    task: DesktopTask,
    hook: Exclude<TaskHook, Hook<'form_place'>>,
  ): Promise<AttentionTodo | null> {
    switch (hook.hook) {
      case 'attention': {
        const attention = hook.value ?? null
        // A form that asks for more is no longer the one that was to be approved.
        const isAsked = attention && task.submissionConfirmation?.status === 'pending'
        const withdrawn = isAsked && { submissionConfirmation: null }
        // Where nobody gets any further, there is nothing left to press either.
        const settled = attention?.asks === 'blocked' && { pendingSubmission: null }
        const rest = { ...withdrawn, ...settled }
        await copies.report(task, { attention, ...rest })
        Object.assign(task, { todo: attention, ...rest } satisfies Partial<DesktopTask>)
        break
      }
      case 'confirmation': {
        const { value: submissionConfirmation = null, attention = null } = hook
        // Who is asked once more whether to send it has nothing left to press meanwhile.
        const settled = submissionConfirmation && { pendingSubmission: null }
        await copies.report(task, { submissionConfirmation, attention, ...settled })
        Object.assign(task, {
          submissionConfirmation,
          todo: attention,
          ...settled,
        } satisfies Partial<DesktopTask>)
        break
      }
      case 'manual_submission':
        return handOver(task, hook)
      case 'task_details':
        await rename(task, hook)
        break
      case 'form':
        task.form = hook.form
        break
      case 'submission': {
        const url = hook.url.slice(0, ADDRESS_LENGTH)
        await askServer(server, desktopApplicationCalls.noteSubmission, {
          id: task.id,
          body: { url },
        })
        task.submittedUrl = url
        break
      }
      case 'sent':
        if (!task.hasUserSent) throw new Error(NOTHING_SENT)
        break
      case 'profile':
        takeProfile(task, hook)
        break
      case 'replay_action':
        witnesses.recorder?.mark(task, hook.marker)
    }
    return null
  }

  function askOfPlace(task: DesktopTask, { url, isPaper, pressed }: Hook<'form_place'>) {
    const known = [task.applicationUrl ?? '', task.initialUrl, ...pressed]
    const asked = askAboutPlace({ url, isPaper, known, siteOf, words: ownWordsOf(task) })
    if (asked) addNotice(task, elsewhereText(url))
    return asked ?? {}
  }

  return async function taskHook(task: DesktopTask, command: AgentCommand) {
    if (task.kind !== 'application') throw new Error('仅投递任务可登记待办')
    const hook = TaskHook.safeParse(command)
    if (!hook.success) {
      const isSubmission = command.hook === 'manual_submission'
      throw new Error(isSubmission ? '最终投递待办无效' : '不支持的任务状态')
    }
    if (hook.data.hook === 'form_place') return askOfPlace(task, hook.data)
    const todo = await keep(task, hook.data)
    // A mark comes with every step of the agent and changes nothing that is shown.
    if (hook.data.hook !== 'replay_action') publish()
    return todo ?? { ok: true }
  }
}
