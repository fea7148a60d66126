import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import type { CallOptions } from '@/web/core/api/calls'
import { showFailure } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import type { ApplicationTask, CloudBrowserProvider } from '@/web/model/applications/task'
import type { TaskMessage } from '@/web/model/applications/task-message'
import { createFlights } from '@/web/model/single-flight'
import { useActiveTask } from './active-task'
import { closeLocalApplicationOnce } from './desktop-browser'
import type { createTaskStarter as CreateTaskStarter, TaskPlaceholder } from './task-creation'
import { loadWholeList, mergeLoaded, type TaskPatch } from './task-list'
import { messagePreviewLine } from './task-messages'
import { isTaskWaiting } from './task-status'
import { type ApplyTaskTab, countTabs, isListedUnder, placeholderTabs } from './task-tabs'

type TaskStarter = ReturnType<typeof CreateTaskStarter>

const BETWEEN_TRIES = 5_000

const currentProfile = shallowRef<() => number | null>(() => null)

/** To be called by whoever knows which profile is the current one; until then there is none. */
export function followCurrentProfile(id: () => number | null): void {
  currentProfile.value = id
}

/** The signed-in user's application tasks, kept current by the event stream. */
export const useTasksStore = defineStore('tasks', () => {
  const user = useUserStore()
  const session = createFence()

  const tasks = shallowRef<ApplicationTask[]>([])
  const placeholders = shallowRef<TaskPlaceholder[]>([])
  const activeTab = ref<ApplyTaskTab>('all')
  const activeKind = ref('all')
  const loadingTasks = ref(false)
  /** An empty list says something only once it has been loaded. */
  const hasLoaded = ref(false)
  const loadError = ref(false)
  const selectedProvider = ref<CloudBrowserProvider | null>(null)

  const profileId = computed(() => currentProfile.value())
  const ofProfile = <Row extends { profileId?: number | null }>(rows: Row[]): Row[] =>
    profileId.value === null ? [] : rows.filter((row) => row.profileId === profileId.value)
  const tabCounts = computed(() => countTabs(ofProfile(tasks.value)))
  const allTasks = computed((): (ApplicationTask | TaskPlaceholder)[] => [
    ...(placeholderTabs.includes(activeTab.value) ? ofProfile(placeholders.value) : []),
    ...ofProfile(tasks.value).filter(({ status }) => isListedUnder(activeTab.value, status)),
  ])
  const todoTasks = computed(() => tasks.value.filter(isTaskWaiting))

  const active = useActiveTask()
  const { activeTaskId, activeTask, activeTaskMessages, activeTaskDraft } = active

  const share = createFlights(() => user.account)
  let changedMeanwhile: Map<string, TaskPatch> | null = null
  let failedAt = 0

  function loadTasks(options?: Pick<CallOptions, 'silent'>): Promise<void> {
    if (!user.token) return Promise.resolve()
    return share('list', () => load(options))
  }

  async function load({ silent = false }: Pick<CallOptions, 'silent'> = {}): Promise<void> {
    const current = session.join()
    const changed = new Map<string, TaskPatch>()
    changedMeanwhile = changed
    loadingTasks.value = true
    loadError.value &&= silent
    try {
      const loaded = await loadWholeList(current, { silent, failure: '加载任务列表失败' })
      if (!loaded) return
      loadError.value = false
      tasks.value = mergeLoaded(loaded, changed, tasks.value)
      hasLoaded.value = true
      tasks.value.forEach(closeItsWindow)
      const isKnown = ({ url, profileId: id }: TaskPlaceholder) =>
        loaded.some((task) => task.url === url && task.profileId === id)
      placeholders.value = placeholders.value.filter((placeholder) => !isKnown(placeholder))
    } catch (error) {
      if (!current()) return
      loadError.value = true
      failedAt = Date.now()
      if (!silent) showFailure(error, '加载任务列表失败')
    } finally {
      if (current()) {
        changedMeanwhile = null
        loadingTasks.value = false
      }
    }
  }

  /** A task that ended elsewhere must not keep its window in this client. */
  function closeItsWindow({ id, status, browserProvider }: ApplicationTask): void {
    if (browserProvider !== 'desktop' || status !== 'CLOSED') return
    closeLocalApplicationOnce(id)
      .then((closed) => (closed ? user.fetchUserInfo() : undefined))
      .catch(() => {})
  }

  function updateTask(patch: TaskPatch): void {
    changedMeanwhile?.set(patch.id, { ...changedMeanwhile.get(patch.id), ...patch })
    const merge = (task: ApplicationTask) => (task.id === patch.id ? { ...task, ...patch } : task)
    tasks.value = tasks.value.map(merge)
    if (activeTask.value) activeTask.value = merge(activeTask.value)
  }

  /** Takes a whole record, new or known. Null when it is not for the signed-in user. */
  function handleTaskUpdate(task: ApplicationTask) {
    const uid = user.userInfo?.uid
    if (!user.token || (uid !== undefined && task.uid !== uid)) return null
    const isSame = ({ id }: ApplicationTask) => id === task.id
    const listed = tasks.value.find(isSame)
    const known = listed ?? (activeTask.value && isSame(activeTask.value) ? activeTask.value : null)
    if (task.id === activeTaskId.value && task.status !== 'RUNNING') activeTaskDraft.value = null
    closeItsWindow(task)
    if (!listed) tasks.value = [task, ...tasks.value]
    updateTask(task)
    // The server is within reach again.
    if (loadError.value && Date.now() - failedAt > BETWEEN_TRIES) void loadTasks()
    return { previousStatus: known?.status ?? null, task }
  }

  function handleTaskMessage(message: TaskMessage): void {
    active.add(message)
    const preview = messagePreviewLine(message)
    if (!preview || (message.role !== 'user' && message.role !== 'assistant')) return
    updateTask({
      id: message.taskId,
      lastMessageAt: message.createdAt,
      lastMessagePreview: preview,
    })
  }

  const creatingTask = ref(false)
  const starterParts: Parameters<typeof CreateTaskStarter>[0] = {
    creatingTask,
    enterSession: session.join,
    profileId: () => profileId.value,
    provider: () => selectedProvider.value ?? undefined,
    takeTask: handleTaskUpdate,
    findTask: (isMeant) => tasks.value.find(isMeant),
    loadTasks,
    showPlaceholder(placeholder) {
      placeholders.value = [placeholder, ...placeholders.value]
      if (!placeholderTabs.includes(activeTab.value)) activeTab.value = 'all'
    },
    dropPlaceholder(id) {
      placeholders.value = placeholders.value.filter((placeholder) => placeholder.id !== id)
    },
  }
  /** Most pages start nothing. */
  const loadStarter = async () => (await import('./task-creation')).createTaskStarter(starterParts)

  function forget(): void {
    session.enter()
    changedMeanwhile = null
    loadingTasks.value = false
    hasLoaded.value = false
    loadError.value = false
    creatingTask.value = false
    tasks.value = []
    placeholders.value = []
    active.setActiveTask(null)
  }
  // At once, so that nothing of one login is ever seen under the next.
  watch(() => user.account, forget, { flush: 'sync' })

  return {
    activeTab,
    activeKind,
    tasks,
    loadingTasks,
    hasLoaded,
    loadError,
    selectedProvider,
    tabCounts,
    allTasks,
    todoTasks,
    activeTaskId,
    activeTask,
    activeTaskMessages,
    activeTaskDraft,
    loadTasks,
    switchTab: (tab: ApplyTaskTab) => void (activeTab.value = tab),
    switchKind: (kind: string) => void (activeKind.value = kind),
    updateTask,
    handleTaskUpdate,
    handleTaskMessage,
    handleTaskMessageDelta: active.addDelta,
    setActiveTask: active.setActiveTask,
    mergeActiveTaskMessages: active.mergeMessages,
    creatingTask,
    loadStarter,
    createTask: async (...given: Parameters<TaskStarter['createTask']>) =>
      (await loadStarter()).createTask(...given),
    batchCreateTasks: async (...given: Parameters<TaskStarter['batchCreateTasks']>) =>
      (await loadStarter()).batchCreateTasks(...given),
  }
})

/** Starts an application wherever the user's applications run. Failures are the caller's to show. */
export const launchApplicationTask = async (
  ...given: Parameters<TaskStarter['launchApplicationTask']>
) => (await useTasksStore().loadStarter()).launchApplicationTask(...given)

/** For those who come from outside with a link: never in the client's own browser. */
export const createCloudApplicationTask = async (
  ...given: Parameters<TaskStarter['createCloudApplicationTask']>
) => (await useTasksStore().loadStarter()).createCloudApplicationTask(...given)
