import { nextTick, onScopeDispose } from 'vue'
import type { Router } from 'vue-router'
import { focusPageTitle } from '@/web/ui/page/focus-page-title'

/** Whoever uses a keyboard or listens goes on where the new page begins, not at the old link. */
export function focusTitleAfterNavigation(router: Router): void {
  const remove = router.afterEach(async (to, from, failure) => {
    const isFirst = from.matched.length === 0
    if (failure || isFirst || to.path === from.path) return
    await nextTick()
    const { activeElement } = document
    // A page may have put the focus into its first field, a dialog may lie over it.
    const isTaken = activeElement?.closest('main, [role=dialog], [role=alertdialog]')
    if (!isTaken) focusPageTitle()
  })
  onScopeDispose(remove)
}
