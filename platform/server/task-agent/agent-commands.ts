import { siteOf } from '@/platform/agent-pages'
import { askServer } from '@/platform/server/http/own-calls'
import type { ServerParts } from '@/platform/server/parts'
import { firstPage } from '@/platform/server/task-browsers/first-page'
import type { StoredTask, TurnInput } from '@/platform/server/tasks/kinds'
import { nameTask } from '@/platform/server/tasks/task-position'
import {
  type AgentCommand,
  type ConfirmationAnswer,
  TaskHook,
  type WorkbenchReply,
} from '@/web/model/agents/agent-commands'
import { agentRequest } from '@/web/model/agents/agent-requests'
import { CloudCommand } from '@/web/model/agents/cloud-commands'
import { elsewhereText } from '@/web/model/agents/message-texts'
import { ownWordsIn } from '@/web/model/agents/own-words'
import { askAboutPlace } from '@/web/model/applications/application-places'
import { todoActions } from '@/web/model/applications/attention'
import type { AttentionTodo } from '@/web/model/applications/attention'
import { differencesText } from '@/web/model/applications/form-changes'
import type { SubmissionConfirmation } from '@/web/model/applications/task'
import type { Approvals, ShownForm } from './approvals'
import { findPuzzle } from './find-puzzle'
import type { FormAlbum } from './form-album'
import { jobOn } from './form-job'
import { askIfReceived } from './received-card'
import { createSending, UNCLEAR } from './sending'
import type { SiteCodes } from './site-codes'
import { noticeOf, type TaskPages } from './task-pages'

const NOT_FILLED = '申请表还没有重新填好，请先按确认卡片填写'
const NOTHING_SENT = '这个任务还没有发出过申请，网页上的文字不能证明投递成功'

/** Another page tells little of what stood beside the form. */
const MOSTLY_SAME = 0.7
/** Whether a page tells something new beside a form that stands there still. */
function hasOnlyAdded(before: readonly string[], now: readonly string[]): boolean {
  const kept = before.filter((text) => now.includes(text))
  return now.some((text) => !before.includes(text)) && kept.length > before.length * MOSTLY_SAME
}

/** One turn of a task's agent. */
export interface Turn {
  taskId: string
  epoch: string
  input: TurnInput
  /** Its site has not yet let the user in. */
  waitsForLogin: boolean
  /** Its site has kept the form open that was to be sent, and said something about it. */
  isRefused?: boolean
  /** Its login for the model and the server. */
  token: string
}

interface Parts extends Pick<ServerParts, 'store' | 'clock' | 'tasks' | 'address'> {
  pages: TaskPages
  album: FormAlbum
  approvals: Approvals
  codes: SiteCodes
  /** The sample recruiting site. */
  site: string | undefined
  /** A code that nobody gives in time is sent anew. */
  onCodeAsked: (task: StoredTask) => void
  onLetIn: (task: StoredTask) => void
  /** A form of its site stands open. */
  onInside: (task: StoredTask) => void
}

/** Carries out what the agent of a cloud task wants done outside its own process. */
export function createAgentCommands(parts: Parts) {
  const { store, clock, tasks, address, pages, album, approvals, codes } = parts

  const taskOf = ({ taskId }: Turn): StoredTask => {
    const task = store.tasks.find(taskId)
    if (!task) throw new Error('任务不存在')
    return task
  }

  async function callServer(turn: Turn, command: AgentCommand): Promise<WorkbenchReply> {
    const { action: _, op, ...args } = command
    const task = taskOf(turn)
    // The conversation is kept as it comes.
    if (op === 'messages.save') return { result: null }
    if (op === 'service.completed') {
      const serviceCompletionNote = typeof args.note === 'string' ? args.note : ''
      tasks.update(task, { serviceCompletedAt: new Date(clock.now()), serviceCompletionNote })
      return { result: null }
    }
    const asking = {
      id: task.id,
      kind: 'application',
      serverTask: false,
      profileId: task.profileId ?? null,
      said: ownWordsIn(store.taskMessages.under(task.id)),
    } as const
    const request = agentRequest(String(op), asking, args)
    const { status, message, result } = await askServer(address(), turn.token, request)
    return status < 400 ? { result } : { rejected: message }
  }

  async function noteTodo(task: StoredTask, todo: AttentionTodo | null): Promise<void> {
    const puzzle =
      todo?.kind === 'verification' &&
      (await findPuzzle(pages.browserOf(task.id)).catch(() => null))
    const visualCaptcha = puzzle && { arm: 'dialog' as const, ...puzzle }
    tasks.update(task, { attention: todo && { ...todo, ...(visualCaptcha && { visualCaptcha }) } })
  }

  function noteLetIn(turn: Turn): void {
    if (turn.waitsForLogin) parts.onLetIn(taskOf(turn))
    turn.waitsForLogin = false
  }

  function formOf({ id, jobPosition }: StoredTask): ShownForm {
    const browser = pages.browserOf(id)
    const { url } = browser.front
    const { pages: form, texts, unseen } = album.formIn(id, browser)
    return { site: new URL(url).origin, job: jobOn(url, texts, jobPosition ?? ''), form, unseen }
  }

  const submit = createSending({ store, pages, approvals, formOf })

  /** What has been sent, and stands there as if nothing had happened, its site may have all the same. */
  function isUnclear(turn: Turn): boolean {
    const task = taskOf(turn)
    const isSilent = task.sending === 'sent' && !turn.isRefused
    if (isSilent && approvals.isStillOpen(task.id, formOf(task)))
      store.tasks.change(task, { sending: 'unclear' })
    return taskOf(turn).sending === 'unclear'
  }

  /** What its user has approved before, word for word, they needn't approve again. */
  function askApproval(turn: Turn, card: SubmissionConfirmation): ConfirmationAnswer {
    if (isUnclear(turn)) throw new Error(UNCLEAR)
    const task = taskOf(turn)
    const now = formOf(task)
    const known = approvals.standing(task.id)
    if (known && known.form.length > 0 && now.form.length === 0) throw new Error(NOT_FILLED)
    const answer = approvals.ask(task, card, now)
    const { isApproved, changes } = answer
    if (isApproved) return answer
    const consequences = [card.consequences, changes.length > 0 && differencesText(changes)]
      .filter(Boolean)
      .join('\n\n')
    tasks.update(task, {
      submissionConfirmation: { ...card, ...(consequences && { consequences }) },
      attention: null,
      sending: null,
      hasUserSent: false,
    })
    return answer
  }

  async function noteOnTask(turn: Turn, command: AgentCommand): Promise<unknown> {
    const task = taskOf(turn)
    const hook = TaskHook.parse(command)
    switch (hook.hook) {
      case 'attention':
        await noteTodo(task, hook.value ?? null)
        if (!hook.value) noteLetIn(turn)
        break
      case 'confirmation':
        if (hook.value) return askApproval(turn, hook.value)
        break
      case 'manual_submission': {
        const kind = hook.value.kind === 'captcha' ? 'captcha' : 'manual_submit'
        const { instructions } = hook.value
        const attention: AttentionTodo = {
          id: crypto.randomUUID(),
          createdAt: new Date(clock.now()).toISOString(),
          kind: 'action',
          action: todoActions.send,
        }
        if (isUnclear(turn)) {
          const card = askIfReceived(instructions)
          tasks.update(task, { submissionConfirmation: card, attention: null })
          return attention
        }
        // Two that send would send twice.
        approvals.end(task.id)
        const pendingSubmission = { kind, instructions } as const
        tasks.update(task, { pendingSubmission, attention, submissionConfirmation: null })
        return attention
      }
      case 'form_place': {
        const { url, isPaper, pressed } = hook
        const words = ownWordsIn(store.taskMessages.under(task.id))
        const known = [firstPage(task.url, parts.site), ...pressed]
        const asked = askAboutPlace({ url, isPaper, known, siteOf, words })
        if (asked) tasks.keep(task, noticeOf(task.id, elsewhereText(url), clock.now(), 'RUNNING'))
        return asked ?? {}
      }
      case 'task_details':
        nameTask(parts, task, hook.details)
        break
      case 'replay_action':
        pages.browserOf(task.id).note(hook.marker)
        break
      // In the cloud these are steps of its own.
      case 'form':
      case 'submission':
      case 'sent':
      case 'profile':
    }
    return { ok: true }
  }

  async function doInCloud(turn: Turn, command: AgentCommand): Promise<unknown> {
    const task = taskOf(turn)
    const asked = CloudCommand.parse(command)
    switch (asked.step) {
      case 'form': {
        const browser = pages.browserOf(task.id)
        const known = album.formIn(task.id, browser).texts
        await album.note(task.id, browser, asked)
        turn.isRefused =
          task.sending === 'sent' &&
          (turn.isRefused === true || hasOnlyAdded(known, asked.texts)) &&
          approvals.isStillOpen(task.id, formOf(task))
        // Whoever fills in a form has got in.
        codes.forget(task.id)
        parts.onInside(task)
        noteLetIn(turn)
        break
      }
      case 'submit': {
        const result = await submit(turn, asked)
        turn.isRefused ||= result.notice !== ''
        return result
      }
      case 'code': {
        const { front } = pages.browserOf(task.id)
        // Whoever has yet to prove where they can be reached hasn't applied: the press was for their code.
        if (task.sending === 'sent' && approvals.isStillOpen(task.id, formOf(task))) {
          store.together(() => {
            approvals.giveBackLast(task.id)
            store.tasks.change(task, { sending: null })
          })
        }
        const { attention, notice } = await codes.ask(task.id, front, asked)
        parts.onCodeAsked(tasks.update(task, { attention }))
        return { notice }
      }
      case 'sent':
        if (!task.sending && !task.hasUserSent) throw new Error(NOTHING_SENT)
    }
    return null
  }

  return {
    async carryOut(turn: Turn, command: AgentCommand): Promise<unknown> {
      const { taskId, epoch } = turn
      switch (command.action) {
        case 'cdp_connect':
          return { endpoint: await pages.connect(taskOf(turn), epoch) }
        case 'tabs':
          return pages.manageTabs(taskId, command)
        case 'screenshot':
          return pages.screenshot(taskId)
        case 'agent_api':
          return callServer(turn, command)
        case 'task_hook':
          return noteOnTask(turn, command)
        case 'cloud':
          return doInCloud(turn, command)
        default:
          throw new Error('不支持的浏览器操作')
      }
    },
  }
}
