import type { ServerParts } from '@/platform/server/parts'
import type { SubmissionConfirmation } from '@/web/model/task'
import type { StoredTask } from './kinds'

const LOST = '官网页面已经关闭，填好的内容没有保留。点确认后，助手会重新填写'
const HOLDS = `${LOST}：和这里一致就直接继续，有不同再请你核对。`
const ASKED_AGAIN = `${LOST}，再请你核对一次。`

/** The user has been at work in the page since the agent asked, and it has sent something. */
export const mayHaveSentByHand = ({ viewUrl, hasUserSent, userActedAfter, turn }: StoredTask) =>
  !viewUrl && hasUserSent && userActedAfter === turn

/** What was typed into a page ends with its browser: a card that asks for approval has to say so. */
export function withLostForm(
  { store }: Pick<ServerParts, 'store'>,
  task: StoredTask,
  card: SubmissionConfirmation,
): SubmissionConfirmation {
  if (card.consequences?.includes(LOST)) return card
  const { operation = 'irreversible' } = store.approvals.find(card.id) ?? {}
  const holds = operation !== 'irreversible' && !mayHaveSentByHand({ ...task, viewUrl: null })
  const told = [card.consequences, holds ? HOLDS : ASKED_AGAIN]
  return { ...card, consequences: told.filter(Boolean).join('\n\n') }
}

export function cardOfLostForm(parts: Pick<ServerParts, 'store'>, task: StoredTask) {
  const { status, submissionConfirmation: card } = task
  return status === 'IDLE' && card?.status === 'pending'
    ? { submissionConfirmation: withLostForm(parts, task, card) }
    : {}
}
