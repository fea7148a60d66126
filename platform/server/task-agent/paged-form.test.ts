import { expect, it } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { openCloud } from './testing'

it(
  'goes through a form that the server draws step by step, and sends what was approved',
  { timeout: 180_000 },
  async () => {
    const site = await startRecruitingSite({ skin: 'paged' })
    const cloud = await openCloud({ site, launchAgent: launchInProcess })
    const { tasks, logIn, say, reached, approve } = cloud
    const { id } = await tasks.create({ body: { url: `${site.address}/jobs/1` } })
    await reached(id, { status: 'IDLE', attention: { action: '登录招聘网站' } })
    await logIn(id)
    await say(id)
    const { submissionConfirmation } = await reached(id, { status: 'IDLE' })
    expect(submissionConfirmation).toMatchObject({ status: 'pending' })
    expect(site.record.applications).toEqual([])
    await approve(id)
    await reached(id, { status: 'SUCCEEDED' })
    const sent = { name: '林一舟', school: '江州大学', resume: '林一舟-前端开发.pdf' }
    expect(site.record.applications).toMatchObject([{ fields: sent }])
    await cloud.end()
  },
)
