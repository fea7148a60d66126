import { expect, it } from 'vitest'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { openCloud, openSite } from './testing'

const FORM = `<!doctype html><meta charset=utf-8><title>校招网申</title>
<h1>前端开发工程师</h1>
<form><label>姓名 <input name=name required></label><button>提交申请</button></form><p id=said></p>
<script>
  document.forms[0].addEventListener('submit', async (event) => {
    event.preventDefault()
    said.textContent = await fetch('/send', { method: 'POST', body: new FormData(event.target) })
      .then((reply) => reply.text(), () => '网络好像断了，再试一次？')
  })
</script>`

/** Takes each application, and leaves its form where it is. Without an answer it never says so. */
async function startSite(answer?: string) {
  let taken = 0
  const site = await openSite((request, response) => {
    if (request.method !== 'POST') {
      // A browser sends anew what a connection has lost that had served it before.
      response.setHeader('connection', 'close')
      response.setHeader('content-type', 'text/html; charset=utf-8').end(FORM)
      return
    }
    taken += 1
    request.resume().once('end', () => (answer ? response.end(answer) : request.socket.destroy()))
  })
  return { ...site, taken: () => taken }
}

it(
  'asks its user whether a site has got the application that it has not answered',
  { timeout: 180_000 },
  async () => {
    const site = await startSite()
    const { tasks, talk, reached, approve, end } = await openCloud({
      site,
      launchAgent: launchInProcess,
    })
    try {
      const { id } = await tasks.create({ body: { url: `${site.address}/jobs/1` } })
      await reached(id, { status: 'IDLE', submissionConfirmation: { operation: 'submit' } })
      await approve(id)
      const asked = { operation: 'received', status: 'pending' }
      const { submissionConfirmation } = await reached(id, {
        status: 'IDLE',
        submissionConfirmation: asked,
      })
      const body = { confirmationId: submissionConfirmation!.id, approved: true }
      expect(await talk.confirmSubmission({ id, body })).toMatchObject({ status: 'SUCCEEDED' })
      expect(site.taken()).toBe(1)
    } finally {
      await end()
    }
  },
)

it(
  'sends nothing twice where a site has thanked in words that sound like a refusal',
  { timeout: 180_000 },
  async () => {
    const site = await startSite('船长收下了你的资料，不用再来')
    const { tasks, say, reached, approve, end } = await openCloud({
      site,
      launchAgent: launchInProcess,
    })
    try {
      const { id } = await tasks.create({ body: { url: `${site.address}/jobs/1` } })
      await reached(id, { status: 'IDLE', submissionConfirmation: { operation: 'submit' } })
      await approve(id)
      await reached(id, { status: 'IDLE', attention: { kind: 'blocked' } })
      await say(id, '继续')
      await reached(id, { status: 'IDLE', submissionConfirmation: { operation: 'received' } })
      expect(site.taken()).toBe(1)
    } finally {
      await end()
    }
  },
)
