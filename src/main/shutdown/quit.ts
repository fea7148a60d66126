import type { AppWindow, Page, Question, Shell } from '@/platform/shell'
import type { ClientState } from '@/src/main/tasks'
import { showWindow } from '@/src/main/views'
import { hasUnsavedText, unsavedTextQuestion } from './unsaved-text'

export interface QuitParts {
  shell: Pick<Shell, 'app' | 'dialogs'>
  state: Pick<ClientState, 'closing'>
  window: () => AppWindow | null
  /** The client's own pages, in which its user writes. */
  pages: () => Page[]
}

/** Quits on the user's word, but asks first when typed text would be lost. */
export type Quit = (
  /** What is asked otherwise; its first button quits. */
  question?: Question,
) => Promise<void>

export function createQuit({ shell: { app, dialogs }, state, window, pages }: QuitParts): Quit {
  let isAsking = false

  async function isMeant(question: Question | undefined): Promise<boolean> {
    const asked = (await hasUnsavedText(pages())) ? unsavedTextQuestion('退出') : question
    const owner = window()
    if (!asked || !owner || owner.destroyed) return true
    // It may be hidden, or have been closed from the task bar.
    showWindow(owner)
    return (await dialogs.ask(owner, asked)) === 0
  }

  return async (question) => {
    if (isAsking) {
      showWindow(window())
      return
    }
    isAsking = true
    // A client that can't ask any more must still be able to end.
    const mayQuit = await isMeant(question).catch(() => true)
    isAsking = false
    // A second request would cut off what the first one still saves.
    if (mayQuit && !state.closing) app.quit()
  }
}
