import type { Ref } from 'vue'
import { failureText, showFailure } from '@/web/core/failure'
import type { StillCurrent } from '@/web/core/fence'
import { knownApplicationText } from '@/web/model/applications/same-job'
import type { ApplicationTask } from '@/web/model/applications/task'
import type { BatchCreateTasksResult } from '@/web/model/applications/task-requests'
import { serverErrorCodes } from '@/web/model/error-codes'
import { toast } from '@/web/ui/toast'
import {
  askForOthers,
  isAlreadyApplying,
  isSettledSo,
  refusedAsElsewhere,
  wouldRepeat,
} from './apply-again'
import { isDesktopExecutionMode, startDesktopApplication } from './desktop-browser'
import { createLauncher, type LauncherParts } from './start-application'
import { createApplyTaskBatch, getApplyTask } from './task-api'
import { announceQueuedTasks } from './task-status'

/** A task from the click that starts it until the server has it. */
export interface TaskPlaceholder {
  id: string
  url: string
  profileId: number
  status: 'CREATING'
  createdAt: Date
  updatedAt: Date
}

interface StarterParts extends LauncherParts {
  /** A batch is under way. */
  creatingTask: Ref<boolean>
  showPlaceholder: (placeholder: TaskPlaceholder) => void
  dropPlaceholder: (id: string) => void
}

type BatchOutcome = Pick<BatchCreateTasksResult, 'tasks' | 'rejected' | 'blocked'>
type Rejected = NonNullable<BatchOutcome['rejected']>[number]

const LOGIN_CHANGED = '登录账户已变化，请重新提交'

const placeholderFor = (url: string, profileId: number): TaskPlaceholder => {
  const now = new Date()
  const id = `pending-${crypto.randomUUID()}`
  return { id, url, profileId, status: 'CREATING', createdAt: now, updatedAt: now }
}

/** Starts tasks: in the desktop client's own browser where it is set so, else in the cloud. */
export function createTaskStarter(parts: StarterParts) {
  const { creatingTask, enterSession, takeTask } = parts
  const launcher = createLauncher(parts)

  /** Null: the user has applied to this job before, and wants no second application. */
  async function createTask(url: string, positionId?: number, profileId = parts.profileId()) {
    if (!profileId) {
      toast.error('请先选择求职档案')
      return undefined
    }
    const current = enterSession()
    let placeholder: TaskPlaceholder | null = null
    try {
      // The desktop client shows by itself what it starts.
      if (!(await isDesktopExecutionMode()) && current()) {
        placeholder = placeholderFor(url, profileId)
        parts.showPlaceholder(placeholder)
      }
      const request = { url, positionId, profileId, background: true }
      const { id } = await launcher.launchApplicationTask(request)
      if (!current()) return undefined
      const task = parts.findTask((one) => one.id === id) ?? (await getApplyTask(id))
      return current() ? takeStarted(task) : undefined
    } catch (error) {
      if (!current()) return undefined
      if (isSettledSo(error)) return null
      showFailure(error, placeholder ? '创建失败，请重试' : '内置浏览器启动失败')
      return undefined
    } finally {
      if (placeholder) parts.dropPlaceholder(placeholder.id)
    }
  }

  function takeStarted(task: ApplicationTask) {
    takeTask(task)
    if (task.status === 'QUEUED' && task.browserProvider !== 'desktop') announceQueuedTasks([task])
    else toast.success('任务已启动')
    return task
  }

  async function batchCreateTasks(urls: string[], profileId = parts.profileId()) {
    if (!profileId) {
      toast.error('请先选择求职档案')
      return undefined
    }
    const current = enterSession()
    creatingTask.value = true
    try {
      const isHere = await isDesktopExecutionMode()
      const create = isHere ? startOneByOne : createBatchInCloud
      const outcome = await createAll(urls, (links, again) =>
        create(links, { profileId, again, current }),
      )
      if (!current()) return undefined
      if (isHere) tellStarted(outcome)
      else tellOutcome(outcome, parts.findTask)
      return outcome
    } finally {
      if (current()) creatingTask.value = false
    }
  }

  async function startOneByOne(urls: string[], { profileId, again, current }: BatchStart) {
    const outcome = { tasks: [] as ApplicationTask[], rejected: [] as Rejected[], blocked: [] }
    for (const url of urls) {
      const code = serverErrorCodes.ALREADY_APPLYING
      const known = !again && parts.findTask(wouldRepeat({ url }))
      if (known) {
        outcome.rejected.push({ url, reason: knownApplicationText(known), code })
        continue
      }
      try {
        outcome.tasks.push(await startHere({ url, profileId, again }, current))
      } catch (error) {
        const elsewhere = refusedAsElsewhere(error, parts.findTask)
        outcome.rejected.push(
          elsewhere
            ? { url, reason: elsewhere, code }
            : { url, reason: failureText(error, '创建失败，请重试') },
        )
      }
    }
    return outcome
  }

  async function startHere(
    start: { url: string; profileId: number; again: boolean },
    current: StillCurrent,
  ) {
    const check = () => {
      if (!current()) throw new Error(LOGIN_CHANGED)
    }
    check()
    const taskId = await startDesktopApplication({ ...start, background: true })
    if (!taskId) throw new Error('本机执行方式已变化，请重试')
    const task = await getApplyTask(taskId)
    check()
    takeTask(task)
    return task
  }

  async function createBatchInCloud(urls: string[], { profileId, again, current }: BatchStart) {
    const result = await createApplyTaskBatch({
      tasks: urls.map((url) => ({ url, profileId, ...(again && { again }) })),
      browserProvider: parts.provider(),
    })
    if (current()) result.tasks.forEach(takeTask)
    return result
  }

  return { ...launcher, createTask, batchCreateTasks }
}

interface BatchStart {
  profileId: number
  /** The user knows that these have been applied to. */
  again: boolean
  current: StillCurrent
}

/** Starts all of them, and those that would be a second application only if the user says so. */
async function createAll(
  urls: string[],
  create: (urls: string[], again: boolean) => Promise<BatchOutcome>,
): Promise<BatchOutcome> {
  const { tasks, rejected = [], blocked } = await create(urls, false)
  const known = rejected.filter(isAlreadyApplying)
  const wantsOthers = known.length > 0 ? await askForOthers(known) : null
  if (wantsOthers === null) return { tasks, rejected, blocked }
  const others = rejected.filter((one) => !known.includes(one))
  // Who wants no second one is done with these links, too.
  if (!wantsOthers) return { tasks, rejected: others, blocked }
  const fail = (error: unknown) => ({
    tasks: [],
    rejected: known.map((one) => ({ ...one, reason: failureText(error, '创建失败，请重试') })),
    blocked: [],
  })
  const links = known.flatMap(({ url }) => url ?? [])
  const more = await create(links, true).catch(fail)
  return {
    tasks: [...tasks, ...more.tasks],
    rejected: [...others, ...(more.rejected ?? [])],
    blocked: [...blocked, ...more.blocked],
  }
}

/** They have just said that they want none of it. */
const isNothing = ({ tasks, rejected = [], blocked }: BatchOutcome) =>
  tasks.length + rejected.length + blocked.length === 0

/** The first ones leave the queue while its user reads: the message goes along. */
function tellOutcome(outcome: BatchOutcome, findTask: LauncherParts['findTask']): void {
  if (isNothing(outcome)) return
  announceQueuedTasks(outcome.tasks)
  const asItIs = (task: ApplicationTask) => findTask((one) => one.id === task.id) ?? task
  const summary = () => batchSummary({ ...outcome, tasks: outcome.tasks.map(asItIs) })
  toast[summary().kind](() => summary().text)
}

function tellStarted(outcome: BatchOutcome): void {
  const { tasks, rejected = [] } = outcome
  if (isNothing(outcome)) return
  const started = `已启动 ${tasks.length} 个`
  if (rejected.length > 0) toast.warning(`${started}，${rejected.length} 个未启动，链接已保留`)
  else toast.success(started)
}

/** What to tell of a batch that the server has taken. */
export function batchSummary({ tasks, rejected = [], blocked }: BatchOutcome): {
  kind: 'success' | 'warning' | 'error'
  text: string
} {
  const queued = tasks.filter(({ status }) => status === 'QUEUED').length
  const summary = `已启动 ${tasks.length - queued} 个，已排队 ${queued} 个`
  const unsupported = blocked.length > 0 ? `，${blocked.length} 个网站不支持` : ''
  if (rejected.length > 0) {
    const reasons = [...new Set(rejected.map(({ reason }) => reason))].join('；')
    const text = `${summary}，${rejected.length} 个未启动${unsupported}：${reasons}`
    return { kind: 'warning', text }
  }
  if (!unsupported) return { kind: 'success', text: summary }
  if (tasks.length > 0) return { kind: 'warning', text: summary + unsupported }
  const sites = blocked.map(({ url, reason }) => `${url}: ${reason}`)
  return { kind: 'error', text: ['所有网站均不支持自动网申：', ...sites].join('\n') }
}
