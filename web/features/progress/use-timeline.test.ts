import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import { useTimeline } from './use-timeline'

const entry = (id: number) => ({
  id,
  positionId: 1,
  eventId: null,
  kind: 'NOTE',
  title: `${id}`,
  detail: null,
  status: null,
  subStatus: null,
  occurredAt: 0,
  createdAt: 0,
  source: 'manual',
  companyName: '青禾科技',
  positionTitle: '前端开发',
})
const all = Array.from({ length: 65 }, (_, id) => entry(id))

it('loads 65 entries as 30, 60, 65, and drops a page that a new search has overtaken', async () => {
  setActivePinia(createPinia())
  fakeNetwork(({ path }) => {
    const query = new URLSearchParams(path.split('?')[1])
    const [page, size] = [Number(query.get('page')), Number(query.get('pageSize'))]
    const found = query.has('query') ? all.slice(0, 1) : all
    const items = found.slice((page - 1) * size, page * size)
    return answered({ items, total: found.length, page, pageSize: size })
  })
  const query = ref('')
  const timeline = effectScope().run(() =>
    useTimeline(
      () => ({ query: query.value }),
      () => 0,
    ),
  )!
  await vi.waitFor(() => expect(timeline.entries.value).toHaveLength(30))
  await timeline.loadMore()
  expect(timeline.entries.value).toHaveLength(60)
  await timeline.loadMore()
  expect([timeline.entries.value.length, timeline.hasMore.value]).toEqual([65, false])

  const late = timeline.loadMore()
  query.value = '二面'
  await late
  await vi.waitFor(() => expect(timeline.loading.value).toBe(false))
  expect(timeline.entries.value).toHaveLength(1)
})
