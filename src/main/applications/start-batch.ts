import { browserUrl, findBrowserUrl } from '@/platform/agent-pages'
import type { Account } from '@/src/main/account'
import {
  type ClientState,
  DIRECT_BRIEF,
  type DesktopTask,
  finishedTask,
  newTask,
  ownsTask,
  signedInUid,
  tabUrl,
} from '@/src/main/tasks'
import { type BatchInput, ProfileText } from '@/web/model/client/desktop-bridges'
import { queueBrief } from './queue-brief'
import { requireOwner } from './require-owner'
import { positionTitle, readPositions, trackPosition } from './tracked-positions'

const MOST_LINKS = 20
const MOST_RUNS = 5

export interface BatchParts {
  state: ClientState
  account: Pick<
    Account,
    | 'requireAccount'
    | 'selectedProfileSummary'
    | 'selectedProfileData'
    | 'workspaceRead'
    | 'workspaceWrite'
  >
  tabs: {
    createTab(url: string, task: DesktopTask, options: { activate: boolean }): Promise<unknown>
  }
  drainQueue: () => void
}

/** Makes one application of each link, with its page open; `start` sets their agents to work. */
export function createStartBatch({ state, account, tabs, drainQueue }: BatchParts) {
  /** The server registers an application under a profile, whatever text its agent goes by. */
  async function readProfile(typed: string) {
    const isTyped = typed.trim() !== ''
    const { id } = account.selectedProfileSummary()
    if (id === null) throw new Error('请先选择求职档案')
    const { text } = isTyped ? { text: typed } : await account.selectedProfileData()
    const profileSource = isTyped ? 'manual' : 'selected'
    return { profile: text, profileId: id, profileSource } as const
  }

  /** A site may have led the page on, so the address that it began with counts, too. */
  function isUnderWay(url: string): boolean {
    return [...state.tasks.values()].some(
      (task) =>
        task.kind === 'application' &&
        ownsTask(state, task) &&
        !finishedTask(task) &&
        [tabUrl(state, task), task.applicationUrl].includes(url),
    )
  }

  async function open(tasks: readonly DesktopTask[], isStarted: boolean): Promise<void> {
    const openings = tasks.map((task) => tabs.createTab(task.initialUrl, task, { activate: false }))
    if (isStarted) for (const task of tasks) queueBrief(task, DIRECT_BRIEF)
    await Promise.all(openings)
    drainQueue()
  }

  return async function startBatch({ urls, profile, limit, start }: BatchInput): Promise<void> {
    const isFitting = urls.length > 0 && urls.length <= MOST_LINKS
    if (!isFitting) throw new Error(`每批可建立 1–${MOST_LINKS} 个任务`)
    if (!ProfileText.safeParse(profile).success) throw new Error('简历资料无效')
    const links = new Set(urls.map((url) => browserUrl(url, state.workbenchOrigin)))
    const owner = await requireOwner(account)
    const given = await readProfile(profile)
    const positions = await readPositions(account)
    // Taken for none, every job would be followed twice.
    if (!positions) throw new Error('求职进度暂时不可用，请重新登录')
    const fresh = [...links].filter((url) => !isUnderWay(url))
    if (fresh.length === 0) throw new Error('这些链接已有本地投递任务，请打开原任务继续')
    state.preferences.maxConcurrent = Math.min(
      MOST_RUNS,
      Math.max(1, Math.trunc(limit || MOST_RUNS)),
    )

    const tasks: DesktopTask[] = []
    try {
      for (const url of fresh) {
        const known = positions.find(
          (one) => findBrowserUrl(one.url, state.workbenchOrigin) === url,
        )
        const position = known ?? (await trackPosition(account, owner, { url, source: 'manual' }))
        if (signedInUid(state) !== owner) throw new Error('登录账户已经变化，请重新建立队列')
        const title = positionTitle(position)
        const job = { title, url, applicationUrl: url, positionId: position.id }
        tasks.push(newTask(state, { kind: 'application', ...given, ...job }))
      }
    } finally {
      // What a failure leaves behind goes on by itself.
      await open(tasks, start)
    }
  }
}
