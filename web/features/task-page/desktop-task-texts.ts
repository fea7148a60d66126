import { bridgeErrorMessage } from '@/web/features/tasks'

const desktopTaskOtherClientNotice =
  '这个投递是在另一台电脑或另一份岚舟 App 里发起的，这里没有它的浏览器。请回到发起投递的那台电脑上的 App 继续；结束后这里可以回看录屏。'

export const desktopReadonlyReason = '这个投递在岚舟桌面 App 中进行，请在 App 里继续'

/** Why the desktop client could not show one of its tasks. */
export function desktopOpenErrorText(error: unknown): string {
  const reason = bridgeErrorMessage(error)
  return reason === '投递任务不存在' ? desktopTaskOtherClientNotice : `在 App 中打开失败：${reason}`
}
