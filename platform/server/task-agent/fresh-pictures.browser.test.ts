import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, expect, it, vi } from 'vitest'
import { findChromium } from '@/platform/chromium/run-chromium'
import { shareChromium } from '@/platform/server/task-browsers/testing-chromium'
import { testServer } from '@/platform/server/test-client'
import { createFreshPictures } from './fresh-pictures'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

const FORM = `<table><tr><td>验证码：<td><input name=code>
  <img src=/picture width=90 height=30 onclick="this.src = '/picture?' + Date.now()"></table>`

it('shows a picture of letters anew once another application at the site may have made it void', async () => {
  let pictures = 0
  const site = createServer(({ url = '' }, reply) => {
    const isPicture = url.startsWith('/picture')
    if (isPicture) pictures += 1
    reply.setHeader('Content-Type', isPicture ? 'image/svg+xml' : 'text/html;charset=utf-8')
    const page = url === '/' ? '<iframe src=/form width=600 height=300></iframe>' : FORM
    reply.end(isPicture ? '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="3"/>' : page)
  }).listen(0, '127.0.0.1')
  await vi.waitFor(() => expect(site.listening).toBe(true))
  const url = `http://127.0.0.1:${(site.address() as AddressInfo).port}/`
  const chromium = findChromium(process.env.CHROMIUM)
  const server = testServer({ chromium, launchChromium: shareChromium })
  cleanUps.push(
    () => site.close(),
    () => server.close(),
  )

  const { store, browsers, clock } = server
  const createdAt = new Date(clock.now()).toISOString()
  const attention = { id: crypto.randomUUID(), kind: 'verification', createdAt } as const
  const waits = { url, status: 'IDLE', updatedAt: new Date(clock.now()) } as const
  const [one, other] = store.tasks.all().map((task) => store.tasks.change(task, waits))
  store.tasks.change(one!, { attention: { ...attention, action: '填写网页上的验证码' } })
  await browsers.reach(store.tasks.find(one!.id)!)
  await vi.waitFor(() => expect(pictures).toBe(1), 20_000)

  const renew = createFreshPictures(server)
  await renew(one!.id)
  expect(pictures).toBe(1)
  store.tasks.change(other!, { updatedAt: new Date(clock.now() + 1000) })
  await renew(one!.id)
  await vi.waitFor(() => expect(pictures).toBe(2))
  await renew(one!.id)
  expect(pictures).toBe(2)
}, 60_000)
