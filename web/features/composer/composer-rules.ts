interface ComposerState {
  /** Absent when the host offers no stopping. */
  canStop: boolean | undefined
  stopping: boolean
  running: boolean
  hasContent: boolean
}

/** One button does both: while the agent works it stops it, until there is something to send. */
export function composerButtonMode(state: ComposerState): 'send' | 'stop' {
  if (state.canStop === undefined) return 'send'
  return state.stopping || (state.running && !state.hasContent) ? 'stop' : 'send'
}

type EnterKey = Pick<
  KeyboardEvent,
  'key' | 'keyCode' | 'isComposing' | 'shiftKey' | 'altKey' | 'ctrlKey' | 'metaKey'
>

/** `touch`: on a touch screen Enter makes a new line, as its keyboard has no Shift+Enter. */
export function isSubmitKey(event: EnterKey, composing: boolean, touch: boolean): boolean {
  // 229 is what some browsers report for the Enter that takes an input method's suggestion.
  if (composing || event.isComposing || event.keyCode === 229) return false
  if (event.key !== 'Enter' || event.shiftKey || event.altKey) return false
  return !touch || event.ctrlKey || event.metaKey
}

/**
 * A table program adds a picture to the text that was copied: the text is meant. A file manager adds
 * the names of the files.
 */
export function pastedFiles(clipboard: Pick<DataTransfer, 'files' | 'getData'>): File[] {
  const files = [...clipboard.files]
  const lines = clipboard
    .getData('text/plain')
    .split('\n')
    .filter((line) => line.trim())
  const isOfFile = (line: string) =>
    line.startsWith('file:') || files.some(({ name }) => line.trim().endsWith(name))
  return lines.every(isOfFile) ? files : []
}

/** The text with a line of its own at its end: what stands there is its writer's. */
export const withLine = (text: string, line: string): string => (text ? `${text}\n${line}` : line)

/** What was typed after the sent text, while it was on its way: the next message. */
export const textAfter = (sent: string, text: string): string =>
  text.startsWith(sent) ? text.slice(sent.length).trimStart() : text
