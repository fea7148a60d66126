import { useTimeoutFn } from '@vueuse/core'
import { computed, nextTick, ref, shallowRef, watch } from 'vue'
import { type RouteLocationRaw, useRouter } from 'vue-router'
import { wantsChange } from '@/web/features/agent-cards'
import { showInList } from '@/web/features/email-applications'
import { useTasksStore } from '@/web/features/tasks'
import {
  attentionDoneText,
  attentionKey,
  type EmailItem,
  humanActionAttention,
  type ReportItem,
  taskAttentionKind,
  taskDeckItemKey,
} from '@/web/features/todos'
import type { ApplicationTask } from '@/web/model/applications/task'
import { useGoodMoment } from '@/web/ui/good-moment'
import { toast } from '@/web/ui/toast'
import {
  type DeckEntry,
  entryTexts,
  type EntryTexts,
  isTaskEntry,
  type TaskEntry,
} from './deck-entries'
import { useConfirming } from './use-confirming'
import { type Dismissal, useDeckEvents } from './use-deck-events'
import { type DeckSources, useDeckList } from './use-deck-list'

const FLASH = 1_100
const RESPITE = 120_000

/** What the user has settled in the deck since it opened. */
export interface HandledEntry extends EntryTexts {
  key: string
  done: string
}
/** Said in a card's place before the next one comes. */
interface Flash extends HandledEntry {
  /** Nobody here has settled it: the next card waits until its user has seen that. */
  isHeld?: boolean
}

/** What a panel tells once its request has succeeded. */
export interface Settled {
  /** Of a confirmation. */
  approved?: boolean | undefined
  /** As the server has left it, where it told. */
  task?: ApplicationTask | null | undefined
}

const isOf =
  ({ task }: TaskEntry) =>
  ({ id }: { id: string }) =>
    id === task.id

/** Walks the user through everything that waits for them, one thing at a time. */
export function useTodoDeck(sources: DeckSources) {
  const store = useTasksStore()
  const router = useRouter()
  const list = useDeckList(sources)
  const { now, entries, held, skipped, away } = list

  const selectedKey = ref<string | null>(null)
  /** The user has opened it. */
  const isAsked = ref(false)
  const handled = shallowRef<HandledEntry[]>([])
  const flash = shallowRef<Flash | null>(null)
  const isFinished = ref(false)
  const isBusy = computed(() => held.value !== null)

  const current = computed(
    () =>
      held.value?.entry ??
      entries.value.find(({ key }) => key === selectedKey.value) ??
      entries.value[0] ??
      null,
  )
  const isWanted = computed(
    () => current.value !== null || flash.value !== null || isFinished.value,
  )
  const isConfirming = useConfirming(() => current.value)
  /** Its user has opened it, or seen to something in it: it doesn't close under their hands. */
  const isInUse = () => isAsked.value || handled.value.length > 0
  let closedAt = Number.NEGATIVE_INFINITY
  /** Who has closed it is about to do something else: what stops next does not bring it back at once. */
  const isWavedOff = () => Date.now() - closedAt < RESPITE
  const mayOpen = useGoodMoment(
    () => isWanted.value,
    () => isConfirming() || isWavedOff(),
  )
  // What it tells in between keeps it open.
  const isOpen = computed(() => isWanted.value && (mayOpen.value || flash.value !== null))
  /** Its user is busy with something else. */
  const isHeldBack = computed(() => (isWanted.value && !mayOpen.value) || list.waitsElsewhere.value)
  /** Null while the deck tells what has been done, or waits for a good moment. */
  const offered = computed(() =>
    !isOpen.value || flash.value || isFinished.value ? null : current.value,
  )
  const isGone = ({ key }: DeckEntry) =>
    key === selectedKey.value && !entries.value.some((one) => one.key === key)
  // What is more urgent takes the next turn: nobody's press may meet another card.
  watch(
    offered,
    (entry, last) => {
      if (entry && last && isGone(last)) tellGone(last)
      else if (entry) selectedKey.value = entry.key
    },
    { immediate: true },
  )
  watch(
    offered,
    (entry, last) => {
      const isSettled = last && isTaskEntry(last) && !store.todoTasks.some(isOf(last))
      if (!entry && isSettled && isInUse() && isGone(last)) tellGone(last)
    },
    // Before the deck closes, as nothing waits any more.
    { flush: 'sync' },
  )
  const events = useDeckEvents(() => offered.value)

  function goOn(): void {
    flash.value = null
    isFinished.value = entries.value.length === 0
    mayOpen.value = true
  }
  const flashEnd = useTimeoutFn(goOn, FLASH, { immediate: false })
  /** It was seen to elsewhere: a press that was on its way there must not meet the next card. */
  function tellGone(entry: DeckEntry): void {
    const news =
      isTaskEntry(entry) && entries.value.find((one) => isTaskEntry(one) && isOf(entry)(one.task))
    selectedKey.value = news ? news.key : null
    const done = news ? '这一项有了变化' : '这一项不用再处理了'
    const isHeld = !news && entries.value.length > 0
    flash.value = { key: entry.key, ...entryTexts(entry), done, isHeld }
    if (!isHeld) flashEnd.start()
  }
  // Something new has come up meanwhile.
  watch(current, (entry) => {
    if (entry) isFinished.value = false
  })
  watch(isOpen, (open) => {
    if (open) return
    isAsked.value = false
    handled.value = []
    skipped.value = []
    selectedKey.value = null
  })

  /** Leaves one entry to the page that settles it; the others come back on the next one. */
  async function leaveFor(entry: DeckEntry, target: RouteLocationRaw): Promise<void> {
    const others = entries.value.filter(({ key }) => key !== entry.key)
    list.drop(entry)
    const { path } = router.resolve(target)
    away.value = { path, keys: new Set(others.map(({ key }) => key)) }
    await router.push(target)
    if (router.currentRoute.value.path !== path) away.value = null
  }

  function openTask(entry: TaskEntry, action?: string): Promise<void> {
    events.opened(entry, action)
    const params = { id: entry.task.id }
    const query = { source: 'human_action_dialog', ...(action === 'form' && { view: 'form' }) }
    return leaveFor(entry, { name: 'apply-detail', params, query })
  }

  function openReport(entry: ReportItem & DeckEntry, action: string): Promise<void> {
    events.opened(entry, action)
    if (action === 'upload_resume') return leaveFor(entry, { name: 'profile' })
    const params = { reportId: entry.reportId }
    return leaveFor(entry, { name: 'mianjing-report-detail', params })
  }

  async function openEmail(entry: EmailItem & DeckEntry): Promise<void> {
    const { row } = entry
    if (!(await showInList(row))) return
    events.opened(entry, 'open_email')
    const draft = row.source === 'draft' ? { emailDraft: row.draft.id } : {}
    const query = { source: 'human_action_dialog', ...draft }
    await leaveFor(entry, { path: '/dashboard/apply', query })
  }

  /** `action`: which way, where the panel offers several. */
  async function go(action = ''): Promise<void> {
    const entry = offered.value
    if (!entry || isBusy.value) return
    if (isTaskEntry(entry)) await openTask(entry, action || undefined)
    else await (entry.kind === 'report' ? openReport(entry, action) : openEmail(entry))
  }

  function hold(isSubmitting: boolean): void {
    const entry = current.value
    if (!isSubmitting) held.value = null
    else if (entry && !held.value) {
      const seen = isTaskEntry(entry) && store.tasks.find(({ id }) => id === entry.task.id)
      held.value = { entry, seen: seen || undefined }
    }
  }

  /** A newer update from the event stream is never undone by an older reply. */
  function takeReply(task: ApplicationTask, seen: ApplicationTask | undefined): void {
    const known = store.tasks.find(({ id }) => id === task.id)
    if (!known || known === seen || known.updatedAt < task.updatedAt) store.handleTaskUpdate(task)
  }

  /** The same task may have come to its next stop already. */
  function waitsAgain({ key, task }: TaskEntry): boolean {
    const known = store.tasks.find(({ id }) => id === task.id)
    const kind = taskAttentionKind(known, Date.now())
    if (!known || !kind || attentionKey(known) === null) return false
    return taskDeckItemKey(known, kind) !== key
  }

  function settle({ approved, task }: Settled = {}): void {
    if (!held.value || list.handledKeys.value.has(held.value.entry.key)) return
    const { entry, seen } = held.value
    const isSingle = entries.value.length === 1 && handled.value.length === 0
    list.noteHandled(entry)
    const note = { key: entry.key, ...entryTexts(entry), done: tellHandled(entry, approved) }
    handled.value = [...handled.value, note]
    selectedKey.value = null
    if (task) takeReply(task, seen)
    if (!isTaskEntry(entry) || !waitsAgain(entry)) list.drop(entry)
    held.value = null
    list.forgetTasksUnderWay()

    const { operation } = (isTaskEntry(entry) && entry.task.submissionConfirmation) || {}
    if (isTaskEntry(entry) && wantsChange(operation, approved)) {
      // Over there it keeps off the place where they write.
      void openTask(entry, 'edit').then(() =>
        toast.success('已暂停提交，可在当前申请中说明需要修改的内容'),
      )
    } else if (isSingle) {
      toast.success(note.done, { description: `${note.title} · ${note.label}` })
    } else {
      flash.value = note
      flashEnd.start()
    }
  }

  function tellHandled(entry: DeckEntry, approved?: boolean): string {
    if (!isTaskEntry(entry)) {
      events.handled(entry)
      return '已开始生成专属内容'
    }
    const { task, kind } = entry
    const login = kind === 'manual' ? humanActionAttention(task) : null
    events.handled(entry, {
      ...(kind === 'confirm' && { approved: approved !== false }),
      ...(login && { login }),
    })
    const operation = task.submissionConfirmation?.operation
    return attentionDoneText(kind, { approved, operation, login })
  }

  function neighbour(by: 1 | -1): DeckEntry | undefined {
    const all = entries.value
    const place = all.findIndex(({ key }) => key === current.value?.key)
    return all[(place + by + all.length) % all.length]
  }

  /** What hasn't been put off yet comes before what has, wherever it stands. */
  function following(): DeckEntry | undefined {
    const place = entries.value.findIndex(({ key }) => key === current.value?.key)
    const others = [...entries.value.slice(place + 1), ...entries.value.slice(0, place)]
    return others.find(({ key }) => !skipped.value.includes(key)) ?? others[0]
  }

  /** Puts the current entry off. */
  function next(): void {
    const entry = offered.value
    if (!entry || isBusy.value) return
    const successor = following()
    events.dismissed(entry, { reason: 'next' })
    skipped.value = [...skipped.value.filter((key) => key !== entry.key), entry.key]
    selectedKey.value = successor?.key ?? null
  }

  function select(key: string): void {
    if (isBusy.value || (flash.value && !flash.value.isHeld)) return
    flash.value = null
    selectedKey.value = key
  }
  function step(by: 1 | -1): void {
    const entry = neighbour(by)
    if (entry) select(entry.key)
  }

  function close(via: Dismissal['via']): void {
    if (isBusy.value) return
    if (offered.value) events.dismissed(offered.value, { reason: 'close', via })
    if (!isFinished.value) closedAt = Date.now()
    flashEnd.stop()
    list.empty()
    flash.value = null
    isFinished.value = false
  }

  /** Nothing can be done about the entry here. */
  function acknowledge(): void {
    const entry = offered.value
    if (!entry || isBusy.value) return
    if (entries.value.length === 1) close('other')
    else {
      events.dismissed(entry, { reason: 'next' })
      selectedKey.value = null
      list.drop(entry)
    }
  }

  /** Offers these tasks too, the first one first, whatever was put off; answers whether something shows. */
  async function reopen(ids: readonly string[]): Promise<boolean> {
    away.value = null
    isAsked.value = true
    sources.queue.value = [...new Set([...sources.queue.value, ...ids])]
    await nextTick()
    const first = entries.value.find((entry) => isTaskEntry(entry) && entry.task.id === ids[0])
    if (first && !isBusy.value) selectedKey.value = first.key
    mayOpen.value = isWanted.value
    isAsked.value = isOpen.value
    return isOpen.value
  }

  return {
    now,
    entries,
    current,
    handled,
    flash,
    isFinished,
    isOpen,
    isHeldBack,
    isAsked,
    isBusy,
    go,
    hold,
    settle,
    goOn,
    next,
    select,
    step,
    close,
    acknowledge,
    reopen,
  }
}
