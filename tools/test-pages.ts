import { disableAutoUnmount, enableAutoUnmount } from '@vue/test-utils'
import { afterAll, afterEach, vi } from 'vitest'

// Test files share a process and a window, or each would load Vue and the window's classes anew,
// which takes eight times as long. So each begins with new modules of ours and nothing of the last.
vi.resetModules()
vi.useRealTimers()
vi.unstubAllGlobals()
vi.restoreAllMocks()
localStorage.clear()
sessionStorage.clear()
history.replaceState(null, '', '/')
document.body.replaceChildren()

disableAutoUnmount()
enableAutoUnmount(afterEach)

for (const target of [window, document]) {
  const listen = target.addEventListener.bind(target)
  const listened: (() => void)[] = []
  target.addEventListener = (
    type: string,
    listener: EventListenerOrEventListenerObject,
    options?: boolean | AddEventListenerOptions,
  ) => {
    listened.push(() => target.removeEventListener(type, listener, options))
    listen(type, listener, options)
  }
  afterAll(() => {
    for (const forget of listened) forget()
    target.addEventListener = listen
  })
}
