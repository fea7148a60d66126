import { setTimeout as sleep } from 'node:timers/promises'
import { lookAt } from '@/platform/server/link-routes/opened-page'
import { namesOn } from '@/platform/server/link-routes/route-of-page'
import type { ServerParts } from '@/platform/server/parts'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import { isUnnamed, nameTask } from '@/platform/server/tasks/task-position'

const NAMED_WITHIN = 3000

/** Whose opening it is stands on the page, whatever the link was called. */
export async function nameAfterPage(
  parts: Pick<ServerParts, 'store' | 'tasks'>,
  task: StoredTask,
  browser: TaskBrowser,
): Promise<void> {
  if (!isUnnamed(task)) return
  const late = sleep(NAMED_WITHIN, null, { ref: false })
  const seen = await Promise.race([lookAt(browser.front.page).catch(() => null), late])
  const { employer, job } = seen ? namesOn(seen) : { employer: '', job: '' }
  const current = parts.store.tasks.find(task.id)
  if (current && (employer || job)) {
    nameTask(parts, current, { company: employer, jobPosition: job })
  }
}
