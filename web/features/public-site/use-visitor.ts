import { useMounted } from '@vueuse/core'
import { computed } from 'vue'
import { useRoute } from 'vue-router'
import { useUserStore } from '@/web/core/session/user-store'

/**
 * Public pages are delivered alike to everybody, and the application takes them over as they came.
 * What they show of this visitor, and of their address's query, comes right after.
 */
export function useVisitor() {
  const isMounted = useMounted()
  const route = useRoute()
  const user = useUserStore()
  return {
    isLoggedIn: computed(() => isMounted.value && user.isLoggedIn),
    query: computed(() => (isMounted.value ? route.query : {})),
  }
}
