import type { SubmissionConfirmation } from '@/web/model/applications/task'

type Operation = SubmissionConfirmation['operation']

const submitTexts = {
  label: '确认投递',
  title: '申请已填好，是否投递？',
  confirm: '确认投递',
  cancel: '需要修改',
  look: '看申请表',
  approved: '已确认，正在投递',
  hint: '核对后点击「确认投递」，助手才会提交申请。',
  done: '已确认，助手正在投递',
  declined: '已暂缓，可继续修改申请内容',
}
export type ConfirmationTexts = typeof submitTexts

/** In the desktop client nobody but the user sends a form. */
const handOverTexts: ConfirmationTexts = {
  ...submitTexts,
  approved: '已确认，正在交给你提交',
  hint: '核对后点击「确认投递」，最后由你在网页上点击提交。',
}

const saveTexts: ConfirmationTexts = {
  label: '确认暂存',
  title: '是否暂存这次填写的内容？',
  confirm: '确认暂存',
  cancel: '暂不保存',
  approved: '已确认，正在保存',
  hint: '本次仅确认暂存，后续投递仍需单独确认。',
  done: '已确认暂存，助手继续处理',
  look: submitTexts.look,
  declined: submitTexts.declined,
}

const irreversibleTexts: ConfirmationTexts = {
  label: '确认操作',
  title: '这一步执行后可能无法修改',
  confirm: '确认执行',
  cancel: '暂不操作',
  approved: '已确认，正在执行',
  hint: '请核对即将写入的内容和后果，本次仅确认这一事项。',
  done: '已确认，助手继续执行',
  look: submitTexts.look,
  declined: submitTexts.declined,
}

const receivedTexts: ConfirmationTexts = {
  label: '核对是否已收到',
  title: '官网是否已经收到这次申请？',
  confirm: '已经收到',
  cancel: '没有收到，重新投递',
  look: '看官网',
  approved: '已记录',
  hint: '没有收到的话，助手会重新填写并投递。',
  done: '已记录为投递成功',
  declined: '助手会重新填写并投递',
}

const FILLED_AGAIN = '没有收到的话，助手会重新填写，再请你核对和提交。'

export function confirmationTexts(
  operation?: Operation | null,
  isSentByUser = false,
): ConfirmationTexts {
  if (operation === 'save') return saveTexts
  if (operation === 'irreversible') return irreversibleTexts
  if (operation === 'received') {
    return isSentByUser ? { ...receivedTexts, hint: FILLED_AGAIN } : receivedTexts
  }
  return isSentByUser ? handOverTexts : submitTexts
}

/** Who declines wants something changed first; an application that has not arrived is sent once more. */
export const wantsChange = (operation: Operation | null | undefined, approved?: boolean): boolean =>
  approved === false && operation !== 'received'

/** Where neither answer is, no button stands out: who has just approved others must not go on by habit. */
export const hasExpectedAnswer = (operation?: Operation | null): boolean => operation !== 'received'
