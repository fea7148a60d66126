import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { type RecordingParts, useRecording } from './use-recording'

const event = (timestamp: number) => ({ type: 3, timestamp })
let scope = effectScope()
beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

function recordingOf(chunks: object[][]) {
  const id = ref('t1')
  const isShown = ref(true)
  const isOver = ref(false)
  const readPage = vi.fn<RecordingParts['readPage']>(async (_id, cursor) => ({
    cursor,
    nextCursor: Math.min(cursor + 1, chunks.length),
    total: chunks.length,
    events: (chunks[cursor] ?? []) as Record<string, unknown>[],
    pixels: [],
    startedAt: null,
    endedAt: null,
    status: isOver.value ? 'completed' : 'recording',
  }))
  const recorded = scope.run(() =>
    useRecording({
      id: () => id.value,
      readPage,
      isShown: () => isShown.value,
      isOver: () => isOver.value,
    }),
  )!
  return { ...recorded, id, isShown, isOver, readPage }
}

it('reads on from where it stopped, quietly, until the recording is complete', async () => {
  const chunks = [[event(1)], [event(2)]]
  const { recording, loading, isOver, readPage } = recordingOf(chunks)
  expect(loading.value).toBe(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(loading.value).toBe(false)
  const { manifestPath, events } = recording.value!
  expect(events).toEqual([event(1), event(2)])

  chunks.push([event(3)])
  isOver.value = true
  vi.advanceTimersByTime(5000)
  expect(loading.value).toBe(false)
  await vi.advanceTimersByTimeAsync(0)
  expect(recording.value).toMatchObject({ manifestPath, events: [event(1), event(2), event(3)] })
  expect(recording.value!.events![0]).toBe(events![0])
  expect(readPage.mock.calls.map(([, cursor]) => cursor)).toEqual([0, 1, 2])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(readPage).toHaveBeenCalledTimes(3)
})

it('tells of a failure only while there is nothing to show, and tries again', async () => {
  const { recording, error, readPage, id } = recordingOf([[event(1)]])
  await vi.advanceTimersByTimeAsync(0)
  readPage.mockRejectedValueOnce(new Error('连接已断开'))
  id.value = 't2'
  await vi.advanceTimersByTimeAsync(0)
  expect(error.value).toBe('连接已断开')
  await vi.advanceTimersByTimeAsync(5000)
  expect(error.value).toBe('')
  readPage.mockRejectedValueOnce(new Error('连接已断开'))
  await vi.advanceTimersByTimeAsync(5000)
  expect(error.value).toBe('')
  expect(recording.value?.events).toHaveLength(1)
})
