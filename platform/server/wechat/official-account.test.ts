import { expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'
import { wechatBindingCalls } from '@/web/model/calls/wechat'

const SAMPLE_UID = 60001

it('answers a forwarded job with a link to it and writes only to followers who want it', async () => {
  const server = testServer()
  const own = server.apiOf(wechatBindingCalls, await server.signIn())
  const address = server.wechatAddress()!
  const press = async (form: Record<string, string>) =>
    (await server.app.request(address, { method: 'POST', body: new URLSearchParams(form) })).text()
  const keyless = address.replace(/\?.*/, '')
  expect((await server.app.request(keyless)).status).toBe(403)

  const url = 'https://careers.qinghe.example/apply?id=7'
  const reply = await press({ forwarded: `前端开发 ${url}` })
  const id = /wechat-apply\?message=([\w-]+)/.exec(reply)![1]!
  expect(await own.link({ query: { id } })).toEqual({ url })
  expect(await press({ forwarded: '前端开发' })).toContain('没有找到链接')

  const [task] = server.store.tasks.of(SAMPLE_UID).filter(({ status }) => status === 'RUNNING')
  const succeed = async () => {
    server.tasks.update(task!, { status: 'RUNNING' })
    server.tasks.update(task!, { status: 'SUCCEEDED' })
    return server.state.wechatNotices.length
  }
  expect(await succeed()).toBe(1)
  await own.setNotifications({ body: { enabled: false } })
  expect(await succeed()).toBe(1)

  // Off stays possible for who has left; on needs them back.
  await press({ follower: 'wx-lin' })
  expect(await own.state()).toEqual({ bound: true, subscribed: false, notifications: false })
  await expect(own.setNotifications({ body: { enabled: true } })).rejects.toThrow('请先关注服务号')
  await press({ follower: 'wx-lin' })
  await own.setNotifications({ body: { enabled: true } })
  expect(await succeed()).toBe(2)
})
