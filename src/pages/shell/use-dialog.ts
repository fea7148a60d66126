import { computed } from 'vue'
import { type DialogName, useShell } from './shell-state'

/** Whether this dialog is open: there is one at a time. */
export function useDialog(name: DialogName) {
  const { dialog } = useShell()
  return computed({
    get: () => dialog.value === name,
    set(isOpen) {
      if (isOpen) dialog.value = name
      else if (dialog.value === name) dialog.value = null
    },
  })
}
