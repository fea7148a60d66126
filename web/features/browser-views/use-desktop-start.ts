import { ref, watch } from 'vue'
import { createFence } from '@/web/core/fence'

/** Starts a remote desktop when it is first wanted, once for each task. */
export function useDesktopStart(parts: {
  taskId: () => string
  isWanted: () => boolean
  hasAddress: () => boolean
  start: () => Promise<unknown>
  failed: () => void
}) {
  const { taskId, isWanted, hasAddress, start, failed } = parts
  const started = ref(false)
  const error = ref('')
  let isUnderWay = false
  const fence = createFence()

  async function begin(): Promise<void> {
    if (!isWanted() || started.value || isUnderWay) return
    const current = fence.enter()
    isUnderWay = true
    error.value = ''
    try {
      await start()
      if (current()) started.value = true
    } catch (failure) {
      if (!current()) return
      error.value = (failure instanceof Error && failure.message) || '远程桌面启动失败'
      failed()
    } finally {
      if (current()) isUnderWay = false
    }
  }

  watch([taskId, hasAddress], () => {
    fence.enter()
    isUnderWay = false
    started.value = false
    error.value = ''
    void begin()
  })
  watch(isWanted, () => void begin())

  return { started, error, begin }
}
