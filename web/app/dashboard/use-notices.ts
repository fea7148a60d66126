import { computed, onScopeDispose, shallowRef } from 'vue'
import { z } from 'zod'
import { apiClient } from '@/web/core/api/api-client'
import { apiPath } from '@/web/core/api/api-path'
import { SseService } from '@/web/core/events/event-stream'
import { noticeChannel, noticeEvents, UserNotice } from '@/web/model/notice'

const UnreadNotices = z.object({ items: z.array(UserNotice) })

/** The operator's notices, one after the other; each comes back until it was dismissed. */
export function useNotices() {
  const queue = shallowRef<UserNotice[]>([])

  function add(notice: UserNotice): void {
    if (queue.value.some(({ id }) => id === notice.id)) return
    queue.value = [...queue.value, notice]
  }

  function dismiss(): void {
    const [shown, ...others] = queue.value
    if (!shown) return
    queue.value = others
    apiClient.post(apiPath`/notices/${shown.id}/read`, undefined, { silent: true }).catch(() => {})
  }

  const stop = SseService.subscribe(noticeChannel, noticeEvents.created, (payload) => {
    const notice = UserNotice.safeParse(payload)
    if (notice.success) add(notice.data)
  })
  onScopeDispose(stop)
  apiClient
    .get('/notices/unread', {}, { silent: true, result: UnreadNotices })
    .then(({ result }) => result.items.forEach(add))
    .catch(() => {})

  return {
    shown: computed(() => queue.value[0]),
    waiting: computed(() => Math.max(0, queue.value.length - 1)),
    dismiss,
  }
}
