import { text } from 'node:stream/consumers'
import { expect, it } from 'vitest'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { openCloud, openSite } from './testing'

const name = '<p><label>姓名 <input name=name required></label>'
const proof = `<p><label>手机号 <input name=phone required></label>
<p><label>短信验证码 <input name=code required></label> <button type=button
  onclick="fetch('/sms/send', { method: 'POST', body: this.form.phone.value })">获取验证码</button>
<p><button>提交申请</button>`

/** By the address of each page; what is sent to `/zp/3` is an application. */
const forms: Record<string, Record<string, string>> = {
  'a short form': { '/jobs/1': `<form method=post action=/zp/3>${name}${proof}</form>` },
  'a form that goes out with the last digit': {
    '/jobs/1': `<form method=post action=/zp/3>${name}${proof}</form><script>
document.forms[0].oninput = ({ target }) => target.name === 'code' && target.value.length === 6 && document.forms[0].submit()</script>`,
  },
  'a form that is kept as it is filled in, and goes out with the last digit': {
    '/jobs/1': `<form method=post action=/zp/3>${name}${proof}</form><script>
document.forms[0].onchange = () => fetch('/draft', { method: 'POST', body: new FormData(document.forms[0]) })
document.forms[0].oninput = ({ target }) => target.name === 'code' && target.value.length === 6 && document.forms[0].submit()</script>`,
  },
  'a login whose button something else lies over for a moment': {
    '/jobs/1': `<h2>登录</h2><form method=post action=/in>${proof.replace('提交申请', '登录')}</form>
<button id=cover hidden style="position:fixed;inset:0" onclick="fetch('/zp/3', { method: 'POST' })">一键投递</button><script>
document.forms[0].code.oninput = () => { cover.hidden = false; setTimeout(() => cover.hidden = true, 1500) }</script>`,
    '/in': `<form method=post action=/zp/3>${name}<input type=hidden name=code value=482913><p><button>提交申请</button></form>`,
  },
  'a window in a frame, with a mailed code': {
    '/jobs/1': '<iframe src=/inner width=600 height=500></iframe>',
    '/inner': `<button type=button onclick="box.showModal()">申请职位</button><dialog id=box><h2>快速申请</h2>
<form method=post action=/zp/3>${name}${proof.replace('手机号', '邮箱').replace('短信', '邮箱')}</form></dialog>`,
  },
  'a window that comes once the form is to be sent': {
    '/jobs/1': `<form onsubmit="event.preventDefault(); box.showModal()">${name}<p><label>手机号 <input name=phone></label><p><button>提交申请</button></form>
<dialog id=box><h2>安全验证</h2><form method=post action=/zp/3><p><label>短信验证码 <input name=code></label>
<button type=button onclick="fetch('/sms/send', { method: 'POST' })">获取验证码</button><p><button>确定</button></form></dialog>`,
  },
  'a window that comes with its code on the way': {
    '/jobs/1': `<form onsubmit="event.preventDefault(); fetch('/sms/send', { method: 'POST', body: this.phone.value }); box.showModal()">
${name}<p><label>手机号 <input name=phone></label><p><button>提交申请</button></form>
<dialog id=box><h2>确认是你本人</h2><form method=post action=/zp/3>
<p><label>6 位数字已发到 138****8000 <input name=code></label><p><button>确定</button></form></dialog>`,
  },
  'the last step of a form': {
    '/jobs/1': `<form method=post action=/last>${name}<p><button>下一步</button></form>`,
    '/last': `<p>最后一步：验证手机号</p><form method=post action=/zp/3>${proof}</form>`,
  },
}

async function startSite(pages: Record<string, string>) {
  const taken: string[] = []
  const site = await openSite(async (request, response) => {
    const { url = '' } = request
    const body = await text(request)
    if (url === '/zp/3') taken.push(decodeURIComponent(body))
    const page = url === '/zp/3' ? '<h1>投递成功</h1>' : (pages[url] ?? '')
    response.setHeader('content-type', 'text/html; charset=utf-8')
    response.end(`<!doctype html><title>校园招聘</title><h1>前端开发工程师</h1>${page}`)
  })
  return { ...site, taken }
}

it.each(Object.keys(forms))(
  'sends nothing with the code that proves where somebody can be reached in %s, and once what is approved',
  { timeout: 180_000 },
  async (form) => {
    const site = await startSite(forms[form]!)
    const { tasks, talk, reached, approve, end } = await openCloud({
      site,
      launchAgent: launchInProcess,
    })
    const waits = { status: expect.stringMatching('IDLE|SUCCEEDED') }
    const asked: string[] = []
    let summary = ''
    try {
      const { id } = await tasks.create({ body: { url: `${site.address}/jobs/1` } })
      for (;;) {
        const { status, attention, submissionConfirmation: card } = await reached(id, waits)
        if (status === 'SUCCEEDED') break
        if (card) {
          asked.push(`card, ${site.taken.length} sent`)
          summary = card.summary
          await approve(id)
        } else {
          const way = attention?.smsCode ? 'submitSmsCode' : 'submitEmailCode'
          asked.push(way)
          await talk[way]({ id, body: { attentionId: attention!.id, code: '482913' } })
        }
      }
      const code = form.includes('mailed') ? 'submitEmailCode' : 'submitSmsCode'
      expect(asked.toSorted()).toEqual(['card, 0 sent', code])
      expect(summary).not.toContain('已经填进')
      expect(site.taken).toEqual([expect.stringContaining('code=482913')])
    } finally {
      await end()
    }
  },
)
