import { newSecret } from '@/platform/server/accounts/accounts'
import { Refusal } from '@/platform/server/http/envelope'
import type { ServerParts } from '@/platform/server/parts'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import { hasEnded } from '@/platform/server/tasks/tasks'
import { browserAsleepText, remoteViewSizes } from '@/web/model/page-input'
import type { Size, TaskBrowser } from './browser'
import { createBrowserHost } from './browser-host'
import { createBrowserMemory } from './browser-memory'
import { firstPage } from './first-page'
import type { Tab } from './tab'

const ENDED = '任务已结束，浏览器已关闭'
const NO_CHROMIUM = '本机没有安装 Chromium，看不到任务的浏览器；安装后重新启动本地服务。'
/** A slower site is shown while it loads. */
const FIRST_PAGE_MS = 5000
const SECOND = 1000
const MINUTE = 60 * SECOND
/** Browsers at once, sleeping ones included. */
const MOST = 6
const LOOK_EVERY = 15 * SECOND
/** How long a browser stays awake for a task that waits: alone, and before somebody who does nothing. */
const PATIENCE = { alone: MINUTE, watched: 10 * MINUTE }

/** Why a browser cannot be shown, as a sentence for the user. */
export class NoBrowser extends Refusal {
  constructor(
    message: string,
    /** Trying again without the user changes nothing. */
    readonly isFinal: boolean,
  ) {
    super(409, message)
  }
}

function checkHasBrowser(task: StoredTask): void {
  if (task.browserProvider === 'desktop') {
    throw new NoBrowser('这个任务在客户端里进行，请在客户端查看浏览器', true)
  }
  if (hasEnded(task)) throw new NoBrowser(ENDED, true)
  if (task.status === 'QUEUED') throw new NoBrowser('任务还在排队，开始后会显示浏览器', false)
}

/** Is called with every page before its first document, which waits for it. */
export type PagePreparation = (
  tab: Tab,
  browser: TaskBrowser,
  taskId: string,
) => void | Promise<void>

/** Somebody who looks at a task's browser. */
export interface Watcher {
  /** The task has moved on, and with it what the user may do. */
  onTaskChanged: () => void
  leave: (message: string, isFinal: boolean) => void
}

interface Seat {
  taskId: string
  browser: Promise<TaskBrowser>
  watchers: Set<Watcher>
  /** When it was last of use to anybody. */
  usedAt: number
  isAsleep: boolean
}

export interface TaskBrowsersOptions {
  /** The Chromium to use; without one tasks have no browser. */
  program: string | undefined
  /** The sample recruiting site, which stands in for invented employers. */
  site: string | undefined
}

/** The browsers of the cloud tasks, at most one for each. */
export function createTaskBrowsers(
  {
    store,
    clock,
    tasks,
    log,
    address,
  }: Pick<ServerParts, 'store' | 'clock' | 'tasks' | 'log' | 'address'>,
  { program, site }: TaskBrowsersOptions,
) {
  const seats = new Map<string, Seat>()
  /** Whoever knows a task's ticket sees its screen. */
  const tickets = new Map<string, string>()
  const preparations = new Set<PagePreparation>()
  const host = createBrowserHost(program ?? '')
  const memory = createBrowserMemory({ store })
  let isClosed = false

  /** Notes on the task what its pages show; it counts as no step of the task. */
  function tellTask(id: string, news: Partial<StoredTask>): void {
    const task = isClosed ? undefined : store.tasks.find(id)
    const isNews =
      task && Object.entries(news).some(([name, value]) => value !== task[name as 'id'])
    if (isNews) tasks.update(task, { ...news, updatedAt: task.updatedAt })
  }

  async function open(task: StoredTask): Promise<TaskBrowser> {
    const browser = await host.open({
      size: remoteViewSizes[0],
      async prepare(tab, opened) {
        await Promise.all([...preparations].map(async (prepare) => prepare(tab, opened, task.id)))
      },
    })
    const ticket = newSecret()
    tickets.set(task.id, ticket)
    const screen = `${address().replace('http', 'ws')}/api/apply/tasks/${task.id}/browser/screen`
    tellTask(task.id, { viewUrl: `${screen}?ticket=${ticket}`, viewerType: 'vnc' })
    const remember = () => {
      const { url } = browser.front
      if (url !== 'about:blank') tellTask(task.id, { activePageUrl: url })
    }
    browser.watch({
      onChanged: remember,
      onAct: ({ actor }) => {
        const acted = store.tasks.find(task.id)
        if (actor !== 'user' || !acted || acted.userActedAfter === acted.turn) return
        store.tasks.change(acted, { userActedAfter: acted.turn })
      },
      onEnded: () => void drop(task.id, '浏览器意外关闭，正在恢复…', false),
    })
    try {
      await memory.hand(task, browser)
      await visit(browser, task)
    } catch (error) {
      await host.close(browser)
      throw error
    }
    return browser
  }

  /** Where the task was, or where it begins. */
  async function visit({ front }: TaskBrowser, { activePageUrl, url }: StoredTask): Promise<void> {
    const arrived = front.nextDocument(FIRST_PAGE_MS)
    front.page.tell('Page.navigate', { url: activePageUrl ?? firstPage(url, site) })
    await arrived
  }

  async function drop(taskId: string, message: string, isFinal: boolean): Promise<void> {
    const seat = seats.get(taskId)
    if (!seat) return
    seats.delete(taskId)
    tickets.delete(taskId)
    tellTask(taskId, { viewUrl: null })
    for (const watcher of seat.watchers) watcher.leave(message, isFinal)
    const task = store.tasks.find(taskId)
    const isOver = !task || hasEnded(task)
    if (isOver) memory.forget(taskId)
    const browser = await seat.browser.catch(() => null)
    if (!browser) return
    if (!isOver) await memory.save(task, browser).catch(() => {})
    await host.close(browser).catch(() => {})
  }

  const isBusy = ({ taskId, watchers }: Seat) =>
    watchers.size > 0 || store.tasks.find(taskId)?.status === 'RUNNING'

  /** The one that was of use longest ago gives way; its task finds its page again later. */
  function makeRoom(): void {
    if (seats.size < MOST) return
    const [idle] = [...seats.values()]
      .filter((seat) => !isBusy(seat))
      .toSorted((a, b) => a.usedAt - b.usedAt)
    if (!idle) throw new NoBrowser('云端浏览器都在使用中，稍后会自动重试。', false)
    void drop(idle.taskId, browserAsleepText, true)
  }

  async function look(seat: Seat): Promise<void> {
    const task = store.tasks.find(seat.taskId)
    if (!task || hasEnded(task)) {
      await drop(seat.taskId, ENDED, true)
      return
    }
    const patience = seat.watchers.size > 0 ? PATIENCE.watched : PATIENCE.alone
    const isNeeded = task.status === 'RUNNING' || clock.now() - seat.usedAt < patience
    if (seat.isAsleep || isNeeded) return
    seat.isAsleep = true
    for (const watcher of seat.watchers) watcher.leave(browserAsleepText, true)
    await seat.browser.then((browser) => browser.sleep()).catch(() => {})
  }

  let isLooking = false
  function lookLater(): void {
    if (isLooking) return
    isLooking = true
    clock.after(LOOK_EVERY, () => {
      isLooking = false
      for (const seat of seats.values()) void look(seat)
      if (seats.size > 0) lookLater()
    })
  }

  // Addresses of an earlier server lead nowhere.
  for (const { id, viewUrl } of program ? store.tasks.all() : []) {
    if (viewUrl) tellTask(id, { viewUrl: null })
  }

  tasks.onUpdate((task) => {
    const seat = seats.get(task.id)
    if (seat && !hasEnded(task)) tellWatchers(seat)
    else if (seat) void drop(task.id, ENDED, true)
    else if (hasEnded(task)) memory.forget(task.id)
  })

  const tellWatchers = (seat: Seat) => {
    for (const watcher of seat.watchers) watcher.onTaskChanged()
  }

  async function reach(task: StoredTask, { isAutomatic = false } = {}): Promise<TaskBrowser> {
    if (!program) throw new NoBrowser(NO_CHROMIUM, true)
    if (isClosed) throw new NoBrowser('本地服务正在关闭', false)
    checkHasBrowser(task)
    let seat = seats.get(task.id)
    if (seat?.isAsleep && isAutomatic) throw new NoBrowser(browserAsleepText, true)
    if (!seat) {
      makeRoom()
      const browser = open(task)
      seat = {
        taskId: task.id,
        browser,
        watchers: new Set(),
        usedAt: 0,
        isAsleep: false,
      }
      seats.set(task.id, seat)
      lookLater()
    }
    seat.usedAt = clock.now()
    seat.isAsleep = false
    try {
      const browser = await seat.browser
      await browser.wake()
      return browser
    } catch (error) {
      log(`A task's browser failed: ${String(error)}`)
      await drop(task.id, '', false)
      throw new NoBrowser('浏览器没能启动，稍后会自动重试。', false)
    }
  }

  return {
    /** Without them a task only tells its story. */
    exist: Boolean(program),
    /** Calls `prepare` with every page of a task's browser before its first document. */
    prepareEach: (prepare: PagePreparation) => void preparations.add(prepare),

    /**
     * The task's browser, opened or woken up. An attempt that nobody asked for (`isAutomatic`) lets a
     * sleeping one sleep.
     */
    reach,

    /** For work of the server's own: a browser beside those of the tasks, gone when the work is done. */
    async borrow<Result>(size: Size, work: (browser: TaskBrowser) => Promise<Result>) {
      const browser = await host.open({ size, prepare: () => {} })
      try {
        return await work(browser)
      } finally {
        await host.close(browser)
      }
    },

    isTicket: (taskId: string, ticket: string) => tickets.get(taskId) === ticket,

    /** Answers how to stop watching. */
    watch(taskId: string, watcher: Watcher): () => void {
      const seat = seats.get(taskId)
      seat?.watchers.add(watcher)
      return () => {
        seat?.watchers.delete(watcher)
        if (seat && !isClosed) seat.usedAt = clock.now()
      }
    },
    /** Its user is at work. */
    touch(taskId: string): void {
      const seat = seats.get(taskId)
      if (seat) seat.usedAt = clock.now()
    },

    async close(): Promise<void> {
      isClosed = true
      seats.clear()
      await host.end()
    },
  }
}

export type TaskBrowsers = ReturnType<typeof createTaskBrowsers>
