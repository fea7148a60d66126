import { pathToFileURL } from 'node:url'

declare global {
  /** What the client's own tests drive; no page ever sees it. */
  var __vanduDesktopTest: object | undefined
}

/** Lets a test program work with the running client, and ends the client with its outcome. */
export async function runAutomation(
  client: object,
  runner: string | undefined,
  quit: (status: number) => void,
): Promise<void> {
  globalThis.__vanduDesktopTest = client
  if (!runner) return
  try {
    const program = (await import(/* @vite-ignore */ pathToFileURL(runner).href)) as {
      default: (client: object) => unknown
    }
    await program.default(client)
    console.log('DESKTOP_SMOKE_OK')
    quit(0)
  } catch (error) {
    console.error('DESKTOP_SMOKE_FAILED', error instanceof Error ? error.stack : error)
    quit(1)
  }
}
