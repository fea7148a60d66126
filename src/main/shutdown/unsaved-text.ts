import { setTimeout as sleep } from 'node:timers/promises'
import type { Page, Question } from '@/platform/shell'

/** The client's pages know what leaving them would lose, and say so as they do in any browser. */
const ASK_PAGE = `!dispatchEvent(new Event('beforeunload', { cancelable: true }))`
/** A page that hangs has nothing to save any more. */
const ANSWER_MS = 2000

const losesText = (page: Page): Promise<unknown> =>
  Promise.race([page.run(ASK_PAGE).catch(() => false), sleep(ANSWER_MS, false, { ref: false })])

export async function hasUnsavedText(pages: readonly Page[]): Promise<boolean> {
  return (await Promise.all(pages.map(losesText))).includes(true)
}

/** Its first button goes on with what was pressed. */
export const unsavedTextQuestion = (pressed: '重启' | '退出'): Question => ({
  isWarning: true,
  message: '还有内容没保存',
  detail: `${pressed}后，刚才填写的内容会丢失。`,
  buttons: [`仍然${pressed}`, '继续填写'],
  defaultButton: 1,
  cancelButton: 1,
})
