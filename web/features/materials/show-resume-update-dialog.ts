import { createVNode, render } from 'vue'
import { getDialogAppContext } from '@/web/core/dialogs/app-context'
import type { ProfileFormChange } from '@/web/model/profile-form'

export interface ResumeUpdateOptions {
  message: string
  changes: ProfileFormChange[]
  cancelText: string
}

/** Lets the user pick from what a résumé would change; null when nothing is to be taken over. */
export async function showResumeUpdateDialog(
  options: ResumeUpdateOptions,
): Promise<string[] | null> {
  const { default: ResumeUpdateDialog } = await import('./ResumeUpdateDialog.vue')
  return new Promise((resolve) => {
    const container = document.body.appendChild(document.createElement('div'))
    const settle = (chosen: string[] | null) => {
      resolve(chosen)
      render(null, container)
      container.remove()
    }
    const dialog = createVNode(ResumeUpdateDialog, {
      open: true,
      options,
      onConfirm: settle,
      onCancel: () => settle(null),
      'onUpdate:open': () => settle(null),
    })
    dialog.appContext = getDialogAppContext()
    render(dialog, container)
  })
}
