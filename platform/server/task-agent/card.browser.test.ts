import { afterEach, expect, it } from 'vitest'
import { startCarelessSite } from '@/e2e/careless-site/site.mjs'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { openCloud } from './testing'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

it(
  'sends what stands on the card, where a site asks for a captcha and writes over a name',
  { timeout: 240_000 },
  async () => {
    const site = await startCarelessSite()
    const cloud = await openCloud({ site, launchAgent: launchInProcess })
    cleanUps.push(() => cloud.end())
    const { tasks, reached, inPage, say, approve } = cloud
    const { id } = await tasks.create({ body: { url: `${site.address}/apply` } })
    await reached(id, { status: 'IDLE', attention: { action: '填写网页上的验证码' } })
    await inPage(id, `document.getElementById('captcha').value = '7391'`)
    await say(id)
    const pending = { status: 'IDLE', submissionConfirmation: { status: 'pending' } }
    const { submissionConfirmation: card } = await reached(id, pending)
    expect(card!.summary.split('\n')).toEqual([
      '还空着：外语证书',
      '确认后替你勾选：本人承诺以上内容属实',
      '附件：林一舟-前端开发.pdf',
      '',
      '【网申登记】',
      '姓名：林一舟',
      '手机号：13800138000',
      '最高学历：本科',
      '自我评价：做事踏实，喜欢把复杂的流程变简单。',
      '受过纪律处分：未勾选',
    ])
    await approve(id)
    await reached(id, { status: 'SUCCEEDED' })
    expect(site.applications).toMatchObject([
      {
        name: '林一舟',
        phone: '13800138000',
        degree: '本科',
        papers: [],
        punished: false,
        resume: '林一舟-前端开发.pdf',
      },
    ])
  },
)
