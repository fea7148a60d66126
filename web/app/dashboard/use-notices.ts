import { computed, onScopeDispose, shallowRef } from 'vue'
import { apiOf } from '@/web/core/api/calls'
import { onPush } from '@/web/core/events/on-push'
import type { UserNotice } from '@/web/model/accounts/notice'
import { noticeCalls, noticePushes } from '@/web/model/calls/notices'
import { useGoodMoment } from '@/web/ui/good-moment'

const noticeApi = apiOf(noticeCalls)

/**
 * The operator's notices, one after the other; each comes back until it was dismissed. `isHeldUp`:
 * something else comes first.
 */
export function useNotices(isHeldUp: () => boolean) {
  const queue = shallowRef<UserNotice[]>([])

  function add(notice: UserNotice): void {
    if (queue.value.some(({ id }) => id === notice.id)) return
    queue.value = [...queue.value, notice]
  }

  function dismiss(): void {
    const [shown, ...others] = queue.value
    if (!shown) return
    queue.value = others
    noticeApi.markRead({ id: shown.id }, { silent: true }).catch(() => {})
  }

  onScopeDispose(onPush(noticePushes.created, add))
  noticeApi
    .unread({}, { silent: true })
    .then(({ items }) => items.forEach(add))
    .catch(() => {})

  const mayShow = useGoodMoment(() => queue.value.length > 0 && !isHeldUp())
  return {
    shown: computed(() => (mayShow.value ? queue.value[0] : undefined)),
    waiting: computed(() => Math.max(0, queue.value.length - 1)),
    dismiss,
  }
}
