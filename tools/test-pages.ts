import { disableAutoUnmount, enableAutoUnmount } from '@vue/test-utils'
import { afterAll, afterEach } from 'vitest'

// The files share a window, too.
endTimers()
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

/** What an earlier file left to happen, such as a second try at a request, would reach the next. */
function endTimers(): void {
  const shared = globalThis as { openTimers?: Set<NodeJS.Timeout> }
  const open = (shared.openTimers ??= watchTimers())
  for (const timer of open) clearTimeout(timer)
  open.clear()
}

function watchTimers() {
  const open = new Set<NodeJS.Timeout>()
  const watch = <Start extends (...given: never[]) => unknown>(start: Start) =>
    new Proxy(start, {
      apply(_, self, given) {
        const timer = Reflect.apply(start, self, given)
        open.add(timer as NodeJS.Timeout)
        return timer
      },
    })
  globalThis.setTimeout = watch(setTimeout)
  globalThis.setInterval = watch(setInterval)
  return open
}
