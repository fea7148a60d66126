import { expect, it, test } from 'vitest'
import { completeTask, DIRECT_BRIEF } from '@/src/main/tasks'
import { emptyState, signIn } from '@/src/main/tasks/testing'
import { openApplicationsOf, position } from './testing'

const open = () => openApplicationsOf(emptyState(7))
const batch = { urls: ['https://a.example/1'], profile: '', limit: 2, start: false }

test('each link that nobody works on becomes one application, which starts with the typed résumé', async () => {
  const { startBatch, known, makeTask, tasks, write, state } = open()
  known.positions = { items: [position(5, 'https://a.example/1')], total: 1 }
  makeTask({ url: 'https://login.example/', applicationUrl: 'https://b.example/1' })
  completeTask(makeTask({ url: 'https://c.example/1' }))
  const urls = ['a.example/1', 'b.example/1', 'c.example/1', 'a.example/2', 'a.example/1']
  await startBatch({
    ...batch,
    urls: urls.map((url) => `https://${url}`),
    profile: '林一舟',
    start: true,
  })
  const brief = { text: DIRECT_BRIEF, brief: true, profile: '林一舟', profileId: 3 }
  const made = { ownerUid: 7, status: 'queued', profileSource: 'manual', pending: [brief] }
  expect(tasks().slice(2)).toMatchObject([
    { ...made, initialUrl: 'https://a.example/1', positionId: 5, title: '青禾科技 · 前端开发' },
    { ...made, initialUrl: 'https://c.example/1', positionId: 90 },
    { ...made, initialUrl: 'https://a.example/2', positionId: 90 },
  ])
  expect(write.mock.calls.map(([{ body }]) => body)).toMatchObject([
    { title: '官网网申', companyName: 'c.example', source: 'manual' },
    { title: '官网网申', companyName: 'a.example', source: 'manual' },
  ])
  expect(state.preferences.maxConcurrent).toBe(2)
})

test('without a text the applications rest with the chosen profile', async () => {
  const { startBatch, tasks } = open()
  await startBatch(batch)
  expect(tasks()).toMatchObject([
    { status: 'idle', pending: [], profile: '线上档案', profileId: 3, profileSource: 'selected' },
  ])
  await expect(startBatch(batch)).rejects.toThrow('这些链接已有本地投递任务')
})

test('another account ends the batch; what was made before goes on', async () => {
  const { startBatch, tasks, write, state } = open()
  const urls = ['https://a.example/1', 'https://b.example/1']
  write.mockImplementation(async ({ body }) => {
    if (write.mock.calls.length === 2) signIn(state, 8)
    return { ...position(9, ''), ...(body as object) }
  })
  await expect(startBatch({ ...batch, urls, profile: '林一舟', start: true })).rejects.toThrow(
    '登录账户已经变化，请重新建立队列',
  )
  expect(tasks()).toMatchObject([{ ownerUid: 7, status: 'queued' }])
})

const links = (count: number) => Array.from({ length: count }, (_, at) => `https://a.example/${at}`)
it.each([
  [{ urls: [] }, '每批可建立 1–20 个任务'],
  [{ urls: links(21) }, '每批可建立 1–20 个任务'],
  [{ urls: [...links(2), 'ftp://a.example/'] }, '只能在浏览器中打开 HTTP(S) 网站'],
  [{ profile: 'x'.repeat(100_001) }, '简历资料无效'],
])('a batch that makes no sense leaves nothing: %#', async (given, text) => {
  const { startBatch, tasks } = open()
  await expect(startBatch({ ...batch, ...given })).rejects.toThrow(text)
  expect(tasks()).toEqual([])
  await startBatch({ ...batch, urls: links(20) })
  expect(tasks()).toHaveLength(20)
})
