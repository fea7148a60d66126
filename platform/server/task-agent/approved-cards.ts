import type { ServerParts } from '@/platform/server/parts'
import type { StoredTask, TurnInput } from '@/platform/server/tasks/kinds'
import { mayHaveSentByHand, withLostForm } from '@/platform/server/tasks/lost-form'
import type { createApprovals } from './approvals'

type Card = StoredTask['submissionConfirmation']

/** The cards on which users approve what is sent, as a turn finds and leaves them. */
export function createApprovedCards(
  parts: Pick<ServerParts, 'store'>,
  approvals: ReturnType<typeof createApprovals>,
) {
  return {
    /** The card as its user has left it. */
    take(task: StoredTask, { approved }: TurnInput): Card {
      const { submissionConfirmation: card } = task
      if (approved && !mayHaveSentByHand(task)) approvals.approve(task.id, approved)
      const isApproved = card && card.id === approvals.standing(task.id)?.id
      return isApproved ? { ...card, status: 'approved' } : null
    },
    /** What the user has approved, and nobody has done, they may approve again. */
    giveBack(task: StoredTask): Card {
      const approval = approvals.askAgain(task.id)
      if (!approval) return null
      const { id, summary, operation } = approval
      const pending = { id, summary, operation, status: 'pending' } as const
      const card = { ...task.submissionConfirmation, ...pending }
      return task.viewUrl ? card : withLostForm(parts, task, card)
    },
  }
}
