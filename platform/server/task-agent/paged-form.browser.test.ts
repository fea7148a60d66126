import { expect, it } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { openView } from '@/platform/server/task-browsers/test-view'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { openCloud } from './testing'

it(
  'goes through a form that the server draws step by step, and its user only logs in and approves',
  { timeout: 240_000 },
  async () => {
    const site = await startRecruitingSite({ skin: 'paged' })
    const cloud = await openCloud({ site, launchAgent: launchInProcess })
    const { address, token, tasks, talk, reached, approve } = cloud
    const { id } = await tasks.create({
      body: { url: 'https://campus.chizhu-semi.example/jobs/1' },
    })
    const asked = await reached(id, { status: 'IDLE', attention: { smsCode: { attempt: 1 } } })
    const view = await openView(address, id, { token })
    const enter = (attentionId: string, code: string) =>
      talk.submitSmsCode({ id, body: { attentionId, code } })
    await enter(asked.attention!.id, '0000')
    const again = { smsCode: { attempt: 2, retry: 'wrong_code' } }
    const { attention } = await reached(id, { status: 'IDLE', attention: again })
    expect(view.seen.said).toBe('验证码不正确，请重新填写！')
    await enter(attention!.id, site.puzzles()!.code!)

    await reached(id, { status: 'IDLE', submissionConfirmation: { status: 'pending' } })
    expect(site.record).toMatchObject({ logins: ['13800138000'], applications: [] })
    await approve(id)
    await reached(id, { status: 'SUCCEEDED' })
    const sent = { name: '林一舟', school: '江州大学', resume: '林一舟-前端开发.pdf' }
    expect(site.record.applications).toMatchObject([{ fields: sent }])
    view.close()
    await cloud.end()
  },
)
