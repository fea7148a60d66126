import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import type { CallOptions } from '@/web/core/api/calls'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import type { FeedbackThread } from '@/web/model/accounts/feedback'
import { feedbackApi } from './feedback-api'

/** What the user wrote to the operator, with the answers, and the dialog that shows it. */
export const useFeedbackStore = defineStore('feedback', () => {
  const user = useUserStore()
  const login = createFence(() => user.account)
  const lists = createFence(() => user.account)

  const items = shallowRef<FeedbackThread[]>([])
  const loading = ref(false)
  const loadError = ref(false)
  const inboxOpen = ref(false)
  const composing = ref(false)
  const composerTaskId = ref<string>()
  const composerPage = ref('')
  const activeId = ref<number | null>(null)

  const unreadCount = computed(() => items.value.filter(({ unread }) => unread).length)
  const active = computed(() => items.value.find(({ id }) => id === activeId.value) ?? null)

  function upsert(thread: FeedbackThread): void {
    const isKnown = items.value.some(({ id }) => id === thread.id)
    items.value = isKnown
      ? items.value.map((item) => (item.id === thread.id ? thread : item))
      : [thread, ...items.value]
  }

  async function fetchMine(options?: Pick<CallOptions, 'silent' | 'aside'>): Promise<void> {
    const current = lists.enter()
    loading.value = true
    loadError.value = false
    const before = new Set(items.value)
    try {
      const { items: threads } = await feedbackApi.list(undefined, options)
      if (!current()) return
      // What came or was read meanwhile is newer than the list.
      const newer = items.value.filter((thread) => !before.has(thread))
      items.value = threads
      newer.forEach(upsert)
    } catch (error) {
      if (current()) loadError.value = true
      throw error
    } finally {
      if (current()) loading.value = false
    }
  }

  async function openConversation(id: number): Promise<void> {
    composing.value = false
    activeId.value = id
    if (!active.value?.unread) return
    const current = login.join()
    await feedbackApi.markRead({ id })
    // Whatever came meanwhile stays.
    const thread = items.value.find((item) => item.id === id)
    if (thread && current()) upsert({ ...thread, unread: false })
  }

  function show(taskId?: string): void {
    inboxOpen.value = true
    activeId.value = null
    composerTaskId.value = taskId
    composerPage.value = location.pathname
  }

  async function openInbox(id?: number): Promise<void> {
    show()
    composing.value = false
    try {
      await fetchMine()
    } catch {
      // The dialog says so.
      return
    }
    if (id !== undefined) await openConversation(id)
  }

  function openComposer(taskId?: string): void {
    show(taskId)
    composing.value = true
  }

  async function send(id: number, content: string): Promise<void> {
    const current = login.join()
    const thread = await feedbackApi.reply({ id, body: { content } })
    if (current()) upsert(thread)
  }

  /** Takes an answer as it comes in. True when the user should be told of it. */
  function handleReplied(thread: FeedbackThread): boolean {
    upsert(thread)
    const isShown = inboxOpen.value && !composing.value && activeId.value === thread.id
    if (isShown) openConversation(thread.id).catch(() => {})
    return !isShown
  }

  function forget(): void {
    items.value = []
    loading.value = false
    loadError.value = false
    inboxOpen.value = false
    composing.value = false
    activeId.value = null
  }
  // Letters are personal: the next login on this page must not see them.
  watch(() => user.account, forget, { flush: 'sync' })

  return {
    items,
    loading,
    loadError,
    inboxOpen,
    composing,
    composerTaskId,
    composerPage,
    activeId,
    unreadCount,
    active,
    upsert,
    fetchMine,
    openConversation,
    openInbox,
    openComposer,
    send,
    handleReplied,
  }
})
