import { computed, onScopeDispose, type Ref, ref, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { parseSeoJobIds, validateSelectedJobs } from '@/web/core/entry/job-selection'
import { failureText } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import { getJobDetail } from '@/web/features/jobs'
import type { HallJobDetail } from '@/web/model/jobs/hall-job'

const readJob = (id: number) =>
  getJobDetail(id).catch((cause: unknown) => {
    throw new Error(`岗位 ${id} 暂时无法读取，请重试`, { cause })
  })

/** Jobs chosen in the job hall or on the public site: their official links fill the paste box. */
export function useSelectedJobs(text: Ref<string>) {
  const route = useRoute()
  const router = useRouter()
  const user = useUserStore()
  const jobs = shallowRef<HallJobDetail[]>([])
  const loading = ref(false)
  const error = ref('')
  const isGiven = computed(() => route.query['jobIds'] !== undefined)

  const reads = createFence(() => user.account)
  onScopeDispose(() => void reads.enter())

  async function read(ids: unknown): Promise<void> {
    const current = reads.enter()
    jobs.value = []
    error.value = ''
    loading.value = ids !== undefined
    if (ids === undefined) return
    text.value = ''
    try {
      const found = await validateSelectedJobs(parseSeoJobIds(ids), readJob)
      if (!current()) return
      jobs.value = found
      text.value = found.map(({ url }) => url).join('\n')
    } catch (failure) {
      if (current()) error.value = failureText(failure, '岗位读取失败，请返回岗位页重新选择')
    } finally {
      if (current()) loading.value = false
    }
  }
  watch(() => route.query['jobIds'], read, { immediate: true })

  /** Once they are started: the way back must not bring their links again. */
  async function forget(): Promise<void> {
    const { jobIds: _, ...query } = route.query
    await router.replace({ query })
  }

  return { isGiven, jobs, loading, error, forget }
}
