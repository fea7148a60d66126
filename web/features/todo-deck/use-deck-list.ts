import { useIntervalFn } from '@vueuse/core'
import { computed, ref, type Ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useEmailTodosStore } from '@/web/features/email-applications'
import { useTasksStore } from '@/web/features/tasks'
import { attentionKey, type ReportItem } from '@/web/features/todos'
import type { ApplicationTask } from '@/web/model/applications/task'
import {
  type DeckEntry,
  isTaskEntry,
  listEmailEntries,
  listReportEntries,
  listTaskEntries,
  putOffLast,
} from './deck-entries'

const LOOK_EVERY = 5_000
const idOf = ({ id }: ApplicationTask) => id

/** An entry whose request is on its way. */
export interface HeldEntry {
  entry: DeckEntry
  /** The task as the store had it then. */
  seen: ApplicationTask | undefined
}

export interface DeckSources {
  /** Ids of the tasks to offer. */
  queue: Ref<string[]>
  extras: Ref<ReportItem[]>
}

/** What waits for the user, in the order in which the deck walks through it. */
export function useDeckList({ queue, extras }: DeckSources) {
  const store = useTasksStore()
  const route = useRoute()

  const now = ref(Date.now())
  const clock = useIntervalFn(() => (now.value = Date.now()), LOOK_EVERY, { immediate: false })
  watch(
    () => queue.value.length + extras.value.length,
    (count) => {
      now.value = Date.now()
      if (count > 0) clock.resume()
      else clock.pause()
    },
    { immediate: true, flush: 'sync' },
  )

  const held = shallowRef<HeldEntry | null>(null)
  const skipped = ref<string[]>([])
  const handledKeys = shallowRef<ReadonlySet<string>>(new Set())
  const handledTaskIds = shallowRef<ReadonlySet<string>>(new Set())
  /** The user is at `path` for one application; the others wait until they move on. */
  const away = shallowRef<{ path: string; keys: ReadonlySet<string> } | null>(null)
  const shownTaskId = () => (route.name === 'apply-detail' ? String(route.params['id']) : null)
  const entriesOf = (ids: readonly string[]) =>
    listTaskEntries({
      tasks: store.tasks,
      queue: ids,
      now: now.value,
      shownTaskId: shownTaskId(),
      handledKeys: handledKeys.value,
      handledTaskIds: handledTaskIds.value,
    })
  const taskEntries = computed(() => entriesOf(queue.value))
  const reportEntries = computed(() => listReportEntries(extras.value))

  /** What else waited when the deck opened: it never opens it, but who is here can see to all of it. */
  const joinedIds = ref<string[]>([])
  /** The user has seen to something already, and goes on with what is left. */
  let isUnderWay = false
  /** Of e-mails */
  const emailKeys = shallowRef<ReadonlySet<string>>(new Set())
  const emails = useEmailTodosStore()
  const joinedEntries = computed(() =>
    entriesOf(joinedIds.value.filter((id) => !queue.value.includes(id))),
  )
  const isWanted = computed(() => taskEntries.value.length + reportEntries.value.length > 0)
  watch(
    isWanted,
    (wanted) => {
      // What brought the deck up has settled itself: nobody has asked for the rest.
      if (!wanted && !isUnderWay && !held.value) forgetJoined()
      // Who is at one application is not taken to others.
      const joins = wanted && joinedIds.value.length === 0 && shownTaskId() === null
      if (joins) joinedIds.value = store.todoTasks.map(idOf)
    },
    { immediate: true },
  )
  watch(
    () => isWanted.value && emails.rows.length > 0 && shownTaskId() === null,
    (joins) => {
      if (joins && emailKeys.value.size === 0) {
        emailKeys.value = new Set(emails.rows.map(({ key }) => key))
      }
    },
    { immediate: true },
  )
  // Whatever comes to wait while there is still something to see to joins it, as the sidebar counts it.
  const isOffering = () => entries.value.length > 0 && away.value === null
  watch(
    () => store.todoTasks.map(idOf),
    (ids, before) => {
      const news = ids.filter((id) => !before.includes(id) && !joinedIds.value.includes(id))
      if (isOffering() && news.length > 0) joinedIds.value = [...joinedIds.value, ...news]
    },
  )
  watch(
    () => emails.rows.map(({ key }) => key),
    (keys, before) => {
      const news = keys.filter((key) => !before.includes(key))
      if (isOffering() && news.length > 0) emailKeys.value = new Set([...emailKeys.value, ...news])
    },
  )
  const emailEntries = computed(() =>
    listEmailEntries(emails.rows.filter(({ key }) => emailKeys.value.has(key))),
  )

  function forgetJoined(): void {
    isUnderWay = false
    joinedIds.value = []
    emailKeys.value = new Set()
  }
  const all = computed((): DeckEntry[] => [
    ...taskEntries.value,
    ...joinedEntries.value,
    ...reportEntries.value,
    ...emailEntries.value,
  ])
  watch(
    () => route.path,
    (path) => {
      if (away.value?.path === path) return
      const keys = new Set(all.value.map(({ key }) => key))
      away.value = shownTaskId() === null ? null : { path, keys }
      if (!isWanted.value) forgetJoined()
    },
  )

  // Who comes in by one application's page, from a notice for example, has gone to that one, too.
  watch(
    () => store.hasLoaded,
    (hasLoaded) => {
      const shown = shownTaskId()
      if (!hasLoaded || shown === null) return
      const others = store.todoTasks.map(idOf).filter((id) => id !== shown)
      away.value = { path: route.path, keys: new Set(entriesOf(others).map(({ key }) => key)) }
    },
    // Before anybody counts what came along with them.
    { immediate: true, flush: 'sync' },
  )

  /** What has come up since then for others is news, which the page of an application leaves to the banner. */
  const isForOther = (entry: DeckEntry) => {
    const shown = shownTaskId()
    return shown !== null && !(isTaskEntry(entry) && entry.task.id === shown)
  }
  const news = computed(() => all.value.filter(({ key }) => !away.value?.keys.has(key)))
  const waitsElsewhere = computed(() => away.value !== null && news.value.some(isForOther))

  const entries = computed((): DeckEntry[] => {
    const offered = away.value ? news.value.filter((entry) => !isForOther(entry)) : all.value
    const shown = putOffLast(offered, skipped.value)
    if (!held.value) return shown
    const { entry } = held.value
    const taskId = isTaskEntry(entry) ? entry.task.id : null
    const isOther = (one: DeckEntry) =>
      one.key !== entry.key && !(isTaskEntry(one) && one.task.id === taskId)
    return [entry, ...shown.filter(isOther)]
  })

  const heldTaskId = () => {
    const entry = held.value?.entry
    return entry && isTaskEntry(entry) ? entry.task.id : null
  }
  function forgetTasksUnderWay(): void {
    const waiting = new Set(store.todoTasks.map(idOf))
    const isKept = (id: string) => waiting.has(id) || id === heldTaskId()
    if (!queue.value.every(isKept)) queue.value = queue.value.filter(isKept)
    joinedIds.value = joinedIds.value.filter(isKept)
    const handled = [...handledTaskIds.value]
    if (!handled.every((id) => waiting.has(id))) {
      handledTaskIds.value = new Set(handled.filter((id) => waiting.has(id)))
    }
  }
  watch(() => store.tasks, forgetTasksUnderWay)

  /** Nobody has to see to it any more. */
  function drop(entry: DeckEntry): void {
    isUnderWay = true
    if (isTaskEntry(entry)) {
      const isOther = (id: string) => id !== entry.task.id
      queue.value = queue.value.filter(isOther)
      joinedIds.value = joinedIds.value.filter(isOther)
    } else if (entry.kind === 'report') {
      extras.value = extras.value.filter(({ reportId }) => reportId !== entry.reportId)
    } else {
      emailKeys.value = new Set([...emailKeys.value].filter((key) => key !== entry.row.key))
    }
  }

  function noteHandled(entry: DeckEntry): void {
    // A question has no key of its own: the task's next one would go with it.
    if (!isTaskEntry(entry) || attentionKey(entry.task) !== null) {
      handledKeys.value = new Set([...handledKeys.value, entry.key])
    }
    if (isTaskEntry(entry)) {
      handledTaskIds.value = new Set([...handledTaskIds.value, entry.task.id])
    }
  }

  return {
    now,
    entries,
    waitsElsewhere,
    held,
    skipped,
    handledKeys,
    away,
    drop,
    noteHandled,
    forgetTasksUnderWay,
    empty(): void {
      queue.value = []
      extras.value = []
      forgetJoined()
      away.value = null
    },
  }
}
