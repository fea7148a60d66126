import { computed, ref, shallowRef, toValue, type MaybeRefOrGetter, watch } from 'vue'
import { tellInPlace } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import type { PositionStage } from '@/web/model/applications/position-stage'
import type { PositionTimelineEntry } from '@/web/model/applications/position-timeline'
import { positionTimelineApi } from './timeline-api'

export interface TimelineRange {
  positionId?: number | undefined
  status?: PositionStage | undefined
  query?: string | undefined
}

const PAGE_SIZE = 30

/** The timeline page by page. It begins anew whenever the range or the version changes. */
export function useTimeline(
  range: MaybeRefOrGetter<TimelineRange>,
  version: MaybeRefOrGetter<number>,
) {
  const user = useUserStore()
  const loads = createFence(() => user.account)
  const entries = shallowRef<PositionTimelineEntry[]>([])
  const total = ref(0)
  const page = ref(0)
  const loading = ref(false)
  const error = ref('')

  async function loadPage(wanted: number): Promise<void> {
    const current = loads.enter()
    loading.value = true
    error.value = ''
    try {
      const { positionId, status, query } = toValue(range)
      const read = await positionTimelineApi.list({
        query: {
          ...(positionId && { positionId }),
          ...(status && { status }),
          ...(query?.trim() && { query: query.trim() }),
          page: wanted,
          pageSize: PAGE_SIZE,
        },
      })
      if (!current()) return
      entries.value = wanted === 1 ? read.items : [...entries.value, ...read.items]
      total.value = read.total
      page.value = wanted
    } catch (failure) {
      if (current()) error.value = tellInPlace(failure, '时间线读取失败，请重试。')
    } finally {
      if (current()) loading.value = false
    }
  }

  watch([() => JSON.stringify(toValue(range)), () => toValue(version)], () => loadPage(1), {
    immediate: true,
  })

  return {
    entries,
    total,
    loading,
    error,
    hasMore: computed(() => entries.value.length < total.value),
    reload: () => loadPage(1),
    loadMore: () => loadPage(page.value + 1),
  }
}
