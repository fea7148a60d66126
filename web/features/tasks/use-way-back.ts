import { computed } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { safeDashboardReturnPath } from './task-return'

/** The page that the user came from, else the list of tasks. */
export function useWayBack() {
  const route = useRoute()
  const router = useRouter()

  const returnPath = computed(() =>
    safeDashboardReturnPath(router.options.history.state['back'], route.fullPath),
  )
  const label = computed(() => {
    const page = returnPath.value === null ? null : router.resolve(returnPath.value)
    return !page || page.name === 'apply' ? '任务列表' : (page.meta.title ?? '上一页')
  })

  /** False on the list itself, when the user came from nowhere. */
  const leadsBack = computed(() => returnPath.value !== null || route.name !== 'apply')

  function goBack(): void {
    if (returnPath.value !== null) router.back()
    else void router.push({ name: 'apply' })
  }

  return { returnPath, label, leadsBack, goBack }
}
