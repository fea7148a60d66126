import { availableParallelism, totalmem } from 'node:os'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import { isAskedAnew } from '@/web/model/applications/form-changes'
import { manualAttentionKind } from '@/web/model/applications/waiting-hint'

const MEGABYTE = 1024 * 1024
/** The pages of a recruiting site, with what they keep in memory. */
const EACH = 400 * MEGABYTE
const FEWEST = 4
const MOST = 40

/** Browsers that a computer has room for at once, beside all else that runs there. */
export function browsersFor(memory: number): number {
  return Math.min(MOST, Math.max(FEWEST, Math.floor(memory / 2 / EACH)))
}
const memoryHere = () => Math.min(totalmem(), process.constrainedMemory() || Infinity)
export const browsersHere = (): number => browsersFor(memoryHere())

const FEWEST_AT_WORK = 3
/** Forms that wait for their user keep their browsers meanwhile. */
const SHARE_AT_WORK = 1 / 3

/** Cores that are left to all else. */
const SHARE_OF_CORES = 3 / 4

/** Browsers in which agents work at the same time: each keeps a core busy. */
export function browsersAtWorkFor(memory: number, cores: number): number {
  const room = Math.floor(browsersFor(memory) * SHARE_AT_WORK)
  return Math.max(FEWEST_AT_WORK, Math.min(Math.floor(cores * SHARE_OF_CORES), room))
}
export const browsersAtWorkHere = (): number =>
  browsersAtWorkFor(memoryHere(), availableParallelism())

type Waiting = Pick<
  StoredTask,
  'attention' | 'pendingSubmission' | 'submissionConfirmation' | 'updatedAt'
>

/**
 * The order in which a user comes to the pages of the tasks that wait for them: a code or a login is lost
 * with its page, a form that was approved is not.
 */
const inOrder: ((task: Waiting) => unknown)[] = [
  ({ attention }) => attention?.smsCode ?? attention?.emailCode,
  ({ pendingSubmission }) => pendingSubmission,
  ({ attention }) => manualAttentionKind(attention),
  // Its user has approved once already: were it lost again, there would be no end to it.
  ({ submissionConfirmation: card }) => card?.status === 'pending' && isAskedAnew(card),
  ({ submissionConfirmation: card }) => card?.status === 'pending',
  ({ attention }) => attention,
]

/** Longer than any time since 1970, in milliseconds. */
const APART = 1e14

/** The smaller, the sooner. Of two that wait for the same, the older one comes first. */
export function neededAt(task: Waiting): number {
  const place = inOrder.findIndex((isWaiting) => isWaiting(task))
  const since = task.attention ? Date.parse(task.attention.createdAt) : task.updatedAt.getTime()
  return (place < 0 ? inOrder.length : place) * APART + since
}

interface Idle {
  neededAt: number
  usedAt: number
}
/** The one that gives way: its user needs it last, or has left it longest ago. */
export const neededLast = <One extends Idle>(idle: readonly One[]): One | undefined =>
  idle.toSorted((a, b) => b.neededAt - a.neededAt || a.usedAt - b.usedAt)[0]
