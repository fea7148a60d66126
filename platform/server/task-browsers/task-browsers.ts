import { newSecret } from '@/platform/server/accounts/accounts'
import type { ServerParts } from '@/platform/server/parts'
import { browserAsleepText, remoteViewSizes } from '@/web/model/browsers/page-input'
import type { Size, TaskBrowser } from './browser'
import type { BrowserHost } from './browser-host'
import { createBrowserMemory } from './browser-memory'
import {
  type BrowserNews,
  type BrowserOwner,
  type BrowserOwners,
  NoBrowser,
} from './browser-owners'
import { neededLast } from './next-needed'
import type { Tab } from './tab'

const NO_CHROMIUM = '本机没有安装 Chromium，看不到任务的浏览器；安装后重新启动本地服务。'
/** A slower site is shown while it loads. */
const FIRST_PAGE_MS = 5000
const SECOND = 1000
const LOOK_EVERY = 15 * SECOND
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

/** The browsers of one kind of owners, cloud tasks for example: at most one for each. */
export function createTaskBrowsers(
  { store, clock, log, address }: Pick<ServerParts, 'store' | 'clock' | 'log' | 'address'>,
  owners: BrowserOwners,
  /** Without a Chromium nobody has a browser. */
  host: BrowserHost,
) {
  const seats = new Map<string, Seat>()
  /** Whoever knows a task's ticket sees its screen. */
  const tickets = new Map<string, string>()
  const preparations = new Set<PagePreparation>()
  const memory = createBrowserMemory({ store }, owners)
  let isClosed = false
  let onWatched: (taskId: string) => void = () => {}

  function tell(id: string, news: BrowserNews): void {
    if (!isClosed) owners.note(id, news)
  }

  async function open(task: BrowserOwner): Promise<TaskBrowser> {
    const browser = await host.open({
      size: remoteViewSizes[0],
      async prepare(tab, opened) {
        await Promise.all([...preparations].map(async (prepare) => prepare(tab, opened, task.id)))
      },
    })
    const ticket = newSecret()
    tickets.set(task.id, ticket)
    const screen = `${address().replace('http', 'ws')}/api${owners.path}/${task.id}/browser/screen`
    tell(task.id, { viewUrl: `${screen}?ticket=${ticket}`, viewerType: 'vnc' })
    const remember = () => {
      const { url } = browser.front
      if (url !== 'about:blank') tell(task.id, { activePageUrl: url })
    }
    browser.watch({
      onChanged: remember,
      onAct: ({ actor }) => {
        if (actor === 'user') owners.onUserActed(task.id)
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
  async function visit({ front }: TaskBrowser, { startUrl: url }: BrowserOwner): Promise<void> {
    if (url === 'about:blank') return
    const arrived = front.nextDocument(FIRST_PAGE_MS)
    front.page.tell('Page.navigate', { url })
    await arrived
  }

  async function drop(
    taskId: string,
    message: string,
    isFinal: boolean,
    isRemembered = true,
  ): Promise<void> {
    const seat = seats.get(taskId)
    if (!seat) return
    seats.delete(taskId)
    tickets.delete(taskId)
    tell(taskId, { viewUrl: null })
    for (const watcher of seat.watchers) watcher.leave(message, isFinal)
    const task = owners.find(taskId)
    const isOver = !task || task.hasEnded || !isRemembered
    if (isOver) memory.forget(taskId)
    const browser = await seat.browser.catch(() => null)
    if (!browser) return
    if (!isOver) await memory.save(task, browser).catch(() => {})
    await host.close(browser).catch(() => {})
  }

  const isBusy = ({ taskId, watchers }: Seat) => watchers.size > 0 || owners.find(taskId)?.isWorking

  /** The one that is needed last gives way; its task finds its page again later. */
  function makeRoom(): void {
    if (seats.size < owners.most) return
    const idle = [...seats.values()].filter((seat) => !isBusy(seat))
    const last = neededLast(
      idle.map((seat) => ({ ...seat, neededAt: owners.find(seat.taskId)?.neededAt ?? 0 })),
    )
    if (!last) throw new NoBrowser('云端浏览器都在使用中，稍后会自动重试。', false)
    void drop(last.taskId, browserAsleepText, true)
  }

  async function look(seat: Seat): Promise<void> {
    const task = owners.find(seat.taskId)
    if (!task || task.hasEnded) {
      await drop(seat.taskId, owners.endedText, true)
      return
    }
    const patience = owners.patience[seat.watchers.size > 0 ? 'watched' : 'alone']
    const isNeeded = task.isWorking || clock.passed() - seat.usedAt < patience
    if (seat.isAsleep || isNeeded) return
    if (owners.afterwards === 'close') {
      await drop(seat.taskId, owners.endedText, true)
      return
    }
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
  for (const { id, viewUrl } of host.exists ? owners.all() : []) {
    if (viewUrl) tell(id, { viewUrl: null })
  }

  owners.onUpdate(({ id, hasEnded }) => {
    const seat = seats.get(id)
    if (seat && !hasEnded) tellWatchers(seat)
    else if (seat) void drop(id, owners.endedText, true)
    else if (hasEnded) memory.forget(id)
  })

  const tellWatchers = (seat: Seat) => {
    for (const watcher of seat.watchers) watcher.onTaskChanged()
  }

  async function reach({ id }: { id: string }, { isAutomatic = false } = {}): Promise<TaskBrowser> {
    if (!host.exists) throw new NoBrowser(NO_CHROMIUM, true)
    if (isClosed) throw new NoBrowser('本地服务正在关闭', false)
    owners.assertMayHave(id)
    const task = owners.find(id)
    if (!task) throw new NoBrowser(owners.endedText, true)
    let seat = seats.get(id)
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
    seat.usedAt = clock.passed()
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
    exist: host.exists,
    owners,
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
      onWatched(taskId)
      return () => {
        seat?.watchers.delete(watcher)
        if (seat && !isClosed) seat.usedAt = clock.passed()
      }
    },
    /** Calls back with each task whose browser somebody begins to look at. */
    whenWatched: (listener: typeof onWatched) => void (onWatched = listener),
    /** Its user is at work. */
    touch(taskId: string): void {
      const seat = seats.get(taskId)
      if (seat) seat.usedAt = clock.passed()
    },

    /** Answers whether the account has the login by which a site has let the task's user in. */
    async keepLogin(taskId: string): Promise<boolean> {
      const [owner, seat] = [owners.find(taskId), seats.get(taskId)]
      return owner && seat ? memory.keepLogin(owner, await seat.browser) : false
    },
    /** The task's next browser begins as a new task's does: with the account's logins. */
    renew(taskId: string): void {
      memory.forget(taskId)
      void drop(taskId, '正在用你已有的登录重新打开网页…', false, false)
    },

    /** Its pages are gone; what its sites know of their visitor stays until the owner ends. */
    release: (taskId: string) => drop(taskId, owners.endedText, true),
    async close(): Promise<void> {
      isClosed = true
      seats.clear()
      await memory.saveRest()
    },
  }
}

export type TaskBrowsers = ReturnType<typeof createTaskBrowsers>
