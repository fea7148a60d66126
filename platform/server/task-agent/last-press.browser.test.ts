import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, it } from 'vitest'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { openCloud } from './testing'

const fields = '<p><label>姓名 <input name=name></label><p><label>学校 <input name=school></label>'

async function startSite(form: string) {
  let taken = 0
  const server = createServer(({ method }, response) => {
    if (method === 'POST') taken += 1
    const page = method === 'POST' ? '<h1>投递成功</h1>' : form
    response.setHeader('content-type', 'text/html; charset=utf-8')
    response.end(`<!doctype html><title>校园招聘</title><h1>前端开发工程师</h1>${page}`)
  })
  await new Promise((resolve) => void server.listen(0, '127.0.0.1', () => resolve(undefined)))
  const { port } = server.address() as AddressInfo
  const stop = () => {
    server.closeAllConnections()
    server.close()
  }
  return { taken: () => taken, address: `http://127.0.0.1:${port}`, stop }
}

it.each([
  [
    'knows of what a form sends by a window of its own',
    `<form method=post action=/candidates target=_blank>${fields}<p><button>提交申请</button></form>`,
    { taken: 1, approval: 'used' },
  ],
  [
    'lets nothing out that comes after it was given up',
    `<form>${fields}<p><button type=button onclick="setTimeout(() => fetch('/candidates', { method: 'POST' }), 6500)">提交申请</button></form>`,
    { taken: 0, approval: 'asked' },
  ],
])('%s', { timeout: 180_000 }, async (_, form, outcome) => {
  const site = await startSite(form)
  const { server, tasks, reached, approve, end } = await openCloud({
    site,
    launchAgent: launchInProcess,
  })
  try {
    const { id } = await tasks.create({ body: { url: `${site.address}/jobs/1` } })
    await reached(id, { status: 'IDLE', submissionConfirmation: { operation: 'submit' } })
    await approve(id)
    await reached(id, { status: expect.stringMatching('IDLE|SUCCEEDED') })
    await new Promise((resolve) => void setTimeout(resolve, 2000))
    const approval = server.store.approvals.under(id).at(-1)?.state
    expect({ taken: site.taken(), approval }).toEqual(outcome)
  } finally {
    await end()
  }
})
