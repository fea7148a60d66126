import type { Router } from 'vue-router'
import { openConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { useUserStore } from '@/web/core/session/user-store'
import { fateOfText } from '@/web/ui/unsaved-text'

/** Nobody leaves a page, nor the whole site, with something unsaved unless they say so. */
export function guardUnsavedText(router: Router): void {
  router.beforeEach(async (to, from) => {
    // Who has signed out is led away from what is gone already.
    const isLedAway = from.meta.requiresAuth && !useUserStore().isLoggedIn
    const fate = to.path === from.path || isLedAway ? null : fateOfText()
    if (!fate) return true
    const answer = await openConfirmDialog(fate, {
      title: '还有内容没保存',
      confirmText: '仍然离开',
      cancelText: '继续填写',
      variant: 'destructive',
    })
    return answer === true
  })
  window.addEventListener('beforeunload', (event) => {
    if (fateOfText()) event.preventDefault()
  })
}
