import { setTimeout as sleep } from 'node:timers/promises'
import { expect, it } from 'vitest'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { openCloud, openSite } from './testing'

const FORM = `<!doctype html><meta charset=utf-8><title>校招网申</title>
<h1>前端开发工程师</h1>
<form><p><label>姓名 <input name=name required></label></p><p><label>手机号 <input name=phone></label></p>
<p><label>邮箱 <input name=email></label></p><p><label>自我评价 <textarea name=about></textarea></label></p>
<button>提交申请</button></form>
<script>
  document.forms[0].addEventListener('submit', async (event) => {
    event.preventDefault()
    await fetch('/send', { method: 'POST', body: JSON.stringify([...new FormData(event.target)]) })
    document.body.textContent = '投递成功'
  })
</script>`

async function startSite() {
  const taken: string[] = []
  const site = await openSite((request, response) => {
    if (request.method !== 'POST') {
      response.setHeader('content-type', 'text/html; charset=utf-8').end(FORM)
      return
    }
    let body = ''
    request.on('data', (part: Buffer) => (body += part.toString()))
    request.on('end', () => {
      taken.push(body)
      response.end('{}')
    })
  })
  return { ...site, taken }
}

it(
  'leaves what its user has changed in the page, and follows their profile in the rest',
  { timeout: 240_000 },
  async () => {
    const site = await startSite()
    const { server, tasks, reached, inPage, approve, say, end } = await openCloud({
      site,
      launchAgent: launchInProcess,
    })
    try {
      const { id } = await tasks.create({ body: { url: `${site.address}/jobs/1` } })
      const pending = { status: 'IDLE', submissionConfirmation: { status: 'pending' } }
      await reached(id, pending)
      // The page is its user's from the first press on, but for one that may have been on its way.
      await sleep(200)
      const { page } = (await server.browsers.reach(server.store.tasks.find(id)!)).front
      const at = { x: 4, y: 4, button: 'left', clickCount: 1 }
      await page.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...at })
      await page.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...at })
      await inPage(
        id,
        `document.forms[0].about.value = ''; document.forms[0].email.value = 'own@a.example'`,
      )

      await approve(id)
      const told = expect.stringContaining('你在网页上操作以后') as string
      const { submissionConfirmation: card } = await reached(id, {
        ...pending,
        submissionConfirmation: { summary: told },
      })
      expect(card).toMatchObject({
        summary: expect.stringContaining('邮箱：own@a.example') as string,
        consequences: expect.stringMatching(/自我评价：.* → （空）/) as string,
      })

      const profile = server.store.profiles.find(server.store.tasks.find(id)!.profileId!)!
      const person = {
        ...profile.record!.basic_info,
        phone_number: '13700137000',
        email: 'new@a.example',
      }
      server.store.profiles.change(profile, { record: { ...profile.record!, basic_info: person } })
      await say(id, '继续')
      await reached(id, {
        ...pending,
        submissionConfirmation: {
          summary: expect.stringContaining('手机号：13700137000') as string,
        },
      })
      await approve(id)
      await reached(id, { status: 'SUCCEEDED' })
      expect(JSON.parse(site.taken[0]!)).toEqual([
        ['name', '林一舟'],
        ['phone', '13700137000'],
        ['email', 'own@a.example'],
        ['about', ''],
      ])
    } finally {
      await end()
    }
  },
)
