import type { Ref } from 'vue'

export type BrowserKey = 'address' | 'close'

const keys: Record<string, BrowserKey> = { KeyL: 'address', KeyW: 'close' }

/** The keys of browsers for a pane that shows one, wherever in it the keyboard is. */
export function useBrowserKeys(pane: Readonly<Ref<HTMLElement | null>>, closePage: () => void) {
  function press(key: BrowserKey): void {
    const address = pane.value?.querySelector('input')
    if (key === 'address') {
      address?.focus()
      address?.select()
    } else {
      closePage()
      // The next press finds its way, too.
      pane.value?.querySelector('button')?.focus()
    }
  }

  function onKeydown(event: KeyboardEvent): void {
    const key = keys[event.code]
    if (!key || !(event.ctrlKey || event.metaKey) || event.shiftKey || event.altKey) return
    event.preventDefault()
    if (!event.repeat) press(key)
  }
  return { press, onKeydown }
}
