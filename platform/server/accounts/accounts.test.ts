import { expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'
import { userCalls } from '@/web/model/calls/accounts'
import { legacyAccountCalls } from '@/web/model/calls/legacy-accounts'
import { taskCalls } from '@/web/model/calls/tasks'

const [OWNER, OLDER, STRANGER] = [60001, 41207, 58021]

it('opens a person’s older accounts and no others, and leads back', async () => {
  const server = testServer()
  const own = server.apiOf(legacyAccountCalls, await server.signIn())
  const { ownerUid, accounts } = await own.list()
  expect(ownerUid).toBe(OWNER)
  expect(new Set(accounts.map(({ uid }) => uid))).toEqual(new Set([OLDER, OWNER]))
  await expect(own.open({ body: { uid: STRANGER } })).rejects.toThrow('历史账号不存在')

  const { token } = await own.open({ body: { uid: OLDER } })
  const { user } = await server.apiOf(userCalls, token).info()
  expect(user).toMatchObject({ uid: OLDER, legacyAccountOwnerUid: OWNER })
  const back = await server.apiOf(legacyAccountCalls, token).open({ body: { uid: OWNER } })
  expect((await server.apiOf(userCalls, back.token).info()).user.uid).toBe(OWNER)
})

it('deletes an older account alone, and with the person’s own account all of them', async () => {
  const server = testServer()
  const kept = () => [OWNER, OLDER, STRANGER].filter((uid) => server.store.accounts.find(uid))
  const older = server.apiOf(userCalls, server.accounts.signIn(OLDER))
  await older.deleteAccount({ body: { confirmation: '确认注销' } })
  expect(kept()).toEqual([OWNER, STRANGER])

  const again = testServer()
  const token = await again.signIn()
  const [task] = again.store.tasks.of(OWNER).filter(({ status }) => status === 'RUNNING')
  const ended: string[] = []
  again.tasks.onUpdate(({ id, status }) => {
    if (status === 'CLOSED') ended.push(id)
  })
  const own = again.apiOf(userCalls, token)
  await expect(own.deleteAccount({ body: { phone: '13900139000' } })).rejects.toThrow('不一致')
  await expect(own.deleteAccount({ body: { confirmation: '确认注销' } })).rejects.toThrow('不一致')
  await own.deleteAccount({ body: { phone: '13800138000' } })
  expect(ended).toContain(task!.id)
  const left = again.store.accounts.all().map(({ uid }) => uid)
  expect(left).toContain(STRANGER)
  expect(left).not.toContain(OLDER)
  expect(again.store.tasks.all()).toEqual([])
  await expect(again.apiOf(taskCalls, token).list({ query: {} })).rejects.toThrow('账号已注销')
})
