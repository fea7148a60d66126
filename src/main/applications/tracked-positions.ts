import { z } from 'zod'
import { type Account, readList } from '@/src/main/account'
import { type PositionCreateRequest, TrackedPosition } from '@/web/model/applications/position'
import { UNNAMED_JOB } from '@/web/model/applications/same-job'
import { callRequest } from '@/web/model/calls/call-path'
import { positionCalls } from '@/web/model/calls/positions'
import { listedRecords } from '@/web/model/listed-records'

/** A position of the user's progress board, as far as applications look at it. */
export const KnownPosition = TrackedPosition.pick({
  url: true,
  title: true,
  companyName: true,
  status: true,
  source: true,
  jobId: true,
}).extend({ id: z.number().int() })
export type KnownPosition = z.infer<typeof KnownPosition>

/** Null without a login, or when the server sends no list. */
export async function readPositions({
  workspaceRead,
}: Pick<Account, 'workspaceRead'>): Promise<KnownPosition[] | null> {
  const answer = await workspaceRead('positions')
  if (answer.unauthenticated) return null
  return readList(KnownPosition, listedRecords(answer.result))
}

type PositionFacts = Partial<PositionCreateRequest> & { url: string }

const TITLE_LENGTH = 80

export type PositionNames = Pick<KnownPosition, 'companyName' | 'title'>

/** What an application for the position is called. */
export const positionTitle = ({ companyName, title }: PositionNames) =>
  `${companyName} · ${title}`.slice(0, TITLE_LENGTH)

/** What an employer is called until its page has said more. */
export const siteName = (url: string) =>
  URL.canParse(url) ? new URL(url).hostname.replace(/^www\./, '') : ''

/** Puts the job at this address on the progress board, under its site's name while it has no other. */
export async function trackPosition(
  { workspaceWrite }: Pick<Account, 'workspaceWrite'>,
  owner: number | null,
  { url, title = UNNAMED_JOB, companyName, ...details }: PositionFacts,
): Promise<KnownPosition> {
  const body = { ...details, title, companyName: companyName ?? siteName(url), url }
  return KnownPosition.parse(
    await workspaceWrite(callRequest(positionCalls.track, { body }), owner),
  )
}
