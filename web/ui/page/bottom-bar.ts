import { onScopeDispose, readonly, ref } from 'vue'

const bars = ref(0)

/**
 * For a page that is operated at its lower edge: a conversation with its composer, a form with its
 * save button. Messages come from above there; over the bar they would lie on the newest content.
 */
export function keepMessagesOffBottom(): void {
  bars.value += 1
  onScopeDispose(() => (bars.value -= 1))
}

export const bottomBars = readonly(bars)
