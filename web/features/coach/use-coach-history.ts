import { onScopeDispose, ref, shallowRef } from 'vue'
import { onPush } from '@/web/core/events/on-push'
import { failureText } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import type { CoachSession } from '@/web/model/agents/coach'
import { coachPushes } from '@/web/model/calls/coach'
import { coachApi } from './coach-api'

/** The user's earlier conversations, page by page. */
export function useCoachHistory() {
  const sessions = shallowRef<CoachSession[]>([])
  const hasMore = ref(false)
  const loading = ref(false)
  const loadError = ref('')
  const fence = createFence()

  async function load(isFurther = false): Promise<void> {
    const current = fence.enter()
    loading.value = true
    loadError.value = ''
    try {
      const known = isFurther ? sessions.value : []
      const before = known.at(-1)?.id
      const page = await coachApi.sessions({ query: before ? { before } : {} }, { silent: true })
      if (!current()) return
      const byId = new Map([...known, ...page.sessions].map((session) => [session.id, session]))
      sessions.value = [...byId.values()]
      hasMore.value = page.hasMore
    } catch (error) {
      if (current()) loadError.value = failureText(error, '历史加载失败')
    } finally {
      if (current()) loading.value = false
    }
  }

  /** A version that is no older takes the place of the listed one. */
  function replace(session: CoachSession): void {
    sessions.value = sessions.value.map((known) =>
      known.id === session.id && known.updatedAt <= session.updatedAt ? session : known,
    )
  }

  const stopListening = onPush(coachPushes.update, replace)
  onScopeDispose(() => {
    fence.enter()
    stopListening()
  })
  void load()

  return {
    sessions,
    hasMore,
    loading,
    loadError,
    load,
    async rename(id: string, title: string): Promise<CoachSession> {
      const renamed = await coachApi.rename({ id, body: { title } }, { silent: true })
      replace(renamed)
      return renamed
    },
  }
}
