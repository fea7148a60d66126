import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { failureText } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { getJobDetail } from '@/web/features/jobs'
import type { HallJobDetail } from '@/web/model/jobs/hall-job'

const MOST_KEPT = 12

/** The whole record of the job on show; the last dozen are kept. */
export function useJobDetail(jobId: () => number | undefined) {
  const detail = shallowRef<HallJobDetail | null>(null)
  const loading = ref(false)
  const error = ref('')
  const kept = new Map<number, HallJobDetail>()
  const loads = createFence()
  let request = new AbortController()

  function stop() {
    request.abort()
    request = new AbortController()
    detail.value = null
    loading.value = false
    error.value = ''
    return loads.enter()
  }

  function keep(record: HallJobDetail): void {
    kept.set(record.id, record)
    const [oldest] = kept.keys()
    if (kept.size > MOST_KEPT && oldest !== undefined) kept.delete(oldest)
  }

  async function loadJobDetail(): Promise<void> {
    const current = stop()
    const id = jobId()
    if (id === undefined) return
    detail.value = kept.get(id) ?? null
    if (detail.value) return
    loading.value = true
    try {
      const record = await getJobDetail(id, request.signal)
      if (!current()) return
      detail.value = record
      keep(record)
    } catch (failure) {
      if (current()) error.value = failureText(failure, '加载岗位详情失败')
    } finally {
      if (current()) loading.value = false
    }
  }

  watch(jobId, loadJobDetail, { immediate: true })
  onScopeDispose(stop)

  return { detail, loading, error, loadJobDetail }
}
