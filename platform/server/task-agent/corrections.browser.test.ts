import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { openCloud } from './testing'

vi.setConfig({ testTimeout: 120_000, hookTimeout: 120_000 })

const open = async () =>
  openCloud({ site: await startRecruitingSite(), launchAgent: launchInProcess })
let cloud: Awaited<ReturnType<typeof open>>
let id = ''
const pending = { status: 'IDLE', submissionConfirmation: { status: 'pending' } }

beforeAll(async () => {
  cloud = await open()
  id = (await cloud.tasks.create({ body: { url: 'https://campus.example/jobs/1' } })).id
  await cloud.reached(id, { status: 'IDLE', attention: { action: '登录招聘网站' } })
  await cloud.logIn(id)
  await cloud.say(id)
  await cloud.reached(id, pending)
})
afterAll(() => cloud.end())

it.each<[string, ...string[]]>([
  [
    '期望月薪改成2.5万，现居城市换成上海，性别应该是男',
    '期望月薪（元）：25000',
    '现居城市：上海',
    '性别：男',
  ],
  ['自我介绍改成：喜欢前端，做事踏实；得过奖。', '自我介绍：喜欢前端，做事踏实；得过奖。'],
  ['可到岗日期改成3月1号，手机 139 0013 9000', '可到岗日期：2027-03-01', '手机号：13900139000'],
  ['宿舍号改成302，学历改成硕士，谢谢', '申请表里没有找到「宿舍号」', '学历：硕士'],
  ['现居城市改成拉萨', '「现居城市」没有改成「拉萨」：没有「拉萨」这个选项，现有：北京、'],
])('%s', async (wish, ...told) => {
  const { submissionConfirmation: before } = await cloud.tasks.read({ id })
  await cloud.say(id, wish)
  await vi.waitFor(async () => {
    const { submissionConfirmation: card } = await cloud.reached(id, pending)
    expect(card?.id).not.toBe(before?.id)
  })
  const { submissionConfirmation: card } = await cloud.tasks.read({ id })
  for (const text of told) expect(card!.summary).toContain(text)
})
