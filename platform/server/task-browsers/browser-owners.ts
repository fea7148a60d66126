import { Refusal } from '@/platform/server/http/envelope'
import type { ServerParts } from '@/platform/server/parts'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import { cardOfLostForm } from '@/platform/server/tasks/lost-form'
import { hasEnded } from '@/platform/server/tasks/tasks'
import type { ViewerType } from '@/web/model/applications/task'
import { firstPage } from './first-page'
import { browsersHere, neededAt } from './next-needed'

const ENDED = '任务已结束，浏览器已关闭'
const MINUTE = 60_000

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

/** Whose browser it is: a task, or a conversation with the job assistant. */
export interface BrowserOwner {
  id: string
  uid: number
  /** Its agent is at work. */
  isWorking: boolean
  /** Its user may operate the browser now. */
  mayAct: boolean
  /** When its user comes to the page, as `neededAt` tells it. */
  neededAt?: number
  /** It needs no browser any more. */
  hasEnded: boolean
  /** Where the browser was last, or where it begins. */
  startUrl: string
  viewUrl: string | null
}

/** What a browser tells of itself. */
export interface BrowserNews {
  viewUrl?: string | null
  viewerType?: ViewerType
  activePageUrl?: string
}

/** One kind of owners, and what becomes of their browsers. */
export interface BrowserOwners {
  /** Browsers at once, sleeping ones included. */
  most: number
  /** Their calls' path, below which each browser is reached. */
  path: string
  find: (id: string) => BrowserOwner | undefined
  all: () => BrowserOwner[]
  /** Throws where it can have none now. */
  assertMayHave: (id: string) => void
  note: (id: string, news: BrowserNews) => void
  onUserActed: (id: string) => void
  /** Whether a login that is made here serves the account's later applications, too. */
  keepsLogins: (uid: number) => boolean
  onUpdate: (listener: (owner: BrowserOwner) => void) => void
  /** How long a browser stays awake of which nobody makes use: alone, and before somebody who looks on. */
  patience: { alone: number; watched: number }
  /** Afterwards it sleeps, or is closed. */
  afterwards: 'sleep' | 'close'
  endedText: string
}

function assertTaskMayHave(task: StoredTask | undefined): void {
  if (task?.browserProvider === 'desktop') {
    throw new NoBrowser('这个任务在客户端里进行，请在客户端查看浏览器', true)
  }
  if (!task || hasEnded(task)) throw new NoBrowser(ENDED, true)
  if (task.status === 'QUEUED') throw new NoBrowser('任务还在排队，开始后会显示浏览器', false)
}

/** The cloud tasks; the sample recruiting site stands in for invented employers. */
export function taskOwners(
  { store, tasks }: Pick<ServerParts, 'store' | 'tasks'>,
  site: string | undefined,
  most = browsersHere(),
): BrowserOwners {
  const describe = (task: StoredTask): BrowserOwner => ({
    id: task.id,
    uid: task.uid,
    isWorking: task.status === 'RUNNING',
    mayAct: task.status === 'IDLE',
    neededAt: neededAt(task),
    hasEnded: hasEnded(task),
    startUrl: task.activePageUrl ?? firstPage(task.url, site),
    viewUrl: task.viewUrl ?? null,
  })

  return {
    most,
    path: '/apply/tasks',
    find(id) {
      const task = store.tasks.find(id)
      return task && describe(task)
    },
    all: () => store.tasks.all().map(describe),
    assertMayHave: (id) => assertTaskMayHave(store.tasks.find(id)),
    /** It counts as no step of the task. */
    note(id, news) {
      const task = store.tasks.find(id)
      const isNews =
        task && Object.entries(news).some(([name, value]) => value !== task[name as 'id'])
      if (!isNews) return
      const card = news.viewUrl === null && cardOfLostForm({ store }, task)
      tasks.update(task, { ...news, ...card, updatedAt: task.updatedAt })
    },
    onUserActed(id) {
      const task = store.tasks.find(id)
      if (!task || task.userActedAfter === task.turn) return
      store.tasks.change(task, { userActedAfter: task.turn })
    },
    keepsLogins: (uid) => store.accounts.find(uid)?.settings.keepSiteLogins !== false,
    onUpdate: (listener) => tasks.onUpdate((task) => listener(describe(task))),
    patience: { alone: MINUTE, watched: 10 * MINUTE },
    afterwards: 'sleep',
    endedText: ENDED,
  }
}
