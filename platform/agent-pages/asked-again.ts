const SENDING = '(提交|递交|投递|报名|报考|申请|应聘|寄出|送出|发出|submit|send|apply)'
const ASKS = new RegExp(
  `(确认|确定|是否|sure).{0,30}${SENDING}|${SENDING}.{0,30}(吗|[？?]|不可|不能|不得|无法)`,
  'is',
)
const IS_DONE = /成功|已经?(提交|投递|报名|报考|应聘|申请|登记|收到)|感谢|success|thank|received/i

/** It takes none: 无法继续投递. */
const IS_REFUSED = new RegExp(`失败|(无法|不能|不得|不可)[^，。；]{0,6}${SENDING}`, 'i')

/** Whether a site says that it has an application. */
export const isDone = (text: string): boolean => IS_DONE.test(text)

/** Another application, which nobody has approved. */
const IS_MORE = /其[他它]|另外?一|同时|更多|一并|\b(other|another|also|more)\b/i

/** Whether a site's window wants to know once more if it is to send a form, and so has only had it checked. */
export const asksAgain = (text: string): boolean =>
  ASKS.test(text) && !isDone(text) && !IS_REFUSED.test(text) && !IS_MORE.test(text)
