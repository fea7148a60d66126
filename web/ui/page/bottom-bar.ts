import { useElementBounding, useWindowSize } from '@vueuse/core'
import { onScopeDispose, type Ref, watchEffect } from 'vue'

const PROPERTY = '--bottom-bar'

/** Messages stand above the bar on the page's lower edge: a composer, a bar with the save button. */
export function keepMessagesAbove(bar: Readonly<Ref<HTMLElement | null | undefined>>): void {
  const { top, height } = useElementBounding(bar)
  const view = useWindowSize()
  const { style } = document.documentElement
  watchEffect(() => {
    const room = height.value > 0 ? Math.max(0, view.height.value - top.value) : 0
    style.setProperty(PROPERTY, `${Math.round(room)}px`)
  })
  onScopeDispose(() => style.removeProperty(PROPERTY))
}
