import { beforeEach, expect, it } from 'vitest'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import { collectAccount } from './account-export'

const time = '2027-01-01T00:00:00.000Z'
const task = (id: number) => ({
  id: `task-${id}`,
  uid: 7,
  status: 'RUNNING',
  pendingSubmission: null,
  attention: null,
  viewUrl: 'https://browser.example/open-to-all',
  createdAt: time,
  updatedAt: time,
})
const message = (id: number) => ({
  id: `message-${id}`,
  taskId: 'talk',
  turn: 1,
  seq: id,
  role: 'user',
  type: 'text',
  content: { type: 'text', text: '你好' },
  createdAt: time,
})
const talk = { id: 'talk', title: '秋招', status: 'IDLE', createdAt: time, updatedAt: time }

const answers: Record<string, (query: URLSearchParams) => unknown> = {
  '/user/info': () => ({ user: { uid: 7 } }),
  '/apply/tasks': (query) => {
    const [page, pageSize] = [Number(query.get('page')), Number(query.get('pageSize'))]
    const all = Array.from({ length: pageSize + 1 }, (_, id) => task(id))
    const items = all.slice((page - 1) * pageSize, page * pageSize)
    return { items, total: all.length, page, pageSize, totalPages: 2 }
  },
  '/reports': () => ({ items: [], total: 0 }),
  '/coach/sessions': () => ({ sessions: [talk], hasMore: false }),
  '/coach': (query) => ({
    session: talk,
    messages: query.has('before') ? [message(1)] : [message(2), message(3)],
    hasMore: !query.has('before'),
  }),
}

beforeEach(() =>
  fakeNetwork(({ path }) => {
    const { pathname, searchParams } = new URL(path, 'http://server')
    return answered(answers[pathname]?.(searchParams) ?? [])
  }),
)

it('takes along every page of an account, and no way into its browsers', async () => {
  const counts: string[] = []
  const account = await collectAccount((count, total) => counts.push(`${count}/${total}`))
  expect(account.account.uid).toBe(7)
  expect(account.applications).toHaveLength(101)
  expect(account.conversations[0]?.messages.map(({ id }) => id)).toEqual([
    'message-1',
    'message-2',
    'message-3',
  ])
  expect(counts.at(-1)).toBe('102/102')
  expect(JSON.stringify(account)).not.toContain('open-to-all')
})
