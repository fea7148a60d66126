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

type Listening = [string, EventListenerOrEventListenerObject, (boolean | AddEventListenerOptions)?]
for (const target of [window, document]) {
  const listened: Listening[] = []
  const listen = target.addEventListener
  target.addEventListener = (...given: Listening) => {
    listened.push(given)
    listen.apply(target, given)
  }
  afterAll(() => {
    for (const [type, listener, options] of listened) {
      target.removeEventListener(type, listener, options)
    }
    target.addEventListener = listen
  })
}
