import type { AppWindow, Question, Shell } from '@/platform/shell'

/** Answers with the index of the chosen button. */
export type UpdatePrompt = (question: Question) => Promise<number>

export interface UpdatePromptParts {
  dialogs: Pick<Shell['dialogs'], 'ask'>
  window: () => AppWindow | null
  /** The client is quitting. */
  isClosing: () => boolean
}

/** Shows the dialogs of all updaters, one after the other. */
export function createUpdatePrompt({
  dialogs,
  window,
  isClosing,
}: UpdatePromptParts): UpdatePrompt {
  let last: Promise<unknown> = Promise.resolve()
  const show = async (question: Question) => {
    const owner = window()
    const dismissed = question.cancelButton ?? 0
    // The shell draws its questions into a window, and the client quits with its last one.
    if (isClosing() || !owner || owner.destroyed) return dismissed
    try {
      return await dialogs.ask(owner, question)
    } catch (error) {
      // A question ends with the client, too.
      if (isClosing()) return dismissed
      throw error
    }
  }
  return (question) => {
    const answer = last.then(() => show(question))
    last = answer.catch(() => {})
    return answer
  }
}
