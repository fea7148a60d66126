import { useDocumentVisibility } from '@vueuse/core'
import { onScopeDispose, watch } from 'vue'
import { onPush } from '@/web/core/events/on-push'
import { useEmailTodosStore } from '@/web/features/email-applications'
import { emailApplicationPushes } from '@/web/model/calls/email-applications'
import { waitingEmails } from './use-todos'

/** Keeps the e-mails that wait for the user at hand. */
export function followEmailTodos(): void {
  const store = useEmailTodosStore()
  watch(
    useDocumentVisibility(),
    (visibility) => {
      if (visibility === 'visible') void store.refresh()
    },
    { immediate: true },
  )
  // One that came back counts from then on.
  onScopeDispose(onPush(emailApplicationPushes.changed, store.noteChange))
  watch(
    () => store.rows,
    (rows) => (waitingEmails.value = rows),
    { immediate: true },
  )
  onScopeDispose(() => (waitingEmails.value = []))
}
