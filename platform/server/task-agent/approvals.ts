import type { ServerParts } from '@/platform/server/parts'
import type { FilledIn, FormPage } from '@/web/model/agents/cloud-commands'
import { changesIn, untoldIn, untoldText } from '@/web/model/applications/form-changes'
import type { SubmissionConfirmation } from '@/web/model/applications/task'
import { type FormJob, jobChanges } from './form-job'
import type { Approval } from './kinds'

/** A form as it stands in its page now. */
export interface ShownForm {
  site: string
  job: FormJob
  form: FormPage[]
  /** What its agent has filled in besides, and nobody has seen there. */
  unseen: FilledIn[]
}

/** In words for the user. */
function changesSince(approval: Approval, { site, job, form, unseen }: ShownForm): string[] {
  const isElsewhere = approval.site !== site
  return [
    ...(isElsewhere ? [`网站：${approval.site} → ${site}`] : jobChanges(approval.job, job)),
    ...changesIn(approval.form, form),
    ...untoldIn(approval.form, unseen).map(untoldText),
  ]
}

/**
 * What the users have agreed to. It holds for what a card has said, whatever becomes of the page, until it
 * is done once; the newest card of a task alone counts.
 */
export function createApprovals({ store }: Pick<ServerParts, 'store'>) {
  const { approvals } = store

  /** What the agent may do now. */
  function standing(taskId: string): Approval | undefined {
    const newest = approvals.under(taskId).at(-1)
    return newest?.state === 'approved' ? newest : undefined
  }
  const settle = (approval: Approval | undefined, state: Approval['state']) =>
    approval && approvals.change(approval, { state })

  return {
    standing,
    /**
     * An agent asks for a step. Answers whether its user has agreed to just that before, and what is
     * otherwise than on the card that they have approved.
     */
    ask(
      { uid, id: taskId }: { uid: number; id: string },
      { id, summary, operation = 'submit' }: SubmissionConfirmation,
      now: ShownForm,
    ): { isApproved: boolean; changes: string[] } {
      const known = standing(taskId)
      const isAgain = known?.operation === operation
      const changes = isAgain ? changesSince(known, now) : []
      // What can't be taken back is told in words only.
      if (isAgain && operation !== 'irreversible' && changes.length === 0) {
        if (operation === 'save') settle(known, 'used')
        return { isApproved: true, changes }
      }
      settle(known, 'over')
      approvals.put({ id, uid, taskId, summary, operation, ...now })
      return { isApproved: false, changes }
    },
    /** The user has pressed the card's button. */
    approve(taskId: string, cardId: string): void {
      const newest = approvals.under(taskId).at(-1)
      if (newest?.id === cardId && newest.state === 'asked') settle(newest, 'approved')
    },
    /** In what a form differs from the one that may be sent; null when none may. */
    changesSinceApproved(taskId: string, now: ShownForm): string[] | null {
      const known = standing(taskId)
      return known?.operation === 'submit' ? changesSince(known, now) : null
    },
    /** Whether the form that was sent last still stands there as it was. */
    isStillOpen(taskId: string, now: ShownForm): boolean {
      const newest = approvals.under(taskId).at(-1)
      return newest?.state === 'used' && changesSince(newest, now).length === 0
    },
    use: (taskId: string) => settle(standing(taskId), 'used'),
    /** Nothing came of it: it may be done still. */
    giveBack: (approval: Approval) => settle(approval, 'approved'),
    /** Nothing came of the last one, for its server has stopped before. */
    giveBackLast(taskId: string): void {
      const newest = approvals.under(taskId).at(-1)
      if (newest?.state === 'used') settle(newest, 'approved')
    },
    /** The step has been done otherwise, or isn't wanted any more. */
    end: (taskId: string) => settle(standing(taskId), 'over'),
    /** A turn is over. All but the press that sends was to be done in it. */
    endTurn(taskId: string): void {
      const known = standing(taskId)
      if (known?.operation !== 'submit') settle(known, 'used')
    },
    /** The user is to press once more. */
    askAgain: (taskId: string) => settle(standing(taskId), 'asked'),
  }
}
export type Approvals = ReturnType<typeof createApprovals>
