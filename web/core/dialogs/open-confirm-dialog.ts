import { createVNode, render } from 'vue'
import { getDialogAppContext } from './app-context'

export interface ConfirmOptions {
  title?: string
  message: string
  /** A smaller block below the message; keeps its line breaks. */
  description?: string
  confirmText?: string
  cancelText?: string
  variant?: 'default' | 'destructive'
}

/** True: confirmed, false: cancelled, null: closed in any other way. */
export async function openConfirmDialog(
  message: string,
  options: Omit<ConfirmOptions, 'message'> = {},
): Promise<boolean | null> {
  const { default: ConfirmDialog } = await import('./ConfirmDialog.vue')
  return new Promise((resolve) => {
    const container = document.body.appendChild(document.createElement('div'))
    const settle = (answer: boolean | null) => {
      resolve(answer)
      render(null, container)
      container.remove()
    }
    const dialog = createVNode(ConfirmDialog, {
      open: true,
      options: { ...options, message },
      onConfirm: () => settle(true),
      onCancel: () => settle(false),
      'onUpdate:open': () => settle(null),
    })
    dialog.appContext = getDialogAppContext()
    render(dialog, container)
  })
}

export const openDestructiveConfirmDialog: typeof openConfirmDialog = (message, options) =>
  openConfirmDialog(message, { ...options, variant: 'destructive' })
