import type { MenuItem, Shell, Tray } from '@/platform/shell'
import {
  type ClientState,
  type DesktopTask,
  nativeBadgeCount,
  signedInUid,
  tabUrl,
  taskTitle,
  waitingApplications,
  waitingLabel,
} from '@/src/main/tasks'

const NAME = '岚舟求职'
const SHOW_KEYS = 'CommandOrControl+Shift+J'
const SHOW_LABEL = '打开岚舟'
const MOST_LISTED = 8
const BODY_LENGTH = 100

export interface NativeParts {
  shell: Pick<Shell, 'app' | 'createTray' | 'notifications' | 'shortcuts'>
  state: ClientState
  opened: { tray: Tray | null }
  /** Path of the tray's picture. */
  icon: string
  isAutomated: boolean
  /** Holders of a run lease. */
  runningTaskIds: () => string[]
  showWindow: () => void
  /** Brings the task before the user, in whatever the window shows. */
  openTask: (task: DesktopTask) => Promise<void>
  stopTask: (taskId: string) => Promise<void>
  quit: () => void
  track: (event: string, details: object) => void
}

/** What the client has outside its window: tray, badge, global shortcut and notifications. */
export function createNativeFeatures(parts: NativeParts) {
  const { shell, state, opened } = parts
  const { preferences } = state
  let todoCount: number | null = null
  /** The system may ask the user, so it is asked once for each change of the preference. */
  let binding: Promise<boolean> | null = null
  let placing = Promise.resolve()

  const open = (task: DesktopTask) => {
    parts.showWindow()
    // A page that doesn't load tells the user itself.
    parts.openTask(task).catch(() => {})
  }

  function stopAll(): void {
    const running = parts.runningTaskIds()
    const count = running.length
    parts.track('desktop_task_stopped', { scope: 'all', source: 'tray', count })
    for (const id of running) void parts.stopTask(id)
  }

  function trayMenu(waiting: DesktopTask[], count: number): MenuItem[] {
    const heading = count > 0 ? `待你处理 ${count} 项` : '没有待处理任务'
    return [
      { label: heading, enabled: false },
      ...waiting.slice(0, MOST_LISTED).map((task) => ({
        label: `${waitingLabel(task.waitingReason)} · ${taskTitle(task, tabUrl(state, task))}`,
        click: () => open(task),
      })),
      { separator: true },
      {
        label: SHOW_LABEL,
        ...(preferences.globalShortcut && { shortcut: SHOW_KEYS }),
        click: parts.showWindow,
      },
      { label: '暂停全部投递', enabled: parts.runningTaskIds().length > 0, click: stopAll },
      { separator: true },
      { label: '退出岚舟', click: parts.quit },
    ]
  }

  function update(): void {
    if (state.closing) return
    const waiting = waitingApplications(state)
    const count = nativeBadgeCount(signedInUid(state) === null ? null : todoCount, waiting.length)
    shell.app.setBadge(count)
    const { tray } = opened
    if (!tray) return
    tray.tooltip = count > 0 ? `${NAME} · ${count} 项待你处理` : NAME
    tray.title = count > 0 ? String(count) : ''
    tray.menu = trayMenu(waiting, count)
  }

  async function bindShortcut(): Promise<void> {
    if (!preferences.globalShortcut) {
      binding = null
      shell.shortcuts.unregisterAll()
      return
    }
    if (binding) return
    const shortcut = { keys: SHOW_KEYS, label: SHOW_LABEL, action: parts.showWindow }
    const mine = (binding = shell.shortcuts.register(shortcut))
    if ((await mine) || binding !== mine) return
    binding = null
    preferences.globalShortcut = false
  }

  function removeTray(): void {
    opened.tray?.remove()
    opened.tray = null
  }

  async function placeTray(): Promise<void> {
    const { icon, showWindow: click } = parts
    if (!preferences.tray) removeTray()
    // Without a tray the client is as it would be on a desktop that has none.
    else opened.tray ??= await shell.createTray({ icon, click }).catch(() => null)
  }

  /** Follows the preferences, and turns those off that the system refuses. */
  async function configure(): Promise<void> {
    placing = placing.then(placeTray)
    await Promise.all([placing, bindShortcut()])
    update()
  }

  /** The workbench's own count of waiting tasks. */
  function setTodoCount(count: number | null): void {
    todoCount = count
    update()
  }

  function notify(task: DesktopTask, message: string): void {
    const { notifications } = shell
    if (!preferences.notifications || !notifications.supported || parts.isAutomated) return
    notifications.show({
      title: taskTitle(task, tabUrl(state, task)),
      body: message.slice(0, BODY_LENGTH),
      silent: true,
      click: () => open(task),
    })
  }

  function end(): void {
    removeTray()
    shell.app.setBadge(0)
  }

  const isTrayShown = () => opened.tray?.shown === true
  return { update, configure, setTodoCount, notify, end, isTrayShown }
}
export type NativeFeatures = ReturnType<typeof createNativeFeatures>
