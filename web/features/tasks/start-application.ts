import { ApiError, isUnreadable } from '@/web/core/api/api-error'
import { tellInPlace } from '@/web/core/failure'
import type { StillCurrent } from '@/web/core/fence'
import { knownApplicationText } from '@/web/model/applications/same-job'
import type { ApplicationTask, CloudBrowserProvider } from '@/web/model/applications/task'
import type { CreateTaskRequest } from '@/web/model/applications/task-requests'
import type { RecommendationAttribution } from '@/web/model/jobs/recommendation'
import {
  askForAnother,
  declined,
  isAlreadyApplying,
  refusedAsElsewhere,
  wouldRepeat,
} from './apply-again'
import { isDesktopExecutionMode, startDesktopApplication } from './desktop-browser'
import { type LaunchResult, readExecutionPreference } from './execution-mode'
import { mayHaveStarted, UnknownOutcome } from './start-outcome'
import { createApplyTask } from './task-api'
import { announceQueuedTasks, isTerminalTaskStatus } from './task-status'

export interface LaunchRequest {
  url: string
  positionId?: number
  /** The current one when it is left out; null: none. */
  profileId?: number | null
  /** The user stays where they are. */
  background?: boolean
  /** Only of a job that a recommendation led to. */
  recommendation?: RecommendationAttribution
}

type CloudRequest = LaunchRequest & {
  /** What was done before the task moved to the cloud. */
  handoffNote?: string
}

export interface LauncherParts {
  /** The answer holds until somebody else signs in. */
  enterSession: () => StillCurrent
  profileId: () => number | null
  provider: () => CloudBrowserProvider | undefined
  takeTask: (task: ApplicationTask) => unknown
  findTask: (isMeant: (task: ApplicationTask) => boolean) => ApplicationTask | undefined
  loadTasks: () => Promise<void>
}

/** Why the user's own browser is out of reach. */
const NOT_REACHED = '当前部署尚未接入本机通道'

/** A second application to the same job starts only if the user says so. */
async function createOnce(body: CreateTaskRequest): Promise<ApplicationTask> {
  try {
    return await createApplyTask(body)
  } catch (error) {
    if (!(error instanceof ApiError && isAlreadyApplying(error))) throw error
    const wanted = await askForAnother(error.message)
    if (wanted) return createApplyTask({ ...body, again: true })
    throw declined(error.message, wanted === false)
  }
}

/** The one road on which every single application starts. */
export function createLauncher({ enterSession, provider, takeTask, ...parts }: LauncherParts) {
  const chosenProfile = (id: number | null | undefined) =>
    id === undefined ? parts.profileId() : id

  /** Only the answer may have been lost. */
  async function lookForTask(url: string): Promise<ApplicationTask | undefined> {
    await parts.loadTasks()
    return parts.findTask((task) => task.url === url && !isTerminalTaskStatus(task.status))
  }

  async function createCloudApplicationTask(request: CloudRequest): Promise<string> {
    const { background, profileId, ...asked } = request
    const current = enterSession()
    const body = {
      ...asked,
      profileId: chosenProfile(profileId) ?? undefined,
      browserProvider: provider(),
    }
    const task = await createOnce(body).catch(async (cause: unknown) => {
      const isUnread = isUnreadable(cause)
      const started = (isUnread || mayHaveStarted(cause)) && (await lookForTask(asked.url))
      if (started) return tellInPlace(cause, started)
      if (!isUnread) throw cause
      throw new UnknownOutcome('云端创建结果未知，请检查AI自动网申，不要重复点击', { cause })
    })
    if (current()) {
      takeTask(task)
      if (!background) announceQueuedTasks([task])
    }
    return task.id
  }

  /** The client knows its own applications only. */
  async function startInClient(start: LaunchRequest): Promise<string | null> {
    const known = (await isDesktopExecutionMode()) && parts.findTask(wouldRepeat(start))
    let title = known && knownApplicationText(known)
    try {
      if (!title) return await startDesktopApplication(start)
    } catch (error) {
      title = refusedAsElsewhere(error, parts.findTask) ?? ''
      if (!title) throw error
    }
    const wanted = await askForAnother(title)
    if (wanted) return startDesktopApplication({ ...start, again: true })
    throw declined(title, wanted === false)
  }

  async function launchApplicationTask(request: LaunchRequest): Promise<LaunchResult> {
    const profileId = chosenProfile(request.profileId)
    const start = { ...request, profileId }
    const id = await startInClient(start)
    if (id) return { id, mode: 'desktop' }

    const preference = readExecutionPreference()
    if (preference === 'local') throw new Error(NOT_REACHED)
    const launched = { id: await createCloudApplicationTask(start), mode: 'cloud' } as const
    return preference === 'auto' ? { ...launched, reason: NOT_REACHED } : launched
  }

  return { createCloudApplicationTask, launchApplicationTask }
}
