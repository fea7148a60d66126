import { computed, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useTasksStore } from '@/web/features/tasks'
import { manualAttentionKind } from '@/web/model/applications/waiting-hint'

/** Whether the task on the page works again after its user has logged in or verified for it. */
export function useHandBack() {
  const store = useTasksStore()
  const route = useRoute()
  const waitedFor = shallowRef<string | null>(null)
  const handedBack = shallowRef<string | null>(null)

  watch(
    () => {
      const { id, status, attention } = store.activeTask ?? {}
      return { id, status, asksForUser: manualAttentionKind(attention) !== null }
    },
    ({ id = null, status, asksForUser }, before) => {
      if (id !== (before?.id ?? null)) waitedFor.value = handedBack.value = null
      if (status === 'IDLE' && asksForUser) {
        waitedFor.value = id
        handedBack.value = null
      } else if (status === 'RUNNING' && id !== null && waitedFor.value === id) {
        handedBack.value = id
        waitedFor.value = null
      }
    },
    { immediate: true },
  )

  return computed(() => {
    const task = store.activeTask
    const isShown = route.name === 'apply-detail' && route.params['id'] === task?.id
    return isShown && task?.status === 'RUNNING' && handedBack.value === task.id
  })
}
