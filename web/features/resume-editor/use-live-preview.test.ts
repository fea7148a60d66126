import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import type { RenderResult, ResumeRenderClient } from '@/web/resume-renderer'
import { useLivePreview } from './use-live-preview'
import { blankResume } from './use-resume-source'

vi.mock('@/web/core/tracking/use-tracking', () => ({
  useTracking: () => ({ track: async () => null }),
}))

const shown = ({ result }: ReturnType<typeof useLivePreview>) =>
  (result.value?.blob as File | undefined)?.name
const answers: { settle: (name: string) => void; fail: (error: Error) => void }[] = []
const close = vi.fn<() => void>()
const createClient = vi.fn<() => ResumeRenderClient>(() => ({
  close,
  render: () =>
    new Promise<RenderResult>((resolve, fail) => {
      answers.push({
        settle: (name) => resolve({ blob: new File([], name) } as unknown as RenderResult),
        fail,
      })
    }),
}))

let scope: ReturnType<typeof effectScope>
function start() {
  const document = ref(blankResume())
  scope = effectScope()
  const preview = scope.run(() => useLivePreview(document, createClient))!
  const type = async (name: string) => {
    document.value.basics.name = name
    await nextTick()
  }
  const isCurrent = () => preview.renderedRevision.value === preview.revision.value
  return { preview, type, isCurrent }
}

beforeEach(() => {
  setActivePinia(createPinia())
  vi.useFakeTimers()
  vi.clearAllMocks()
  answers.length = 0
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

it('prints once after a pause, and knows from the first key that the page is old', async () => {
  const { preview, type, isCurrent } = start()
  void preview.render()
  answers[0]!.settle('')
  await vi.advanceTimersByTimeAsync(0)
  expect(isCurrent()).toBe(true)
  await type('李')
  expect(isCurrent()).toBe(false)
  await vi.advanceTimersByTimeAsync(200)
  await type('李雷')
  await vi.advanceTimersByTimeAsync(249)
  expect(answers).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(answers).toHaveLength(2)
  answers[1]!.settle('李雷')
  await vi.advanceTimersByTimeAsync(0)
  expect([isCurrent(), shown(preview)]).toEqual([true, '李雷'])
})

it('drops what a newer render has overtaken, whatever became of it', async () => {
  const { preview } = start()
  void preview.render()
  void preview.render()
  answers[1]!.settle('new')
  answers[0]!.fail(new Error('old'))
  await vi.advanceTimersByTimeAsync(0)
  expect([shown(preview), preview.error.value]).toEqual(['new', ''])
})

it('keeps the last page after a failure and begins with a new worker', async () => {
  const { preview, type } = start()
  void preview.render()
  answers[0]!.settle('first')
  await vi.advanceTimersByTimeAsync(0)
  void preview.render()
  answers[1]!.fail(new Error('排版超时，请精简内容后重试'))
  await vi.advanceTimersByTimeAsync(0)
  expect(shown(preview)).toBe('first')
  expect(preview.error.value).toBe('排版超时，请精简内容后重试')
  expect(close).toHaveBeenCalledOnce()
  await type('李雷')
  await vi.advanceTimersByTimeAsync(250)
  expect(createClient).toHaveBeenCalledTimes(2)
  expect(preview.error.value).toBe('')
})
