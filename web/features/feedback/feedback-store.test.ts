import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import type { FeedbackThread } from '@/web/model/accounts/feedback'
import { useFeedbackStore } from './feedback-store'
import { useFeedbackForm } from './use-feedback-form'

const thread = (id: number, more: Partial<FeedbackThread> = {}): FeedbackThread => ({
  id,
  content: '看不清',
  status: 'open',
  messages: [],
  unread: false,
  createdAt: '2026-01-01T00:00:00Z',
  ...more,
})

let items: FeedbackThread[] = []
const sent: string[] = []

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  sent.length = 0
  fakeNetwork(({ method, path }) => {
    sent.push(`${method} ${path}`)
    return answered(path === '/feedback/mine' ? { items } : null)
  })
})

it('marks an answer read when its thread is on the screen, else has it announced', async () => {
  items = [thread(2), thread(1)]
  const store = useFeedbackStore()
  await store.openInbox(1)
  expect(store.handleReplied(thread(1, { unread: true }))).toBe(false)
  await vi.waitFor(() => expect(store.unreadCount).toBe(0))
  expect(sent).toContain('POST /feedback/1/read')

  expect(store.handleReplied(thread(2, { unread: true }))).toBe(true)
  expect(store.handleReplied(thread(3, { unread: true }))).toBe(true)
  expect(store.items.map(({ id }) => id)).toEqual([3, 2, 1])
  expect(store.unreadCount).toBe(2)
})

it('keeps an answer that came while the list was loading', async () => {
  items = [thread(1)]
  const store = useFeedbackStore()
  const loading = store.fetchMine()
  store.handleReplied(thread(1, { unread: true }))
  await loading
  expect(store.unreadCount).toBe(1)
})

it('opens with its load error, and shows nothing of one login under the next', async () => {
  items = [thread(1)]
  const store = useFeedbackStore()
  await store.openInbox()
  expect(store.items).toHaveLength(1)
  useUserStore().setToken('other')
  expect(store).toMatchObject({ items: [], inboxOpen: false })

  fakeNetwork(() => refused(403, { message: '暂不可用' }))
  await store.openInbox(1)
  expect(store).toMatchObject({ inboxOpen: true, loadError: true, loading: false, activeId: null })
})

it('keeps a letter that was on its way from the next login', async () => {
  fakeNetwork(() => answered({ id: 7 }))
  const { draft, submit } = useFeedbackForm()
  draft.content = '只有我能看到'
  const sending = submit()
  useUserStore().setToken('other')
  await sending
  expect(useFeedbackStore()).toMatchObject({ items: [], activeId: null })
})
