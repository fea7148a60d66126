import { onScopeDispose, readonly, ref, watch } from 'vue'

const bars = ref(0)

/**
 * For a page that is operated at its lower edge: a conversation with its composer, a form with its
 * save button. Messages come from above there; over the bar they would lie on the newest content.
 * `isShown`: for one that comes and goes.
 */
export function keepMessagesOffBottom(isShown: () => boolean = () => true): void {
  const count = (isBar: boolean) => (bars.value += isBar ? 1 : -1)
  if (isShown()) count(true)
  watch(isShown, count, { flush: 'sync' })
  onScopeDispose(() => isShown() && count(false))
}

export const bottomBars = readonly(bars)
