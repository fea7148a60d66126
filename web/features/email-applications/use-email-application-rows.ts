import { useEventListener } from '@vueuse/core'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { createFence } from '@/web/core/fence'
import { usePoller } from '@/web/core/use-poller'
import { useProfileStore } from '@/web/features/profiles'
import type { EmailDraft } from '@/web/model/applications/email-application'
import { emailApplicationApi } from './email-application-api'
import { useEmailLinkQueueStore } from './email-link-queue'
import { emailDraftRow, emailLinkJobRow, type EmailTodoRow, sortEmailRows } from './email-rows'
import { useEmailTodosStore } from './email-todos-store'

const LOOK_WHILE_SENDING = 10_000
const MOST_CLOSED_AT_ONCE = 50

/** The current profile's applications by e-mail: links that wait, and what was written. */
export function useEmailApplicationRows() {
  const profiles = useProfileStore()
  const queue = useEmailLinkQueueStore()
  const todos = useEmailTodosStore()
  const drafts = shallowRef<EmailDraft[]>([])
  const loading = ref(false)
  const loads = createFence(() => profiles.currentProfileId)

  const jobs = computed(() => queue.forProfile(profiles.currentProfileId ?? 0))
  const rows = computed(() =>
    sortEmailRows([
      ...jobs.value.map(emailLinkJobRow),
      ...drafts.value.map((draft) => emailDraftRow(draft, queue.freshDraftIds.includes(draft.id))),
    ]),
  )
  const waitingMailbox = computed(() =>
    jobs.value.filter(({ status }) => status === 'waiting_mailbox'),
  )

  const poller = usePoller(() => load(true), { every: LOOK_WHILE_SENDING })

  async function load(quiet = false): Promise<void> {
    const current = loads.enter()
    const profileId = profiles.currentProfileId
    if (profileId === null) {
      drafts.value = []
      loading.value = false
      return
    }
    if (!quiet) loading.value = true
    try {
      const loaded = await emailApplicationApi.list({ query: { profileId } })
      if (!current()) return
      drafts.value = loaded
      todos.syncProfile(profileId, loaded)
    } catch {
      // The API client has told; what is known stays.
    } finally {
      if (current()) loading.value = false
    }
  }

  /** Answers how many could be closed: one that is being written or has gone out cannot. */
  async function close(closed: readonly EmailTodoRow[]): Promise<number> {
    const links = closed.flatMap((row) => (row.source === 'link' ? [row.job.id] : []))
    links.forEach(queue.remove)
    let count = links.filter((id) => !queue.jobs.some((job) => job.id === id)).length
    const ids = closed.flatMap((row) => (row.source === 'draft' ? [row.draft.id] : []))
    for (let at = 0; at < ids.length; at += MOST_CLOSED_AT_ONCE) {
      try {
        const body = { ids: ids.slice(at, at + MOST_CLOSED_AT_ONCE) }
        const changed = await emailApplicationApi.close({ body })
        const isChanged = ({ id }: EmailDraft) => changed.find((one) => one.id === id)
        drafts.value = drafts.value.map((draft) => isChanged(draft) ?? draft)
        count += changed.length
      } catch {
        // The next group is closed all the same.
      }
    }
    await load(true)
    return count
  }

  const isSending = computed(() => drafts.value.some(({ status }) => status === 'SENDING'))
  watch(isSending, (sending) => (sending ? poller.start() : poller.stop()))
  watch([() => queue.generated, () => todos.changes], () => load(true))
  watch(
    () => profiles.currentProfileId,
    () => {
      drafts.value = []
      void load()
    },
  )
  useEventListener(document, 'visibilitychange', () => {
    if (document.visibilityState === 'visible') void load(true)
  })
  onScopeDispose(() => void loads.enter())

  async function begin(): Promise<void> {
    const current = loads.join()
    await profiles.whenLoaded()
    if (current()) await load()
  }
  void begin()

  return { rows, waitingMailbox, loading, load, close }
}
