import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, vi } from 'vitest'
import { evaluate } from '@/platform/chromium/protocol'
import { findChromium } from '@/platform/chromium/run-chromium'
import type { LocalServerOptions } from '@/platform/server/local-server'
import { shareChromium } from '@/platform/server/task-browsers/testing-chromium'
import { testServer } from '@/platform/server/test-client'
import { taskCalls, taskConversationCalls } from '@/web/model/calls/tasks'
import type { LaunchAgent } from './agent-program'

/** Real browsers on a busy machine. */
export const soon = { timeout: 60_000, interval: 200 }

const LOG_IN = `fetch('/captcha.svg').then((reply) => reply.text()).then((picture) => {
  const { phone, password, captcha } = document.forms[0]
  phone.value = '13800138000'
  password.value = 'secret-1'
  captcha.value = picture.replace(/<[^>]*>|\\s/g, '')
  document.forms[0].requestSubmit()
})`

interface Site {
  address: string
  stop: () => void
}

/** A small site of a test's own. */
export async function openSite(answer: RequestListener): Promise<Site> {
  const server = createServer(answer)
  await new Promise((resolve) => void server.listen(0, '127.0.0.1', () => resolve(undefined)))
  const { port } = server.address() as AddressInfo
  return {
    address: `http://127.0.0.1:${port}`,
    stop() {
      server.closeAllConnections()
      server.close()
    },
  }
}

interface CloudOptions<SampleSite extends Site> extends LocalServerOptions {
  site: SampleSite
  launchAgent: LaunchAgent
}

/** A server whose cloud tasks have real browsers and agents, and the sample site to apply on. */
export async function openCloud<SampleSite extends Site>({
  site,
  ...options
}: CloudOptions<SampleSite>) {
  const server = testServer({
    chromium: findChromium(process.env.CHROMIUM),
    launchChromium: shareChromium,
    recruitingSite: site.address,
    ...options,
  })
  const address = await server.listen()
  const token = await server.signIn()
  const tasks = server.apiOf(taskCalls, token)
  const talk = server.apiOf(taskConversationCalls, token)

  return {
    site,
    server,
    address,
    token,
    tasks,
    talk,
    /** Lets the task's agent work until the task is so. */
    reached: async (id: string, changes: object) => {
      await vi.waitFor(async () => {
        server.clock.advance(1000)
        expect(await tasks.read({ id })).toMatchObject(changes)
      }, soon)
      return tasks.read({ id })
    },
    inPage: async (id: string, script: string) =>
      evaluate((await server.browsers.reach(server.store.tasks.find(id)!)).front.page, script),
    say: (id: string, message = '已完成') => talk.say({ id, body: { message } }),
    logIn: async (id: string) => {
      const { front } = await server.browsers.reach(server.store.tasks.find(id)!)
      await vi.waitFor(() => expect(front.url).toContain('/login'), soon)
      // The page is its user's from the first touch on.
      const at = { x: 4, y: 4, button: 'left', clickCount: 1 }
      await vi.waitFor(async () => {
        // The last try may have led on after its time.
        if (!front.url.includes('/login')) return
        await front.page.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...at })
        await front.page.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...at })
        const arrived = front.nextDocument(3000)
        await evaluate(front.page, LOG_IN)
        expect(await arrived).toBe(true)
      }, soon)
    },
    approve: async (id: string) => {
      const { submissionConfirmation } = await tasks.read({ id })
      const body = { confirmationId: submissionConfirmation!.id, approved: true }
      return talk.confirmSubmission({ id, body })
    },
    end: async () => {
      await server.close()
      site.stop()
    },
  }
}
