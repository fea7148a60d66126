import { ref } from 'vue'
import { bridgeErrorMessage } from '@/web/features/tasks'
import { toast } from '@/web/ui/toast'
import type { ClosingChoice, ClosingParts } from './close-applications'

/** Closes what the user has chosen, one run at a time. */
export function useClosing(parts: Omit<ClosingParts, 'noteProgress'>) {
  const isClosing = ref(false)
  const closingIds = ref<readonly string[]>([])
  const noteProgress = (ids: readonly string[]) => void (closingIds.value = ids)

  async function close(choice: ClosingChoice): Promise<void> {
    if (isClosing.value) return
    isClosing.value = true
    try {
      const { closeApplications } = await import('./close-applications')
      await closeApplications(choice, { ...parts, noteProgress })
    } catch (error) {
      toast.error('关闭任务失败', { description: bridgeErrorMessage(error) })
    } finally {
      noteProgress([])
      isClosing.value = false
    }
  }

  return { isClosing, closingIds, close }
}
