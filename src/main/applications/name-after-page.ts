import type { Account, ServerCopies } from '@/src/main/account'
import type { TabFollower } from '@/src/main/tabs'
import { type ClientState, type DesktopTask, finishedTask, type TaskTab } from '@/src/main/tasks'
import { UNNAMED_JOB } from '@/web/model/applications/same-job'
import { callRequest } from '@/web/model/calls/call-path'
import { positionCalls } from '@/web/model/calls/positions'
import { isJobName, namesInTitle } from '@/web/model/jobs/job-names'
import {
  type KnownPosition,
  type PositionNames,
  positionTitle,
  readPositions,
  siteName,
} from './tracked-positions'

/** Shared with other short looks at a page. */
const WORLD = 1202
const ASKS_FOR_PASSWORD = `Boolean(document.querySelector('input[type=password]'))`

export interface NamingParts {
  state: ClientState
  account: Pick<Account, 'workspaceRead' | 'workspaceWrite'>
  copies: Pick<ServerCopies, 'report'>
  publish: () => void
}

/** What the page's title adds to a position that has only its link; null where it says nothing new. */
function newNames(position: KnownPosition, title: string): Partial<PositionNames> | null {
  const { employer, job } = namesInTitle(title)
  const [found] = [job, title.trim()].filter((text) => isJobName(text, employer))
  const isSiteName = position.companyName === siteName(position.url ?? '')
  const names = {
    ...(employer && isSiteName && { companyName: employer }),
    ...(found && position.title === UNNAMED_JOB && { title: found }),
  }
  return Object.keys(names).length > 0 ? names : null
}

/** Applications that began with a mere link are called after its page. What has a name keeps it. */
export function createNameAfterPage(parts: NamingParts): TabFollower {
  const { state, account, copies, publish } = parts

  async function name(task: DesktopTask, title: string): Promise<void> {
    const positions = await readPositions(account)
    const position = positions?.find(({ id }) => id === task.positionId)
    const names = position && newNames(position, title)
    if (!names || positionTitle(position) !== task.title) return
    const edit = callRequest(positionCalls.edit, { id: position.id, body: names })
    await account.workspaceWrite(edit, task.ownerUid)
    const { companyName: company, title: jobPosition } = { ...position, ...names }
    if (task.serverTask) await copies.report(task, { company, jobPosition })
    task.title = positionTitle({ ...position, ...names })
    publish()
  }

  async function look({ taskId, title, view }: TaskTab): Promise<void> {
    const task = state.tasks.get(taskId)
    const isUnnamed = task?.title.endsWith(` · ${UNNAMED_JOB}`)
    if (!task || !isUnnamed || finishedTask(task)) return
    // Who lets the user in there is often somebody else, and no job in any case.
    if (await view.page.runIsolated(WORLD, [ASKS_FOR_PASSWORD])) return
    await name(task, title)
  }

  return {
    async added(tab) {
      // Some pages never finish, and others have their title from a script.
      for (const event of ['domReady', 'loadFinished'] as const) {
        // Under its link's name the application goes on as well.
        tab.view.page.on(event, () => void look(tab).catch(() => {}))
      }
    },
    removed() {},
  }
}
