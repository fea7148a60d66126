import type { ServerParts } from '@/platform/server/parts'
import { SENDS_NOTHING } from '@/web/model/applications/form-changes'
import type { SubmissionConfirmation } from '@/web/model/applications/task'
import type { StoredTask } from './kinds'

const CLOSED = '官网页面已经关闭'
const ASKED_AGAIN = `${CLOSED}，填好的内容没有保留。${SENDS_NOTHING}：助手先重新填写，再请你核对。`
const holdsFor = (step: string) =>
  `${CLOSED}。点确认后，助手会重新填写：和这里一致就直接${step}，有不同再请你核对。`

/** The user has been at work in the page since the agent asked, and it has sent something. */
export const mayHaveSentByHand = ({ viewUrl, hasUserSent, userActedAfter, turn }: StoredTask) =>
  !viewUrl && hasUserSent && userActedAfter === turn

/** What was typed into a page ends with its browser: a card that asks for approval has to say so. */
export function withLostForm(
  { store }: Pick<ServerParts, 'store'>,
  task: StoredTask,
  card: SubmissionConfirmation,
): SubmissionConfirmation {
  if (card.operation === 'received' || card.consequences?.includes(CLOSED)) return card
  const { operation = 'irreversible' } = store.approvals.find(card.id) ?? {}
  const isAskedAgain = operation === 'irreversible' || mayHaveSentByHand({ ...task, viewUrl: null })
  const lost = isAskedAgain ? ASKED_AGAIN : holdsFor(operation === 'save' ? '暂存' : '投递')
  // Nothing is sent with this press: what sending means is told when it is asked for again.
  const told = isAskedAgain ? [lost] : [card.consequences, lost]
  return { ...card, consequences: told.filter(Boolean).join('\n') }
}

export function cardOfLostForm(parts: Pick<ServerParts, 'store'>, task: StoredTask) {
  const { status, submissionConfirmation: card } = task
  return status === 'IDLE' && card?.status === 'pending'
    ? { submissionConfirmation: withLostForm(parts, task, card) }
    : {}
}
