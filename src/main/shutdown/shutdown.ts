import type { Page, Partition, Preventable, Shell } from '@/platform/shell'
import type { ClientState } from '@/src/main/tasks'

/** A browser that no longer answers must not keep the client from ending. */
const COOKIES_MS = 5000

export interface ShutdownParts {
  shell: Pick<Shell, 'app' | 'dialogs' | 'shortcuts'>
  state: ClientState
  /** Writes the tasks at once; what fails here keeps the client open. */
  saveTasks: () => void
  partitions: () => Partition[]
  pages: () => Page[]
  /** Ends timers, runs and servers, and answers when the agent has ended. */
  stopWork: () => Promise<void>
  exitStatus: () => number
  /** Everything is saved and closed, in order. */
  onEnd: () => void
}

/** The first request to quit saves and closes everything; the second one, made here, ends the client. */
export function createShutdown(parts: ShutdownParts): (request: Preventable) => void {
  const { shell, state } = parts
  return (request) => {
    if (state.closing) return
    request.prevent()
    try {
      parts.saveTasks()
    } catch (error) {
      const telling = shell.dialogs.errorBox('岚舟求职无法退出', messageOf(error))
      // Where nobody can be told, nobody can make room and try again either.
      telling.catch(() => shell.app.exit(1))
      return
    }
    state.closing = true
    const stopped = parts.stopWork()
    shell.shortcuts.unregisterAll()
    void close(parts, stopped)
  }
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

async function close(
  { shell, partitions, pages, exitStatus, onEnd }: ShutdownParts,
  stopped: Promise<void>,
): Promise<void> {
  // Cookies are written through the pages of their partition, so these close afterwards.
  const written = Promise.allSettled(partitions().map(({ cookies }) => cookies.flush()))
  let timer: NodeJS.Timeout | undefined
  const late = new Promise((resolve) => (timer = setTimeout(resolve, COOKIES_MS)))
  await Promise.race([written, late])
  clearTimeout(timer)
  for (const page of pages()) if (!page.destroyed) page.close()
  await stopped
  if (exitStatus() !== 0) {
    shell.app.exit(exitStatus())
    return
  }
  onEnd()
  shell.app.quit()
}
