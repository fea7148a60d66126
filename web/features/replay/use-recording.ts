import { ref, shallowRef, watch } from 'vue'
import { failureText } from '@/web/core/failure'
import { createFence, type StillCurrent } from '@/web/core/fence'
import { usePoller } from '@/web/core/use-poller'
import type { PixelCapture, TaskRecording } from '@/web/model/browsers/recording'
import type { ReplayEventsPage } from '@/web/model/browsers/replay'

const READ_ON_EVERY = 5000

export interface RecordingParts {
  /** Whose recording it is: another one begins from the start. */
  id: () => string
  readPage: (id: string, cursor: number) => Promise<ReplayEventsPage>
  /** Somebody looks at it. */
  isShown: () => boolean
  /** What is recorded has ended. */
  isOver: () => boolean
}

/**
 * Reads a recording while it is shown, and reads on where it stopped for as long as it grows. Only
 * the first time counts as `loading`: the standing replay takes up what comes later.
 */
export function useRecording({ id, readPage, isShown, isOver }: RecordingParts) {
  const recording = shallowRef<TaskRecording | null>(null)
  const loading = ref(false)
  const error = ref('')
  const fence = createFence(id)
  let cursor = 0
  let isComplete = false

  function append(pages: readonly ReplayEventsPage[]): void {
    const { total, startedAt, endedAt, status } = pages.at(-1)!
    const known = recording.value
    const fresh = pages.flatMap(({ events }) => events)
    const freshPixels = pages.flatMap(({ pixels }) => pixels as PixelCapture[])
    const isNews = fresh.length > 0 || freshPixels.length > 0 || known?.manifest.status !== status
    if (total === 0 || !isNews) return
    const events = [...(known?.events ?? []), ...fresh]
    const owner = id()
    recording.value = {
      taskId: owner,
      createdAt: known?.createdAt ?? new Date(),
      manifestPath: `recording/${owner}`,
      manifest: {
        taskId: owner,
        sessionId: owner,
        segment: '',
        status,
        startedAt: startedAt ?? '',
        endedAt: endedAt ?? '',
        chunks: [],
        summary: { eventCount: events.length, chunkCount: total, compressedBytes: 0 },
      },
      events,
      pixels: [...(known?.pixels ?? []), ...freshPixels],
    }
  }

  async function readOn(current: StillCurrent): Promise<void> {
    const wasOver = isOver()
    const pages: ReplayEventsPage[] = []
    let at = cursor
    for (;;) {
      const page = await readPage(id(), at)
      if (!current()) return
      pages.push(page)
      if (page.nextCursor <= at) break
      at = page.nextCursor
      if (at >= page.total) break
    }
    cursor = at
    isComplete = wasOver && pages.at(-1)!.status !== 'recording'
    append(pages)
  }

  async function look(): Promise<void> {
    const current = fence.enter()
    try {
      await readOn(current)
      if (current()) error.value = ''
    } catch (failure) {
      // A standing replay stays; what is missing comes with the next look.
      if (current() && !recording.value) error.value = failureText(failure, '加载任务回放失败')
    }
    if (current()) loading.value = false
  }

  const poller = usePoller(() => look().then(() => isComplete), {
    every: READ_ON_EVERY,
    immediate: true,
  })

  /** Looks now, and tells of it as long as there is nothing to show. */
  function load(): void {
    loading.value = !recording.value
    poller.start()
  }

  watch(
    [id, isShown],
    ([owner, shown], [before]) => {
      if (owner !== before) {
        cursor = 0
        isComplete = false
        recording.value = null
        loading.value = false
        error.value = ''
      }
      if (!shown) poller.stop()
      else if (!isComplete) load()
    },
    { immediate: true },
  )

  return { recording, loading, error, load }
}
