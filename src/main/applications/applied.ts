import type { Account, ServerCopies } from '@/src/main/account'
import type { DesktopTask } from '@/src/main/tasks'
import { callRequest } from '@/web/model/calls/call-path'
import { positionCalls } from '@/web/model/calls/positions'
import { readPositions } from './tracked-positions'

export interface AppliedParts {
  account: Pick<Account, 'workspaceRead' | 'workspaceWrite'>
  copies: Pick<ServerCopies, 'reportSuccess'>
}

/** Brings the news of a sent application to the user's progress board. */
export function createRecordSucceeded({ account, copies }: AppliedParts) {
  async function markPositionApplied({ positionId, legacyMigrated, ownerUid }: DesktopTask) {
    if (positionId === null || legacyMigrated) return
    const positions = await readPositions(account)
    const position = positions?.find(({ id }) => id === positionId)
    if (!position) throw new Error('线上岗位记录不可用，请重新登录后核对')
    // One that has got further keeps its stage.
    if (position.status !== 'SCREENED') return
    const body = { status: 'APPLIED', subStatus: 'APPLIED' } as const
    const move = callRequest(positionCalls.move, { id: positionId, body })
    await account.workspaceWrite(move, ownerUid)
  }

  return async function recordSucceeded(
    task: DesktopTask,
    submittedUrl: string,
    note: string,
  ): Promise<void> {
    if (task.serverTask) await copies.reportSuccess(task, submittedUrl, note)
    else await markPositionApplied(task)
  }
}
