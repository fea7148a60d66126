import { type ClientState, type DesktopTask, ownsTask } from '@/src/main/tasks'
import type { ServerRequest } from '@/web/model/agents/agent-requests'
import { createTurns } from '@/web/model/in-turn'
import { createFlights } from '@/web/model/single-flight'
import { mayPass, type Server, ServerError } from './server'

export interface OutboxParts {
  state: ClientState
  server: Pick<Server, 'request'>
  /** Saves, too. */
  publish: () => void
}

/**
 * What the server is told of an application, in order: late news would undo what came after it. News
 * that it can't be told now is kept with the task, and goes before all others.
 */
export function createOutbox({ state, server, publish }: OutboxParts) {
  const inTurn = createTurns()
  const rounds = createFlights()

  async function ask(task: DesktopTask, { route, ...options }: ServerRequest): Promise<unknown> {
    // The server would refuse it to whoever is signed in now, and that counts.
    if (!ownsTask(state, task)) throw new ServerError('登录账户已经变化', 401)
    return server.request(route, options)
  }

  async function catchUp(task: DesktopTask): Promise<void> {
    for (let [first] = task.untold; first; [first] = task.untold) {
      // What is refused would hold up the rest for ever.
      await ask(task, first).catch((error: unknown) => {
        if (mayPass(error)) throw error
      })
      task.untold = task.untold.slice(1)
      publish()
    }
  }

  async function send(task: DesktopTask, news: ServerRequest): Promise<unknown> {
    await catchUp(task)
    return ask(task, news)
  }

  async function sendOrKeep(task: DesktopTask, news: ServerRequest): Promise<void> {
    try {
      await send(task, news)
    } catch (error) {
      if (!mayPass(error)) throw error
      task.untold = [...task.untold, news]
      publish()
    }
  }

  async function tellAll(): Promise<void> {
    for (const task of state.tasks.values()) {
      if (task.untold.length > 0 && ownsTask(state, task)) {
        await inTurn(task.id, () => catchUp(task))
      }
    }
  }

  return {
    /** Fails with the request: its caller waits for what comes of it. */
    send: (task: DesktopTask, news: ServerRequest) => inTurn(task.id, () => send(task, news)),
    /** For what has happened, whether the server hears of it now or later. */
    tell: (task: DesktopTask, news: ServerRequest) => inTurn(task.id, () => sendOrKeep(task, news)),
    /** To be called every few seconds. */
    tellAgain: () => rounds('all', tellAll).catch(() => {}),
  }
}
