import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import type { EmailDraft } from '@/web/model/applications/email-application'
import { emailApplicationApi } from './email-application-api'
import { useEmailLinkQueueStore } from './email-link-queue'
import { buildEmailTodoRows } from './email-rows'

/** The applications by e-mail that wait for the signed-in user, of all profiles. */
export const useEmailTodosStore = defineStore('email-todos', () => {
  const user = useUserStore()
  const queue = useEmailLinkQueueStore()
  const drafts = shallowRef<EmailDraft[]>([])
  const loads = createFence(() => user.account)
  /** Profiles whose drafts have come from elsewhere since the last load of all began. */
  const known = new Set<number>()

  const rows = computed(() => buildEmailTodoRows(queue.jobs, drafts.value))

  /** Never rejects: what is known stays. */
  async function refresh(): Promise<void> {
    if (!user.token) return
    const current = loads.enter()
    known.clear()
    try {
      const loaded = await emailApplicationApi.list({}, { silent: true })
      if (!current()) return
      const isKnown = ({ profileId }: EmailDraft) => known.has(profileId)
      drafts.value = [...drafts.value.filter(isKnown), ...loaded.filter((one) => !isKnown(one))]
    } catch {
      // The next sign of life of the page tries again.
    }
  }

  /** Takes a profile's drafts from whoever has just loaded them. */
  function syncProfile(profileId: number, loaded: readonly EmailDraft[]): void {
    known.add(profileId)
    const others = drafts.value.filter((draft) => draft.profileId !== profileId)
    drafts.value = [...others, ...loaded]
  }

  /** Counts what has become of e-mails without this page: sent, or come back. */
  const changes = ref(0)
  function noteChange(): void {
    changes.value++
    void refresh()
  }

  function reset(): void {
    loads.enter()
    drafts.value = []
  }

  watch(() => queue.generated, refresh)
  // At once, so that nothing of one login is ever seen under the next.
  watch(() => user.account, reset, { flush: 'sync' })

  return { rows, changes, refresh, noteChange, syncProfile, reset }
})
