import { nextTick, onScopeDispose } from 'vue'
import type { Router } from 'vue-router'
import { focusPageTitle } from '@/web/ui/page/focus-page-title'

/** False while the page isn't there: after a login its frame is only being fetched. */
function takeKeyboard(): boolean {
  if (!document.querySelector('main')) return false
  const { activeElement } = document
  // A page may have put the focus into its first field, a dialog may lie over it.
  const isTaken = activeElement?.closest('main, [role=dialog], [role=alertdialog]')
  if (!isTaken) focusPageTitle()
  return true
}

/** Whoever uses a keyboard or listens goes on where the new page begins, not at the old link. */
export function focusTitleAfterNavigation(router: Router): void {
  const arrival = new MutationObserver(() => takeKeyboard() && arrival.disconnect())
  const remove = router.afterEach(async (to, from, failure) => {
    const isFirst = from.matched.length === 0
    if (failure || isFirst || to.path === from.path) return
    await nextTick()
    if (!takeKeyboard()) arrival.observe(document.body, { childList: true, subtree: true })
  })
  onScopeDispose(() => {
    remove()
    arrival.disconnect()
  })
}
