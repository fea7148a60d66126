import { useEventListener } from '@vueuse/core'
import type { Ref } from 'vue'
import { keyAction } from './input-rules'
import type { PageControl } from './use-page-control'

const LONGEST_TEXT = 4000

/** Keys, typed and pasted text, which all pass through an unseen field of the page's own. */
export function useTyping(field: Readonly<Ref<HTMLTextAreaElement | null>>, control: PageControl) {
  function sendText(): void {
    const element = field.value
    const text = element?.value.slice(0, LONGEST_TEXT)
    if (!element || !text) return
    element.value = ''
    control.act({ type: 'text', text })
  }

  useEventListener(field, 'keydown', (event) => {
    if (!event.key || event.isComposing || !control.canInput.value) return
    const action = keyAction(event)
    if (!action) return
    event.preventDefault()
    control.act(action)
  })
  useEventListener(field, 'input', (event) => {
    // A word goes out once, when the input method is done with it.
    if (!event.isComposing) sendText()
  })
  useEventListener(field, 'compositionend', sendText)
}
