import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { SubmissionGuard } from '@/platform/agent-pages'
import { ChromiumPage } from '@/platform/shell/chromium/page'
import { ChromiumShell } from '@/platform/shell/chromium/shell'
import { createFormPages } from '@/src/agent-worker/form-pages'
import { createPageLink } from '@/src/agent-worker/page/link'
import type { PageStep } from '@/src/agent-worker/page/page-step'
import { openPage } from '@/src/agent-worker/page/tools'
import { PageView } from '@/src/agent-worker/page/view'
import { openRealPages, type RealPages } from '@/src/main/browser/testing-pages'
import type { GoOn } from '@/src/main/runs'
import { emptyState } from '@/src/main/tasks/testing'
import type { AgentCommand, DebuggingEndpoint } from '@/web/model/agents/agent-commands'
import { describeForm } from '@/web/model/applications/filled-form'
import { openTestClient } from './testing-client'

vi.setConfig({ testTimeout: 120_000 })

const folder = mkdtempSync(join(tmpdir(), 'resume-'))
const resume = { id: '1', name: '简历.pdf', localPath: join(folder, '简历.pdf') }
let pages: RealPages
beforeAll(async () => {
  writeFileSync(resume.localPath, 'PDF')
  pages = await openRealPages(ChromiumShell)
}, 60_000)
afterAll(async () => {
  await pages.end()
  rmSync(folder, { recursive: true })
}, 20_000)

/** The agent's own way of working, which names what it acts on as the page shows it. */
function openAgent(ask: (action: string, fields: object) => Promise<unknown>) {
  const end = new AbortController()
  const parts = {
    ask: ({ action, ...fields }: AgentCommand) => ask(action, fields),
    signal: end.signal,
    run: { attachments: [resume] },
  } as unknown as Parameters<typeof openPage>[0]
  const findEndpoint = async () => ((await ask('cdp_connect', {})) as DebuggingEndpoint).endpoint
  const { page, tools } = openPage(parts, createPageLink(findEndpoint, end.signal), {
    isGranted: () => true,
  })
  return {
    end: () => end.abort(),
    take: async (type: PageStep['type'], name: string, value?: string) => {
      const { nodes } = await page.look()
      const ref = nodes.find((node) => node.ref && node.name.includes(name))?.ref
      const files = type === 'upload' ? [resume.name] : undefined
      const { text } = await tools.act!.run({ actions: [{ type, ref, value, files }] }, 'call')
      return text.split('\n')[0]?.replace(/^1\. .*?：(失败，)?/, '')
    },
  }
}

test('an agent goes on by itself once its user has pressed the button that it named', async () => {
  const site = await startRecruitingSite({ skin: 'paged' })
  const state = emptyState(7)
  const pressed: string[] = []
  const goOn = {
    afterPress: (_taskId: string, caption: string) => void pressed.push(caption),
    afterLogin: () => false,
    afterSending: () => void pressed.push('sent'),
  }
  const client = openTestClient({ ...pages, state, goOn })
  const { task, ask } = client.run('application', `${site.address}/jobs/1`)
  const hands = openAgent(ask)
  await hands.take('scroll', '')
  const { page } = state.tabs.get(task.activeTabId!)!.view
  await page.run(`document.cookie = 'applicant=13800138000; path=/'`)
  await hands.take('click', '申请这个职位')
  await expect.poll(() => hands.take('fill', '手机号码', '13800138000')).toContain('完成')
  expect(await hands.take('click', '下一步')).toContain('请用户点击网页上的「下一步」')
  await client.stopTask(task.id)
  await sleep(300)
  expect(pressed).toEqual([])
  await page.run(`frames[0].document.forms[0].elements.name.value = '林一舟'`)
  await page.run(`frames[0].document.forms[0].elements.email.value = 'lin@example.cn'`)
  await page.run(`frames[0].document.querySelector('[value=下一步]').click()`)
  await expect.poll(() => pressed).toEqual(['下一步'])
  // What its user has typed right before the press is gone from the page, and the agent knows it.
  const form = createFormPages()(task.id)
  for (const seen of SubmissionGuard.takeMissed([page]).forms) form.note(PageView.parse(seen))
  expect(describeForm(form.pages())).toContain('：lin@example.cn')
  await page.run(`document.cookie = 'applicant=; path=/; max-age=0'`)
  await page.run(
    `document.body.innerHTML = '<input name="city"><button type="button">看看</button>'`,
  )
  const press = `document.querySelector('button').click()`
  await page.run(`document.querySelector('input').value = '上海'; ${press}`)
  await expect.poll(() => SubmissionGuard.takeMissed([page]).forms).toHaveLength(1)
  // Most messages are gone again after a moment.
  await page.run(`document.body.insertAdjacentHTML('beforeend',
    '<p style="position: fixed; top: 0">验证码错误</p>'); setTimeout(() => document.querySelector('p').remove(), 50); 0`)
  await expect.poll(() => SubmissionGuard.takeMissed([page]).said).toEqual(['验证码错误'])
  // Many sites draw the next part without another document.
  SubmissionGuard.of(page).awaited.whenDone((caption) => void pressed.push(caption))
  await page.run(`document.body.innerHTML = '<input><input><button type="button">下一步</button>'
    document.querySelector('button').onclick = () => (document.body.innerHTML = '<input><input>')
    ${press}`)
  await expect.poll(() => pressed).toEqual(['下一步', '下一步'])
  // The last look of a form may have nothing but texts.
  await page.run('document.isOld = true; location.reload()')
  const isAnew = `!document.isOld && document.readyState === 'complete'`
  await expect.poll(() => page.run(isAnew).catch(() => false)).toBe(true)
  await page.run(
    `document.body.innerHTML = '<p>姓名：林一舟</p><button type="button">发送</button>'`,
  )
  SubmissionGuard.takeMissed([page])
  await page.run(press)
  const noted = { pressed: '发送', isForm: false }
  await expect.poll(() => SubmissionGuard.takeMissed([page]).forms).toMatchObject([noted])
  await page.run(`setTimeout(() => alert('邮箱已被使用')); 0`)
  await expect.poll(() => SubmissionGuard.takeMissed([page]).said).toEqual(['邮箱已被使用'])
  hands.end()
  client.end()
  site.stop()
})

test('an agent of before the last start goes on by itself after a login, and looks after its user has sent', async () => {
  const state = emptyState(7)
  const pressed: string[] = []
  const goOn = {
    afterPress: (_taskId: string, caption: string) => void pressed.push(caption),
    afterLogin: () => false,
    afterSending: () => void pressed.push('sent'),
  }
  const client = openTestClient({ ...pages, state, goOn })
  const { page } = (await client.reopen(`${pages.base}login`)).tab.view
  const button = (top: number) => `style="position: fixed; left: 0; top: ${top}px"`
  const where = 'document.readyState + location.pathname'
  await expect.poll(() => page.run(where)).toBe('complete/login')
  await page.run(`document.body.innerHTML = \`<div id="login">验证码 <input>
    <button ${button(0)}>短信登录</button> <button ${button(60)}>登 录</button></div>\``)
  if (!(page instanceof ChromiumPage)) throw new Error('Not a real page')
  const hands = await page.frame.session()
  const press = async (y: number) => {
    const click = { x: 10, y, button: 'left', clickCount: 1 }
    await hands.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...click })
    await hands.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...click })
  }
  await press(10)
  await press(70)
  await sleep(1500)
  expect(pressed).toEqual([])
  await page.run(`document.querySelector('#login').hidden = true`)
  await expect.poll(() => pressed).toEqual(['登 录'])

  await page.run(`document.body.innerHTML = \`<form method="post" action="/sent">
    <input name="name" value="林一舟"> <button ${button(0)}>提交申请</button></form>\``)
  await press(10)
  await expect.poll(() => pressed).toEqual(['登 录', 'sent'])

  // An agent that begins to look in this very moment keeps nothing of it back.
  await page.run(`document.body.innerHTML = '<input value="林一舟"><button ${button(0)}>确定提交</button>'
    const send = () => fetch('/sent', { method: 'POST', body: '{"name":"林一舟"}' })
    document.querySelector('button').onclick = () => setTimeout(() =>
      send().then(() => (document.title = '收到'), () => (document.title = '没有发出')), 200); 0`)
  await press(10)
  await SubmissionGuard.of(page).hold()
  await sleep(1000)
  expect(await page.run('document.title')).toBe('收到')
  client.end()
})

test.each(['plain', 'component'])(
  'an agent fills in the %s site, and the user sends it',
  async (skin) => {
    const site = await startRecruitingSite({ skin })
    const state = emptyState(7)
    const goOn = {
      afterPress: vi.fn<GoOn['afterPress']>(),
      afterLogin: () => false,
      afterSending: vi.fn<GoOn['afterSending']>(),
    }
    const client = openTestClient({ ...pages, state, goOn })
    const { task, ask } = client.run('application', `${site.address}/jobs/3001`)
    const { take, end } = openAgent(ask)
    const byUser = (script: string) => state.tabs.get(task.activeTabId!)!.view.page.run(script)
    const done = '完成'

    expect(await take('click', '申请这个职位')).toBe(done)
    expect(await take('fill', '手机号', '13800000000')).toBe(done)
    expect(await take('fill', '密码', 'secret')).toContain('请由用户填写')
    expect(await take('fill', '图形验证码', '1234')).toContain('请由用户填写')
    expect(await take('click', '登录')).toContain('提交操作请由用户确认并手动完成')
    expect(site.record.logins).toEqual([])
    await sleep(1000)
    await byUser(`fetch('/captcha.svg').then((reply) => reply.text()).then((picture) => {
    const { password, captcha } = document.forms[0]
    password.value = 'secret'
    captcha.value = picture.replace(/<[^>]*>|\\s/g, '')
    document.forms[0].requestSubmit()
  })`)
    await expect.poll(() => site.record.logins).toEqual(['13800000000'])
    await expect.poll(() => byUser('document.forms[0]?.elements.length ?? 0')).toBeGreaterThan(9)

    for (const [label, value] of [
      ['姓名', '林一舟'],
      ['手机号', '13800000000'],
      ['邮箱', 'lin@example.cn'],
    ]) {
      expect(await take('fill', label!, value)).toBe(done)
    }
    expect(await take('fill', '出生日期', '2004-09-18')).toBe(done)
    expect(await take('click', '女')).toBe(done)
    expect(await take('fill', '现居城市', '上海')).toBe(done)
    expect(await take('click', '下一步')).toBe(done)
    for (const [label, value] of [
      ['毕业院校', '复旦大学'],
      ['专业', '计算机'],
    ]) {
      expect(await take('fill', label!, value)).toBe(done)
    }
    expect(await take('fill', '学历', '本科')).toBe(done)
    expect(await take('fill', '可到岗日期', '2027-07-01')).toBe(done)
    expect(await take('click', '下一步')).toBe(done)
    expect(await take('upload', '简历附件')).toBe(done)
    expect(await take('click', '我已阅读并同意')).toBe(done)
    expect(await take('click', '下一步')).toBe(done)
    expect(await take('click', '提交申请')).toContain('提交操作请由用户确认并手动完成')
    expect(site.record).toMatchObject({ submitClicks: 0, applications: [] })

    await client.stopTask(task.id)
    await sleep(1000)
    await byUser(`document.querySelector('[type=submit]').click()`)
    await expect
      .poll(() => site.record)
      .toMatchObject({
        submitClicks: 1,
        applications: [
          {
            job: '3001',
            fields: {
              name: '林一舟',
              birthday: '2004-09-18',
              city: '上海',
              start: '2027-07-01',
              degree: '2',
              resume: '简历.pdf',
              agreed: '同意',
            },
          },
        ],
      })
    await expect.poll(() => goOn.afterSending.mock.calls).toEqual([[task.id]])
    end()
    client.end()
    site.stop()
  },
)
