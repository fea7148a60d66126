import type { ServerParts } from '@/platform/server/parts'
import { findKnownPosition } from '@/platform/server/positions/known-position'
import { type StoredPosition, trackPosition } from '@/platform/server/positions/timeline'
import { UNNAMED_JOB } from '@/web/model/applications/same-job'
import type { StoredTask } from './kinds'

type Parts = Pick<ServerParts, 'store' | 'clock' | 'state'>

const hostOf = (url: string) => new URL(url).hostname.replace(/^www\./, '')

/** An application that began with a link belongs on the board like any other. */
export function positionOf(
  parts: Parts,
  uid: number,
  url: string,
  { employer, job }: { employer: string; job: string },
): StoredPosition {
  const asked = { companyName: employer || hostOf(url), title: job || UNNAMED_JOB, url }
  const known = findKnownPosition(parts.store.positions.of(uid), asked)
  // What was applied for may be another job behind the same entry, unless both are named.
  const isMeant = known && (known.status === 'SCREENED' || (job && known.title !== UNNAMED_JOB))
  return isMeant ? known : trackPosition(parts, uid, asked, 'system')
}

/** What its task is called. */
export const namesOf = ({ companyName, title }: StoredPosition) => ({
  company: companyName,
  jobPosition: title === UNNAMED_JOB ? null : title,
})

export interface TaskNames {
  company?: string | null | undefined
  jobPosition?: string | null | undefined
}

/** Names task and position after what is known by now. What people have named keeps its name. */
export function nameTask(
  { store, tasks }: Pick<ServerParts, 'store' | 'tasks'>,
  task: StoredTask,
  { company, jobPosition }: TaskNames,
): StoredTask {
  const position = store.positions.find(task.positionId ?? 0)
  const host = task.url ? hostOf(task.url) : ''
  if (position?.uid === task.uid) {
    const companyName = position.companyName === host && company
    const title = position.title === UNNAMED_JOB && jobPosition
    if (companyName || title) {
      store.positions.change(position, {
        ...(companyName && { companyName }),
        ...(title && { title }),
      })
    }
  }
  return tasks.update(task, {
    ...(company && { company }),
    ...(jobPosition && { jobPosition }),
  })
}

/** Nobody has said yet whose opening it is. */
export const isUnnamed = ({ url, company, jobPosition }: StoredTask): boolean =>
  !jobPosition || !company || (Boolean(url) && company === hostOf(url!))
