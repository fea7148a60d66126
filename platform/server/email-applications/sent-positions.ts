import type { ServerParts } from '@/platform/server/parts'
import {
  movePosition,
  type StoredPosition,
  trackPosition,
} from '@/platform/server/positions/timeline'
import { splitRecipients } from '@/web/model/applications/email-application'
import { positionDraftFromJob } from '@/web/model/applications/position'
import type { StoredDraft } from './kinds'

type Parts = Pick<ServerParts, 'store' | 'clock' | 'state'>

/** What an employer's text didn't name is called after the address that it was sent to. */
const namesOf = ({ companyName, jobTitle, recipients }: StoredDraft) => ({
  companyName: companyName || (splitRecipients(recipients)[0]?.split('@')[1] ?? ''),
  title: jobTitle || '邮件投递',
})

/** The position on the board that an e-mail applies for. */
function positionOf(parts: Parts, draft: StoredDraft): StoredPosition {
  const { uid, positionId, jobId, sourceUrl } = draft
  const names = namesOf(draft)
  const positions = parts.store.positions.of(uid)
  const known =
    positions.find(({ id }) => id === positionId) ??
    positions.find((one) => jobId && one.jobId === jobId) ??
    positions.findLast((one) => one.companyName === names.companyName && one.title === names.title)
  if (known) return known
  const job = jobId && parts.state.jobs.get(jobId)
  if (job) return trackPosition(parts, uid, positionDraftFromJob(job, 'job_hall'), 'system')
  return trackPosition(parts, uid, { ...names, ...(sourceUrl && { url: sourceUrl }) }, 'system')
}

/** An application that went out by e-mail stands on the board like any other. */
export function showAsApplied(parts: Parts, draft: StoredDraft): void {
  const position = positionOf(parts, draft)
  if (position.status !== 'SCREENED') return
  movePosition(parts, position, 'APPLIED', 'system')
  parts.store.emailDrafts.change(draft, { positionId: position.id })
}

/** The e-mail has reached nobody: what it had moved on the board is still to be applied for. */
export function takeBackApplied(parts: Parts, { uid, positionId }: StoredDraft): void {
  const position = parts.store.positions.find(positionId ?? 0)
  if (position?.uid === uid && position.subStatus === 'APPLIED') {
    movePosition(parts, position, 'PREPARING', 'system')
  }
}
