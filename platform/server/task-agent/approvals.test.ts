import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, it } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { profileCalls } from '@/web/model/calls/profiles'
import { uploadCalls } from '@/web/model/calls/uploads'
import { openCloud } from './testing'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

const pending = { status: 'IDLE', submissionConfirmation: { status: 'pending' } }

it(
  'shows what is in the form, asks again after a restart and when that differs, and only then sends it',
  { timeout: 300_000 },
  async () => {
    const data = mkdtempSync(join(tmpdir(), 'lanzhou-cloud-'))
    const site = await startRecruitingSite()
    const first = await openCloud({ site, launchAgent: launchInProcess, data })
    const { id } = await first.tasks.create({ body: { url: `${site.address}/jobs/1` } })
    await first.reached(id, { status: 'IDLE', attention: { action: '登录招聘网站' } })
    await first.logIn(id)
    await first.say(id)
    const { submissionConfirmation: shown } = await first.reached(id, pending)
    expect(shown!.summary).toMatch(
      /^还空着：可到岗日期、期望月薪（元）、内推人工号\n确认后替你勾选：我已阅读并同意\n附件：林一舟-前端开发\.pdf\n/,
    )
    expect(site.record).toMatchObject({ submitClicks: 0, applications: [] })
    await first.server.close()

    const second = await openCloud({ site, launchAgent: launchInProcess, data })
    cleanUps.push(
      () => rmSync(data, { recursive: true, force: true }),
      () => second.end(),
    )
    const { server, token, reached, approve, inPage } = second
    expect(await inPage(id, 'location.pathname')).toBe('/apply/1')
    await approve(id)
    // The form was opened anew: what is in it now has to be approved. Whoever is quick does so while
    // the agent still has its last word.
    await reached(id, { submissionConfirmation: { status: 'pending' } })
    expect(site.record).toMatchObject({ applications: [] })
    expect(site.record.logins).toHaveLength(1)

    const profile = server.store.profiles.find(server.store.tasks.find(id)!.profileId!)!
    const text = JSON.stringify(profile.record).replaceAll('江州大学', '云山大学')
    server.store.profiles.change(profile, { record: JSON.parse(text) })
    const newer = new File(['%PDF-1.4'], '林一舟-前端开发.pdf')
    const form = { file: newer, type: 'resume', profileId: profile.id } as const
    const { id: materialId } = await server.apiOf(uploadCalls, token).upload({ form })
    const profiles = server.apiOf(profileCalls, token)
    await profiles.chooseResume({ id: profile.id, body: { materialId } })
    const reload = () => inPage(id, 'location.reload()')
    await reload()
    await approve(id)
    const { submissionConfirmation } = await reached(id, pending)
    expect(submissionConfirmation!.summary).toMatch(
      /^申请表和你确认的内容不一样了：\n.*江州大学 → 云山大学\n简历附件：.*（同名的另一份文件）\n/,
    )
    expect(site.record.applications).toEqual([])

    await reload()
    await approve(id)
    await reached(id, { status: 'SUCCEEDED' })
    const sent = {
      name: '林一舟',
      school: '云山大学',
      resume: '林一舟-前端开发.pdf',
      agreed: '同意',
    }
    expect(site.record.applications).toMatchObject([{ fields: sent }])
  },
)
