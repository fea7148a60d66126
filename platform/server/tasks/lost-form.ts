import type { StoredTask } from './kinds'

const LOST = '官网页面关闭过，填好的内容没有保留。点确认后，助手会重新填写，再请你核对一次。'

/** What was typed into a page ends with its browser: a card that asks for approval has to say so. */
export function cardOfLostForm({ status, submissionConfirmation: card }: StoredTask) {
  return status === 'IDLE' && card?.status === 'pending'
    ? { submissionConfirmation: { ...card, consequences: LOST } }
    : {}
}
