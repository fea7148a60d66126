import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, type SentRequest } from '@/web/core/api/fake-network'
import { taskRecord } from '@/web/model/testing'
import { isDesktopTaskElsewhere } from './desktop-tasks'
import { closeApplyTask, getApplyTask, stopApplyTask, updateApplyTaskDetails } from './task-api'

const task = (more = {}) => taskRecord({ id: 't1', ...more })

const sent: SentRequest[] = []
let result: unknown
const desktop = {
  shellVersion: 1,
  applicationState: vi.fn<() => Promise<string | null>>(),
  closeApplication: vi.fn<() => Promise<void>>(),
  syncTitle: vi.fn<(id: string, title: string) => Promise<void>>(),
}

beforeEach(() => {
  sent.length = 0
  fakeNetwork((request) => {
    sent.push(request)
    return answered(result)
  })
})
afterEach(() => void vi.unstubAllGlobals())

it('never lets a crafted id reach another operation', async () => {
  await stopApplyTask('../../user/account?x=').catch(() => {})
  expect(sent[0]!.path).toBe('/apply/tasks/..%2F..%2Fuser%2Faccount%3Fx%3D/stop')
  await expect(getApplyTask('..')).rejects.toThrow('链接无效')
  expect(sent).toHaveLength(1)
})

it('closes through the desktop client what that client runs', async () => {
  vi.stubGlobal('vanduDesktop', desktop)
  desktop.applicationState.mockResolvedValue('active')
  result = task()
  await expect(closeApplyTask('t1')).rejects.toThrow('任务关闭尚未完成，请重试')
  result = task({ status: 'CLOSED' })
  expect((await closeApplyTask('t1')).status).toBe('CLOSED')
  expect(desktop.closeApplication).toHaveBeenCalledTimes(2)
  expect(sent.every(({ method }) => method === 'GET')).toBe(true)

  desktop.applicationState.mockResolvedValue(null)
  await closeApplyTask('t1')
  expect(sent.at(-1)).toMatchObject({ method: 'POST', path: '/apply/tasks/t1/close' })
})

it('names the desktop window after the edited job', async () => {
  vi.stubGlobal('vanduDesktop', desktop)
  result = task({ company: '', jobPosition: '产品经理' })
  await updateApplyTaskDetails('t1', { company: '', jobPosition: '产品经理' })
  expect(desktop.syncTitle).toHaveBeenLastCalledWith('t1', '产品经理')
})

it('tells whether a desktop task runs in another client', async () => {
  const own = { id: 't1', browserProvider: 'desktop' }
  expect(await isDesktopTaskElsewhere(own)).toBe(true)
  expect(await isDesktopTaskElsewhere({ ...own, browserProvider: 'huoshan' })).toBe(false)
  vi.stubGlobal('vanduDesktop', desktop)
  desktop.applicationState.mockResolvedValue('active')
  expect(await isDesktopTaskElsewhere(own)).toBe(false)
})
