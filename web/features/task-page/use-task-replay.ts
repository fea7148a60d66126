import { useTimeoutFn } from '@vueuse/core'
import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { getTaskReplay, getTaskReplayChunks, useRecording } from '@/web/features/replay'
import type { TaskMessage } from '@/web/model/applications/task-message'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'

/** A recording may be stored a little after its task has ended. */
const LOOK_AGAIN_AFTER = 15_000

interface ReplayParts {
  taskId: () => string
  /** The task is known and has ended. */
  isOver: () => boolean
  isWanted: Ref<boolean>
  /** The pane beside the conversation can be seen. */
  isInView: () => boolean
}

/** The recorded browser of a task: there once the task has ended, before that on request. */
export function useTaskReplay({ taskId, isOver, isWanted, isInView }: ReplayParts) {
  const { track } = useTracking()
  /** Known of a task that has ended. */
  const hasRecording = ref<boolean | null>(null)
  const isShown = computed(() => (isOver() ? hasRecording.value !== false : isWanted.value))
  const activeMessage = shallowRef<TaskMessage | null>(null)

  const recorded = useRecording({
    id: taskId,
    readPage: getTaskReplayChunks,
    isShown: () => isShown.value && isInView(),
    isOver,
  })

  async function findRecording(): Promise<void> {
    const id = taskId()
    // When nobody knows, the replay itself says what is wrong.
    const found = await getTaskReplay(id).then(
      ({ recording }) => recording !== null,
      () => true,
    )
    if (id === taskId() && isOver()) hasRecording.value = found
  }
  const again = useTimeoutFn(findRecording, LOOK_AGAIN_AFTER, { immediate: false })

  watch(taskId, () => {
    isWanted.value = false
    hasRecording.value = null
  })
  watch(
    () => isOver() && taskId(),
    async (endedId) => {
      again.stop()
      if (endedId === false) return
      await findRecording()
      if (hasRecording.value === false) again.start()
    },
    { immediate: true },
  )
  watch(isShown, (shown) => {
    if (!shown) activeMessage.value = null
  })

  return {
    ...recorded,
    isShown,
    activeMessage,
    noteSeek(source: string): void {
      const eventType = TrackingEventType.APPLICATION_REPLAY_SEEK
      void track({ eventType, metadata: { taskId: taskId(), source } })
    },
    noteFilter(userOnly: boolean): void {
      const eventType = TrackingEventType.APPLICATION_REPLAY_FILTER
      void track({ eventType, metadata: { taskId: taskId(), userOnly } })
    },
  }
}
