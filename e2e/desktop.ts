import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { fileURLToPath } from 'node:url'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const program = (name: string) => at(`../dist/programs/desktop/${name}.js`)

interface Page {
  url: string
  run(script: string): Promise<unknown>
}

/** As much of the running client as journeys look at. */
export interface Client {
  opened: {
    window: {
      visible: boolean
      hide(): void
      /** The client's own frame. */
      page: Page
      /** The page that holds all views. */
      opened: Promise<{ session: { send(method: string, params: object): Promise<unknown> } }>
    }
    workbench: { page: Page }
    chat: { page: Page; visible: boolean }
  }
  state: {
    tasks: Map<
      string,
      {
        id: string
        kind: string
        status: string
        attention: string | null
        initialUrl: string
        browserMode: string
        stopping: boolean
        title: string
      }
    >
    tabs: Map<string, { taskId: string; view: { page: Page; bounds: { x: number; y: number } } }>
    metadata: { account: { uid: number } | null } | null
  }
  tabs: { createTab(url: string): Promise<unknown> }
  control: { newConversation(): { id: string } }
  account: { refreshAccount(): Promise<void> }
}

type Reply = { ready?: true; ask?: number; value?: unknown; error?: string }

const running = new Set<ChildProcess>()

/** For clients that a failed journey left behind. */
export function killClients(): void {
  for (const client of running) client.kill('SIGKILL')
}

export function spawnClient(env: Record<string, string>): ChildProcess {
  const client = spawn(process.execPath, [program('run'), program('launcher')], {
    env: {
      ...process.env,
      VANDU_CHROMIUM: process.env.CHROMIUM ?? '/usr/bin/chromium',
      VANDU_SHELL_HEADLESS: '1',
      VANDU_DESKTOP_TEST: '1',
      VANDU_DESKTOP_TEST_RUNNER: at('./desktop-driver.mjs'),
      ...env,
    },
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  })
  running.add(client)
  client.on('exit', () => running.delete(client))
  return client
}

/** Starts the real client and answers once its window shows the workbench. */
export async function openClient(env: Record<string, string>) {
  const child = spawnClient(env)
  const waiting = new Map<number, (reply: Reply) => void>()
  const ended = once(child, 'exit').then(([status]) => status as number | null)
  await new Promise<void>((resolve, reject) => {
    child.on('message', (reply: Reply) => {
      if (reply.ready) resolve()
      else waiting.get(reply.ask!)?.(reply)
    })
    void ended.then((status) => reject(new Error(`The client ended with ${status}`)))
  })
  let last = 0
  return {
    /** Runs a function in the client's process; it sees only its two arguments. */
    async ask<T, Given = undefined>(
      run: (client: Client, given: Given) => T,
      given?: Given,
    ): Promise<Awaited<T>> {
      const ask = ++last
      const reply = await new Promise<Reply>((resolve) => {
        waiting.set(ask, resolve)
        child.send({ ask, script: String(run), given })
      })
      if (reply.error !== undefined) throw new Error(reply.error)
      return reply.value as Awaited<T>
    },
    /** The way a system ends its programs. */
    async quit(): Promise<number | null> {
      child.kill('SIGTERM')
      return ended
    },
  }
}
