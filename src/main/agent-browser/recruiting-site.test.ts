import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { ChromiumShell } from '@/platform/shell/chromium/shell'
import { createPage } from '@/src/agent-worker/page'
import { createPageLink } from '@/src/agent-worker/page-link'
import { createPageSteps, type PageStep } from '@/src/agent-worker/page-steps'
import { openRealPages, type RealPages } from '@/src/main/browser/testing-pages'
import { emptyState } from '@/src/main/tasks/testing'
import type { AgentCommand, DebuggingEndpoint } from '@/web/model/agent-commands'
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
  } as unknown as Parameters<typeof createPageSteps>[0]
  const findEndpoint = async () => ((await ask('cdp_connect', {})) as DebuggingEndpoint).endpoint
  const link = createPageLink(findEndpoint, end.signal)
  const page = createPage(parts, link)
  const takeSteps = createPageSteps(parts, page, link, { isGranted: () => true })
  return {
    end: () => end.abort(),
    take: async (type: PageStep['type'], name: string, value?: string) => {
      const { nodes } = await page.observe()
      const ref = nodes.find((node) => node.ref && node.name.includes(name))?.ref
      const step = type === 'upload' ? { field: name, files: [resume.name] } : { ref, value }
      const { lines } = await takeSteps([{ type, ...step }])
      return lines[0]?.replace(/^1\. .*?：(失败，)?/, '')
    },
  }
}

test.each(['plain', 'component'])(
  'an agent fills in the %s site, and the user sends it',
  async (skin) => {
    const site = await startRecruitingSite({ skin })
    const state = emptyState(7)
    const client = openTestClient({ ...pages, state })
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
    for (const name of ['女', '现居城市', '上海', '下一步'])
      expect(await take('click', name)).toBe(done)
    for (const [label, value] of [
      ['毕业院校', '复旦大学'],
      ['专业', '计算机'],
    ]) {
      expect(await take('fill', label!, value)).toBe(done)
    }
    expect(await take('select', '学历', '本科')).toBe(done)
    expect(await take('click', '下一步')).toBe(done)
    expect(await take('upload', '简历附件')).toBe(done)
    await byUser(`frames[0].document.querySelector('input').click()`)
    expect(await take('click', '下一步')).toBe(done)
    expect(await take('click', '提交申请')).toContain('提交操作请由用户确认并手动完成')
    expect(site.record).toMatchObject({ submitClicks: 0, applications: [] })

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
              city: '上海',
              degree: '2',
              resume: '简历.pdf',
              agreed: '同意',
            },
          },
        ],
      })
    end()
    client.end()
    site.stop()
  },
)
