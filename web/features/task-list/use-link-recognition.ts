import { computed, onScopeDispose, reactive, type Ref, watch } from 'vue'
import { resolveLinkRoutes } from '@/web/features/tasks'
import type { LinkRoute } from '@/web/model/applications/link-route'
import { directWebLinkRow, failedLinkRow, type LinkRow, resolvingLinkRow } from './link-rows'
import { isAnnouncementLink } from './pasted-links'

const MOST_AT_ONCE = 20
const LONGEST_LINK = 2048
const WAIT = 500
const WAIT_WHILE_TYPING = 3_000
const POLL_EVERY = 3_000
const GIVE_UP_AFTER = 300_000

interface RecognitionParts {
  links: Ref<string[]>
  /** Off while chosen jobs have filled in their own links. */
  isOn: () => boolean
  isTyping: Ref<boolean>
}

/** Asks the server by which way each pasted announcement wants to be applied to. */
export function useLinkRecognition({ links, isOn, isTyping }: RecognitionParts) {
  /** What was found stays for the page's life: a link pasted again is not asked about anew. */
  const known = reactive(new Map<string, LinkRow>())
  const pending = new Set<string>()
  let isOver = false
  let isPolling = false
  let waiting: ReturnType<typeof setTimeout> | undefined
  let nextPoll: ReturnType<typeof setTimeout> | undefined

  const isAsked = (link: string) =>
    isOn() && link.length <= LONGEST_LINK && isAnnouncementLink(link)

  const rows = computed(() =>
    links.value.map((link) =>
      isAsked(link) ? (known.get(link) ?? resolvingLinkRow(link, 0)) : directWebLinkRow(link, 0),
    ),
  )

  function take(): void {
    for (const [link, { state, method }] of known) {
      const isUnfinished = state === 'resolving' || method === 'failed'
      if (isUnfinished && !links.value.includes(link)) known.delete(link)
    }
    for (const link of links.value) {
      if (known.has(link) || !isAsked(link)) continue
      known.set(link, resolvingLinkRow(link, Date.now()))
      pending.add(link)
    }
    if (pending.size === 0) return
    clearTimeout(waiting)
    waiting = setTimeout(ask, isTyping.value ? WAIT_WHILE_TYPING : WAIT)
  }

  function ask(): void {
    const wanted = links.value.filter((link) => pending.has(link))
    pending.clear()
    if (wanted.length > 0) void send(wanted.map((url) => ({ url })))
  }

  async function send(items: { url: string; taskId?: string }[]): Promise<void> {
    for (let at = 0; at < items.length; at += MOST_AT_ONCE) {
      if (isOver) return
      const group = items.slice(at, at + MOST_AT_ONCE)
      try {
        note(await resolveLinkRoutes(group))
      } catch {
        fail(group.map(({ url }) => url))
      }
    }
    schedule()
  }

  function note(routes: LinkRoute[]): void {
    for (const route of isOver ? [] : routes) {
      const row = known.get(route.url)
      if (row) known.set(route.url, { ...route, startedAt: row.startedAt })
    }
  }

  function fail(asked: string[]): void {
    for (const link of isOver ? [] : asked) {
      const row = known.get(link)
      if (row?.state !== 'resolving') continue
      known.set(link, failedLinkRow(row, '识别请求失败，请稍后重新粘贴'))
    }
  }

  const underWay = () =>
    [...known.values()].filter(({ state, taskId }) => state === 'resolving' && taskId)

  function schedule(): void {
    clearTimeout(nextPoll)
    if (!isOver && underWay().length > 0) nextPoll = setTimeout(() => void poll(), POLL_EVERY)
  }

  async function poll(): Promise<void> {
    // The answer under way plans the next one.
    if (isPolling) return
    isPolling = true
    const shown = underWay().filter(({ url }) => links.value.includes(url))
    const late = shown.filter(({ startedAt }) => Date.now() - startedAt > GIVE_UP_AFTER)
    for (const row of late) known.set(row.url, failedLinkRow(row, '识别超时，请稍后重新粘贴'))
    await send(
      shown.flatMap((row) =>
        row.taskId && !late.includes(row) ? [{ url: row.url, taskId: row.taskId }] : [],
      ),
    )
    isPolling = false
  }

  /** A site may have been down for a moment only. */
  function askAgain(): void {
    for (const [link, { method }] of known) if (method === 'failed') known.delete(link)
    take()
  }

  watch([links, isOn, isTyping], take, { immediate: true })
  onScopeDispose(() => {
    isOver = true
    clearTimeout(waiting)
    clearTimeout(nextPoll)
  })

  return { rows, askAgain }
}
