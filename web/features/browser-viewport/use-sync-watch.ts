import { onScopeDispose, watch } from 'vue'
import type { BrowserStream } from '@/web/features/browser-stream'
import type { PageControl } from './use-page-control'

const PATIENCE = 2_500
const ATTEMPTS = 2

/** Connects anew when the page has changed and no picture of the new one comes. */
export function useSyncWatch(
  stream: BrowserStream,
  { page, canInteract, isInStep, isNavigating }: PageControl,
): void {
  let attempts = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  const isStuck = () =>
    canInteract.value && !isInStep.value && !isNavigating.value && !stream.alert.value

  function repair(): void {
    if (!isStuck()) return
    if (attempts >= ATTEMPTS) {
      stream.alert.value = '画面未能同步，请点击重新连接。'
      return
    }
    attempts++
    void stream.connect(true)
  }

  watch([isStuck, () => page.value?.pageToken], ([stuck]) => {
    clearTimeout(timer)
    if (stuck) timer = setTimeout(repair, PATIENCE)
  })
  watch(isInStep, (is) => {
    if (is) attempts = 0
  })
  onScopeDispose(() => clearTimeout(timer))
}
