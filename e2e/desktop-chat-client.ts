import type { Page } from '@playwright/test'

/** Part of a chat state; the rest is an assistant at rest in a fresh conversation. */
export interface GivenState {
  ready?: boolean
  ownerUid?: number
  task?: object | null
}

export const conversation = (fields: object = {}) => ({
  id: 'task-1',
  kind: 'conversation',
  applicationTasks: [],
  status: 'idle',
  inFlight: false,
  stopping: false,
  attention: null,
  todo: null,
  submissionConfirmation: null,
  pendingSubmission: null,
  messages: [],
  streaming: null,
  ...fields,
})

/** Gives the page the object that the desktop client would, and plays the client's part. */
export async function playClient(page: Page, first: GivenState = {}) {
  await page.addInitScript((given) => {
    const calls: [name: string, ...args: unknown[]][] = []
    const listeners = new Set<(state: object) => void>()
    let failure = ''
    let state = { revision: 1, ready: true, agentError: null, ownerUid: 7, task: null, ...given }
    const call =
      (name: string, answer?: unknown) =>
      (...args: unknown[]) => {
        calls.push([name, ...args])
        if (!failure) return Promise.resolve(answer)
        const text = `Error invoking remote method 'chat:${name}': Error: ${failure}`
        failure = ''
        return Promise.reject(new Error(text))
      }
    Object.assign(window, {
      vanduChat: {
        version: '1',
        login: call('login'),
        state: () => Promise.resolve(state),
        send: call('send', { taskId: 'task-1' }),
        stop: call('stop'),
        confirm: call('confirm'),
        answerQuestion: call('answerQuestion'),
        selectApplication: call('selectApplication'),
        onState(listener: (state: object) => void) {
          listeners.add(listener)
          return () => listeners.delete(listener)
        },
      },
      testClient: {
        calls,
        fail: (text: string) => void (failure = text),
        push(change: object) {
          state = { ...state, revision: state.revision + 1, ...change }
          // What crosses to the page is always a copy.
          for (const listener of listeners) listener(structuredClone(state))
        },
      },
    })
  }, first)

  type Client = {
    testClient: {
      calls: [string, ...unknown[]][]
      fail: (text: string) => void
      push: (change: object) => void
    }
  }
  return {
    push: async (change: GivenState) =>
      page.evaluate((next) => (window as unknown as Client).testClient.push(next), change),
    /** The next call is refused with this text. */
    failNext: async (text: string) =>
      page.evaluate((why) => (window as unknown as Client).testClient.fail(why), text),
    /** The arguments of each call by this name. */
    calls: async (name: string) => {
      const all = await page.evaluate(() => (window as unknown as Client).testClient.calls)
      return all.filter(([called]) => called === name).map(([, ...args]) => args)
    },
  }
}
