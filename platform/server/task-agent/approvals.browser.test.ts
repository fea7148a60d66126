import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, it } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import type { testServer } from '@/platform/server/test-client'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { profileCalls } from '@/web/model/calls/profiles'
import { uploadCalls } from '@/web/model/calls/uploads'
import { openCloud } from './testing'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

const pending = { status: 'IDLE', submissionConfirmation: { status: 'pending' } }

/** An application whose user has just logged in at its site, on a server that can be stopped and begun anew. */
async function openLoggedIn() {
  const data = mkdtempSync(join(tmpdir(), 'lanzhou-cloud-'))
  const site = await startRecruitingSite()
  const open = () => openCloud({ site, launchAgent: launchInProcess, data })
  const first = await open()
  const { id } = await first.tasks.create({ body: { url: `${site.address}/jobs/1` } })
  await first.reached(id, { status: 'IDLE', attention: { action: '登录招聘网站' } })
  await first.logIn(id)
  async function restart() {
    await first.server.close()
    const next = await open()
    cleanUps.push(() => rmSync(data, { recursive: true, force: true }), next.end)
    return next
  }
  return { site, first, id, restart }
}

/** As a server leaves a task that is killed while its agent presses the last button. */
function stopAtPress(
  { store }: ReturnType<typeof testServer>,
  id: string,
  sending: 'pressing' | 'sent',
) {
  const turnInput = { text: '', isUsers: false, approved: null, newFiles: [] }
  const [approval] = store.approvals.under(id)
  store.approvals.change(approval!, { state: 'used' })
  const task = { status: 'RUNNING', submissionConfirmation: null, turnInput, sending } as const
  store.tasks.change(store.tasks.find(id)!, task)
}

it.each([
  ['read a picture of letters', { action: '填写网页上的验证码' }, null],
  ['send it', { action: '完成投递' }, { kind: 'manual_submit', instructions: '点击提交' }],
] as const)(
  'fills in a form again whose user was to %s when the server stopped',
  { timeout: 300_000 },
  async (_, todo, pendingSubmission) => {
    const { first, id, restart } = await openLoggedIn()
    const { tasks } = first.server.store
    const attention = { ...tasks.find(id)!.attention!, ...todo }
    tasks.change(tasks.find(id)!, { attention, pendingSubmission, hasUserSent: false })
    const { reached } = await restart()
    const { submissionConfirmation: card } = await reached(id, pending)
    expect(card!.summary).toContain('姓名：林一舟')
  },
)

it.each([
  ['pressing', { status: 'SUCCEEDED' }, 1],
  ['sent', { status: 'IDLE', submissionConfirmation: { operation: 'received' } }, 0],
] as const)(
  'goes on after a stop at the last press by whether anything had left: %s',
  { timeout: 300_000 },
  async (sending, outcome, arrived) => {
    const { site, first, id, restart } = await openLoggedIn()
    await first.say(id)
    await first.reached(id, pending)
    stopAtPress(first.server, id, sending)
    const { talk, reached } = await restart()
    const { submissionConfirmation: card } = await reached(id, outcome)
    expect(site.record.applications).toHaveLength(arrived)
    if (!card) return
    // Its user finds that the site has nothing.
    await talk.confirmSubmission({ id, body: { confirmationId: card.id, approved: false } })
    await reached(id, { status: 'SUCCEEDED' })
    expect(site.record.applications).toHaveLength(1)
  },
)

it(
  'sends what was approved although its page is gone, and asks again where that has changed',
  { timeout: 300_000 },
  async () => {
    const { site, first, id, restart } = await openLoggedIn()
    await first.say(id)
    const { submissionConfirmation: shown } = await first.reached(id, pending)
    expect(shown!.summary).toMatch(
      /^还空着：可到岗日期、期望月薪（元）、内推人工号\n确认后替你勾选：我已阅读并同意「我承诺所填内容真实.+」\n附件：林一舟-前端开发\.pdf\n/,
    )
    const { id: other } = await first.tasks.create({ body: { url: `${site.address}/jobs/3` } })
    await first.reached(other, pending)

    const { server, token, reached, approve, tasks } = await restart()
    const { submissionConfirmation: lost } = await tasks.read({ id })
    expect(lost!.consequences).toContain('和这里一致就直接投递')
    // What was approved holds, whatever the profile says by now.
    const profile = server.store.profiles.find(server.store.tasks.find(id)!.profileId!)!
    const text = JSON.stringify(profile.record).replaceAll('江州大学', '云山大学')
    server.store.profiles.change(profile, { record: JSON.parse(text) })
    await approve(id)
    await reached(id, { status: 'SUCCEEDED' })
    const sent = {
      name: '林一舟',
      school: '江州大学',
      resume: '林一舟-前端开发.pdf',
      agreed: '同意',
    }
    expect(site.record.applications).toMatchObject([{ job: '1', fields: sent }])

    const newer = new File(['%PDF-1.4'], '林一舟-前端开发.pdf')
    const form = { file: newer, type: 'resume', profileId: profile.id } as const
    const { id: materialId } = await server.apiOf(uploadCalls, token).upload({ form })
    const profiles = server.apiOf(profileCalls, token)
    await profiles.chooseResume({ id: profile.id, body: { materialId } })
    await approve(other)
    const { submissionConfirmation: again } = await reached(other, pending)
    expect(again!.consequences).toMatch(
      /^和你上次确认的内容有这些不同：\n简历附件：.*（同名的另一份文件）$/,
    )
    expect(site.record.applications).toHaveLength(1)
    await approve(other)
    await reached(other, { status: 'SUCCEEDED' })
    expect(site.record.applications).toHaveLength(2)
    expect(site.record.logins).toHaveLength(1)
  },
)
