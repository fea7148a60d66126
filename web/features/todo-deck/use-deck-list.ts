import { useIntervalFn } from '@vueuse/core'
import { computed, ref, type Ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useEmailTodosStore } from '@/web/features/email-applications'
import { useTasksStore } from '@/web/features/tasks'
import type { ReportItem } from '@/web/features/todos'
import type { ApplicationTask } from '@/web/model/task'
import {
  type DeckEntry,
  isTaskEntry,
  listEmailEntries,
  listReportEntries,
  listTaskEntries,
  putOffLast,
} from './deck-entries'

const LOOK_EVERY = 5_000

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
  /** The user is at `path` for one entry; the others wait until they move on. */
  const away = shallowRef<{ path: string; keys: ReadonlySet<string> } | null>(null)
  const taskEntries = computed(() =>
    listTaskEntries({
      tasks: store.tasks,
      queue: queue.value,
      now: now.value,
      shownTaskId: route.name === 'apply-detail' ? String(route.params['id']) : null,
      handledKeys: handledKeys.value,
      handledTaskIds: handledTaskIds.value,
    }),
  )
  const reportEntries = computed(() => listReportEntries(extras.value))

  /** Keys of the e-mails that waited when the deck opened for something else: they never open it. */
  const emailKeys = shallowRef<ReadonlySet<string>>(new Set())
  const emails = useEmailTodosStore()
  watch(
    () => taskEntries.value.length + reportEntries.value.length > 0 && emails.rows.length > 0,
    (isWanted) => {
      if (isWanted && emailKeys.value.size === 0) {
        emailKeys.value = new Set(emails.rows.map(({ key }) => key))
      }
    },
    { immediate: true },
  )
  const emailEntries = computed(() =>
    listEmailEntries(emails.rows.filter(({ key }) => emailKeys.value.has(key))),
  )

  watch(
    () => route.path,
    (path) => {
      if (!away.value || away.value.path === path) return
      away.value = null
      const isWanted = taskEntries.value.length + reportEntries.value.length > 0
      if (!isWanted) emailKeys.value = new Set()
    },
  )

  const entries = computed((): DeckEntry[] => {
    const hidden = away.value?.keys
    const all = [...taskEntries.value, ...reportEntries.value, ...emailEntries.value]
    const shown = putOffLast(
      all.filter(({ key }) => !hidden?.has(key)),
      skipped.value,
    )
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
    const waiting = new Set(
      store.tasks.filter(({ status }) => status === 'IDLE').map(({ id }) => id),
    )
    const isKept = (id: string) => waiting.has(id) || id === heldTaskId()
    if (!queue.value.every(isKept)) queue.value = queue.value.filter(isKept)
    const handled = [...handledTaskIds.value]
    if (!handled.every((id) => waiting.has(id))) {
      handledTaskIds.value = new Set(handled.filter((id) => waiting.has(id)))
    }
  }
  watch(() => store.tasks, forgetTasksUnderWay)

  /** Nobody has to see to it any more. */
  function drop(entry: DeckEntry): void {
    if (isTaskEntry(entry)) queue.value = queue.value.filter((id) => id !== entry.task.id)
    else if (entry.kind === 'report') {
      extras.value = extras.value.filter(({ reportId }) => reportId !== entry.reportId)
    } else {
      emailKeys.value = new Set([...emailKeys.value].filter((key) => key !== entry.row.key))
    }
  }

  function noteHandled(entry: DeckEntry): void {
    handledKeys.value = new Set([...handledKeys.value, entry.key])
    if (isTaskEntry(entry)) {
      handledTaskIds.value = new Set([...handledTaskIds.value, entry.task.id])
    }
  }

  return {
    now,
    entries,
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
      emailKeys.value = new Set()
      away.value = null
    },
  }
}
