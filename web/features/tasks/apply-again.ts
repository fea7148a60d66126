import { ApiError } from '@/web/core/api/api-error'
import { openConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { isSameJob, knownApplicationText } from '@/web/model/applications/same-job'
import type { ApplicationTask } from '@/web/model/applications/task'
import type { BatchCreateTasksResult } from '@/web/model/applications/task-requests'
import { serverErrorCodes } from '@/web/model/error-codes'
import { isDesktopTask } from './desktop-tasks'
import { isTerminalTaskStatus } from './task-status'

export const isAlreadyApplying = ({ code }: { code?: unknown }): boolean =>
  code === serverErrorCodes.ALREADY_APPLYING

/** A second application to the same job starts only if the user says so; null: they haven't said. */
export const askForAnother = (title: string, description?: string): Promise<boolean | null> =>
  openConfirmDialog('再投一次会另开一个任务，企业可能收到两份申请。', {
    title,
    ...(description && { description }),
    confirmText: '仍要再投一次',
    cancelText: '不投了',
  })

/** Whoever asked knows already: nobody is told of it. `isSettled`: they have said that they want none. */
export const declined = (title: string, isSettled: boolean): ApiError =>
  new ApiError(title, {
    kind: 'cancelled',
    ...(isSettled && { code: serverErrorCodes.ALREADY_APPLYING }),
  })
export const isSettledSo = (error: unknown): boolean =>
  error instanceof ApiError && error.kind === 'cancelled' && isAlreadyApplying(error)

type Rejected = NonNullable<BatchCreateTasksResult['rejected']>[number]

/**
 * What another computer's client has under way, this one can't go on with: the server refuses it by name.
 * Nothing where a start has failed for any other reason.
 */
export function refusedAsElsewhere(
  error: unknown,
  findTask: (isMeant: (task: ApplicationTask) => boolean) => ApplicationTask | undefined,
): string | undefined {
  const { message = '' } = error instanceof Error ? error : {}
  const known = findTask((task) => message.includes(knownApplicationText(task)))
  return known && `${knownApplicationText(known)}，在另一台电脑的岚舟 App 里`
}

/** One question for all of a batch. */
export function askForOthers(rejected: readonly Rejected[]): Promise<boolean | null> {
  const [first] = rejected
  if (first && rejected.length === 1) return askForAnother(first.reason)
  const title = `${rejected.length} 个岗位已经投递过，或正在投递`
  return askForAnother(title, rejected.map(({ reason }) => reason).join('\n'))
}

interface AskedJob {
  url: string
  positionId?: number | undefined
}

/** Those under way in this client it goes on with by itself. */
export const wouldRepeat = (asked: AskedJob) => (task: ApplicationTask) => {
  if (task.status === 'CLOSED') return false
  if (isDesktopTask(task) && !isTerminalTaskStatus(task.status)) return false
  const { positionId } = task
  return asked.positionId && positionId ? positionId === asked.positionId : isSameJob(task, asked)
}
