import type { AddressInfo } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { serve } from '@hono/node-server'
import { expect, it, vi } from 'vitest'
import { streamedAnswer } from '@/platform/server/model/answer-stream'
import { applicationScript } from '@/platform/server/model/application-script'
import { call, ChatRequest, readTurn } from '@/platform/server/model/chat-request'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { openCloud, openSite } from './testing'

const fields = '<p><label>姓名 <input name=name></label><p><label>学校 <input name=school></label>'
const SEND = `fetch('/candidates', { method: 'POST' })`
const formWith = (script: string) =>
  `<form>${fields}<p><button type=button id=go>提交申请</button></form><script>go.onclick = () => { ${script} }</script>`

async function startSite(form: string) {
  let taken = 0
  const site = await openSite(async ({ method, url }, response) => {
    if (url === '/quota') await sleep(7000)
    if (method === 'POST') taken += 1
    const page = method === 'POST' ? '<h1>投递成功</h1>' : form
    response.setHeader('content-type', 'text/html; charset=utf-8')
    response.end(`<!doctype html><title>校园招聘</title><h1>前端开发工程师</h1>${page}`)
  })
  return { ...site, taken: () => taken }
}

/** Presses once more as soon as it may. */
async function startHastyModel() {
  const model = serve({
    port: 0,
    async fetch(request) {
      const turn = readTurn(ChatRequest.parse(await request.json()))
      const [last, ...before] = turn.steps.toReversed()
      const isFirst = last?.name === 'submit_application' && before[0]?.name !== last.name
      const reply = isFirst ? call(last.name, last.input) : applicationScript(turn)
      return streamedAnswer('hasty', reply, request.signal)
    },
  })
  await vi.waitFor(() => expect(model.listening).toBe(true))
  const { port } = model.address() as AddressInfo
  return { url: `http://127.0.0.1:${port}`, name: 'hasty', stop: () => model.close() }
}

it.each([
  [
    'knows of what a form sends by a window of its own',
    `<form method=post action=/candidates target=_blank>${fields}<p><button>提交申请</button></form>`,
    { taken: 1, approval: 'used' },
  ],
  [
    'waits for a page that takes its time before it sends',
    formWith(`this.textContent = '提交中…'; setTimeout(() => ${SEND}, 6500)`),
    { taken: 1, approval: 'used' },
  ],
  [
    'waits for a page that asks its site first',
    formWith(`fetch('/quota').then(() => ${SEND})`),
    { taken: 1, approval: 'used' },
  ],
  [
    'holds a form that goes out by itself once it is filled in',
    `<form id=all method=post action=/candidates>${fields}<p><button>提交申请</button></form>
      <script>all.onchange = () => all.school.value && all.submit()</script>`,
    { taken: 1, approval: 'used' },
  ],
])('%s, and sends once', { timeout: 180_000 }, async (_, form, outcome) => {
  const site = await startSite(form)
  const { stop, ...realModel } = await startHastyModel()
  const { server, tasks, reached, approve, end } = await openCloud({
    site,
    launchAgent: launchInProcess,
    realModel,
  })
  try {
    const { id } = await tasks.create({ body: { url: `${site.address}/jobs/1` } })
    await reached(id, { status: 'IDLE', submissionConfirmation: { operation: 'submit' } })
    await approve(id)
    await reached(id, { status: expect.stringMatching('IDLE|SUCCEEDED') })
    await sleep(2000)
    const approval = server.store.approvals.under(id).at(-1)?.state
    expect({ taken: site.taken(), approval }).toEqual(outcome)
  } finally {
    await end()
    stop()
  }
})
