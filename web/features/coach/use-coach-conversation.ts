import { useEventListener } from '@vueuse/core'
import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { SseService } from '@/web/core/events/event-stream'
import { onPush } from '@/web/core/events/on-push'
import { failureText, showFailure } from '@/web/core/failure'
import { createFence, type StillCurrent } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import { usePoller } from '@/web/core/use-poller'
import { useProfileStore } from '@/web/features/profiles'
import { dedupeTaskMessages, mergeStreamDelta, type StreamDraft } from '@/web/features/tasks'
import type { CoachSession } from '@/web/model/agents/coach'
import type { TaskMessage } from '@/web/model/applications/task-message'
import { coachPushes } from '@/web/model/calls/coach'
import { coachApi } from './coach-api'

const KEPT = '旧记录保留在对话历史中。'
const IDLE = `上一段对话已闲置 5 小时，已为你开启新对话。${KEPT}`
const IDLE_SENT = `上一段对话已闲置 5 小时，这条消息已发送到新对话。${KEPT}`
const MOVED = `已切换到最新对话，${KEPT}`
const LOOK_EVERY = 6000

/** By the server's clock alone: the one here may be wrong. */
const wasOver = ({ expiresAt }: CoachSession, { updatedAt }: CoachSession) =>
  !!expiresAt && expiresAt <= updatedAt

/** The conversation that is shown, as the server has it. `isSeen`: somebody may be looking. */
export function useCoachConversation(isSeen: () => boolean) {
  const user = useUserStore()
  const profiles = useProfileStore()

  /** Null: the account's current one, as the server decides. */
  const chosenId = shallowRef<string | null>(null)
  const session = shallowRef<CoachSession | null>(null)
  const messages = shallowRef<TaskMessage[]>([])
  const stream = shallowRef<StreamDraft | null>(null)
  const hasOlder = ref(false)
  const loading = ref(true)
  const loadingOlder = ref(false)
  const loadError = ref('')
  const notice = ref('')
  const fence = createFence(() => user.account)
  let isRefreshing: StillCurrent | null = null
  let oldestId: string | undefined

  function take(record: CoachSession): void {
    const shown = session.value
    if (shown?.id === record.id && record.updatedAt < shown.updatedAt) return
    session.value = record
    if (record.status === 'RUNNING') return
    stream.value = null
    // The turn may have changed them.
    if (shown?.status === 'RUNNING') void profiles.fetchProfiles()
  }

  function empty(): void {
    messages.value = []
    stream.value = null
    oldestId = undefined
    hasOlder.value = false
  }

  /** `isAsked`: the user waits for it and learns of a failure. */
  async function refresh(isAsked = false): Promise<void> {
    if (isRefreshing?.()) return
    const current = fence.join()
    isRefreshing = current
    try {
      const query = chosenId.value ? { sessionId: chosenId.value } : {}
      const page = await coachApi.messages({ query }, { silent: true })
      if (!current()) return
      const shown = session.value
      const isMoved = shown !== null && shown.id !== page.session.id
      if (isMoved) {
        empty()
        notice.value = wasOver(shown, page.session) ? IDLE : MOVED
      }
      take(page.session)
      messages.value = dedupeTaskMessages([...messages.value, ...page.messages])
      if (isAsked || isMoved || oldestId === undefined) {
        hasOlder.value = page.hasMore
        oldestId = page.messages[0]?.id
      }
      loadError.value = ''
    } catch (error) {
      if (isAsked && current()) loadError.value = failureText(error, '对话加载失败')
    } finally {
      if (current()) {
        isRefreshing = null
        loading.value = false
      }
    }
  }

  function open(id: string | null): void {
    chosenId.value = id
    fence.enter()
    session.value = null
    empty()
    loading.value = true
    loadingOlder.value = false
    loadError.value = ''
    notice.value = ''
    void refresh(true)
  }

  async function loadOlder(): Promise<void> {
    const shown = session.value
    if (!oldestId || !shown || loadingOlder.value) return
    const current = fence.join()
    loadingOlder.value = true
    try {
      const query = { before: oldestId, sessionId: shown.id }
      const page = await coachApi.messages({ query })
      if (!current() || session.value?.id !== shown.id) return
      messages.value = dedupeTaskMessages([...page.messages, ...messages.value])
      hasOlder.value = page.hasMore
      oldestId = page.messages[0]?.id
    } catch (error) {
      showFailure(error, '更早的消息加载失败，请重试')
    } finally {
      if (current()) loadingOlder.value = false
    }
  }

  /** The server has taken a message: what was asked before it says nothing new. */
  function follow(record: CoachSession): void {
    if (record.id !== session.value?.id) {
      open(record.id)
      notice.value = IDLE_SENT
      return
    }
    fence.enter()
    loadingOlder.value = false
    take(record)
    void refresh()
  }

  const isShown = (id: string) => id === session.value?.id
  const stopListening = [
    onPush(coachPushes.message, (message) => {
      if (!isShown(message.taskId)) return
      messages.value = dedupeTaskMessages([...messages.value, message])
      if (message.role === 'assistant' && message.type === 'text') stream.value = null
    }),
    onPush(coachPushes.messageDelta, (piece) => {
      if (isShown(piece.taskId)) stream.value = mergeStreamDelta(stream.value, piece)
    }),
    onPush(coachPushes.update, (record) => {
      if (!isShown(record.id)) return
      take(record)
      void refresh()
    }),
    SseService.on('open', () => void refresh()),
  ]
  onScopeDispose(() => {
    fence.enter()
    for (const stop of stopListening) stop()
  })

  const isLookedAt = () => isSeen() && document.visibilityState === 'visible'
  const lookAgain = () => (isLookedAt() ? refresh() : undefined)
  usePoller(lookAgain, { every: LOOK_EVERY }).start()
  watch(isSeen, lookAgain)
  useEventListener(document, 'visibilitychange', lookAgain)
  watch(
    () => user.account,
    () => open(null),
    { immediate: true },
  )

  return {
    session,
    messages,
    stream,
    hasOlder,
    loading,
    loadingOlder,
    loadError,
    notice,
    take,
    refresh,
    open,
    loadOlder,
    follow,
    /** Until another conversation, or another account, is shown. */
    whileShown: () => fence.join(),
  }
}
