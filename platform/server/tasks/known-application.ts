import { Refusal } from '@/platform/server/http/envelope'
import type { ServerParts } from '@/platform/server/parts'
import { isSameJob, knownApplicationText } from '@/web/model/applications/same-job'
import { serverErrorCodes } from '@/web/model/error-codes'
import type { StoredTask } from './kinds'
import { hasEnded } from './tasks'

type AskedJob = Pick<StoredTask, 'url' | 'positionId' | 'jobPosition'>

/** The application to the same job that is under way, else the last one that was sent. */
function findKnown({ store }: Pick<ServerParts, 'store'>, uid: number, asked: AskedJob) {
  const isMeant = ({ url, positionId, jobPosition: title, status }: StoredTask) =>
    status !== 'CLOSED' &&
    ((positionId && positionId === asked.positionId) ||
      isSameJob({ url, title }, { url: asked.url, title: asked.jobPosition }))
  const known = store.tasks.of(uid).filter(isMeant)
  return known.find((task) => !hasEnded(task)) ?? known.at(-1)
}

/**
 * A click that is repeated, made in two places, or long after the first one starts nothing twice.
 * `hint`: what to do, for whoever can't be asked on the spot.
 */
export function refuseTwice(
  parts: Pick<ServerParts, 'store'>,
  uid: number,
  asked: AskedJob,
  hint = '',
): void {
  const known = findKnown(parts, uid, asked)
  if (!known) return
  const code = serverErrorCodes.ALREADY_APPLYING
  throw new Refusal(409, knownApplicationText(known) + hint, { code })
}
