import { useDocumentVisibility } from '@vueuse/core'
import { onScopeDispose, watch } from 'vue'
import { useEmailTodosStore } from '@/web/features/email-applications'
import { waitingEmails } from './use-todos'

/** Keeps the e-mails that wait for the user at hand. Of them alone the event stream tells nothing. */
export function followEmailTodos(): void {
  const store = useEmailTodosStore()
  watch(
    useDocumentVisibility(),
    (visibility) => {
      if (visibility === 'visible') void store.refresh()
    },
    { immediate: true },
  )
  watch(
    () => store.rows,
    (rows) => (waitingEmails.value = rows),
    { immediate: true },
  )
  onScopeDispose(() => (waitingEmails.value = []))
}
