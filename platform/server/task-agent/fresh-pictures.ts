import { evaluate, pageCall } from '@/platform/chromium/protocol'
import type { ServerParts } from '@/platform/server/parts'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import { manualAttentionKind } from '@/web/model/applications/waiting-hint'
import renewPicture from './in-page/renew-picture.js?in-page'

const originOf = ({ url }: StoredTask) => (url && URL.canParse(url) ? new URL(url).origin : null)

/**
 * Sites keep the letters of one picture for each visitor: what another application has been shown since makes
 * this one's void. So its user gets a new one as they come to read it.
 */
export function createFreshPictures({ store, browsers }: Pick<ServerParts, 'store' | 'browsers'>) {
  /** When another application had last been at work, by the task whose picture is newer. */
  const seen = new Map<string, number>()

  return async function renew(taskId: string): Promise<void> {
    const task = store.tasks.find(taskId)
    if (task?.status !== 'IDLE' || manualAttentionKind(task.attention) !== 'verification') return
    const others = store.tasks
      .of(task.uid)
      .filter((one) => one.id !== taskId && originOf(one) === originOf(task))
    const last = Math.max(0, ...others.map(({ updatedAt }) => updatedAt.getTime()))
    const known = seen.get(taskId) ?? Date.parse(task.attention!.createdAt)
    if (last <= known) return
    seen.set(taskId, last)
    const { front } = await browsers.reach(task)
    await evaluate(front.page, pageCall(renewPicture))
  }
}
