import { useEventListener } from '@vueuse/core'
import { effectScope, watch } from 'vue'
import { apiClient } from '@/web/core/api/api-client'
import { storedToken } from '@/web/core/session/login-token'
import { useUserStore } from '@/web/core/session/user-store'
import { jobCalls } from '@/web/model/calls/jobs'
import type { RecommendationEvent } from '@/web/model/jobs/recommendation'
import {
  createRecommendationEventQueue,
  type Identity,
  type RecommendationEventQueue,
} from './recommendation-queue'

async function send(event: RecommendationEvent, { token }: Identity, signal: AbortSignal) {
  const options = { signal, timeout: 10_000, silent: true, expectedToken: token }
  const reply = await apiClient.post(jobCalls.reportRecommendation.path, event, options)
  if (reply.success !== true) throw new Error('行为事件未确认保存')
}

function findIdentity(): Identity | null {
  const { token, userInfo } = useUserStore()
  return token && userInfo && token === storedToken() ? { uid: userInfo.uid, token } : null
}

/** Lives as long as the page. */
function openQueue(): RecommendationEventQueue {
  const queue = createRecommendationEventQueue({
    identity: findIdentity,
    canSend: () => navigator.onLine,
    send,
    onDrop({ event, runId, jobId }, reason, attempts) {
      console.warn('推荐行为上报丢弃', { event, runId, jobId, reason, attempts })
    },
  })
  const user = useUserStore()
  effectScope(true).run(() => {
    // At once: nothing of one login may wait for the next.
    watch([() => user.token, () => user.userInfo?.uid], () => queue.flush(), { flush: 'sync' })
    useEventListener(window, 'storage', () => queue.flush())
    useEventListener(window, 'online', () => queue.flush({ force: true }))
    useEventListener(document, 'visibilitychange', () => {
      if (document.visibilityState === 'visible') queue.flush({ force: true })
    })
  })
  return queue
}

let queue: RecommendationEventQueue | undefined

/** Reports, in its own time, what the user did with a recommended job. */
export function trackRecommendationEvent(event: RecommendationEvent): void {
  queue ??= openQueue()
  queue.enqueue(event)
}
