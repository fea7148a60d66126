import { z } from 'zod'
import type { Account } from '@/src/main/account'
import { PositionCreateRequest, type PositionSource } from '@/web/model/applications/position'
import type { ApplicationStart } from '@/web/model/client/desktop-bridges'
import { HallJob } from '@/web/model/jobs/hall-job'
import { type KnownPosition, readPositions } from './tracked-positions'

const OpenJob = HallJob.pick({
  title: true,
  company: true,
  brand: true,
  cities: true,
  snippet: true,
}).extend({
  url: z.string().min(1),
  status: z.literal('open'),
})

/** What a new position can be told of itself; what cannot be read is left out. */
const { shape } = PositionCreateRequest
const Details = z.object({
  title: shape.title.optional().catch(undefined),
  companyName: shape.companyName.optional().catch(undefined),
  requirement: shape.requirement.catch(undefined),
  companyDetail: shape.companyDetail.catch(undefined),
  city: shape.city.catch(undefined),
  salary: shape.salary.catch(undefined),
  deadlineAt: shape.deadlineAt.catch(undefined),
  note: shape.note.catch(undefined),
  source: shape.source.catch(undefined),
  jobId: shape.jobId.catch(undefined),
})
export type PositionDetails = z.infer<typeof Details>

/** What is applied for, before it has a position or a task. */
export interface StartTarget {
  url: string | null | undefined
  details: PositionDetails
  /** What its employer is known as. */
  brand?: string | null | undefined
  positions: readonly KnownPosition[]
}

const givenJob = ({ url, details }: ApplicationStart) => ({
  url,
  details: Details.safeParse(details).data ?? {},
})

async function readJob(
  { workspaceRead }: Pick<Account, 'workspaceRead'>,
  id: number,
  source: PositionSource,
): Promise<Omit<StartTarget, 'positions'>> {
  if (!Number.isSafeInteger(id) || id < 1) throw new Error('jobId 无效')
  const job = OpenJob.safeParse((await workspaceRead('job', { id })).result).data
  if (!job) throw new Error('岗位未在招或缺少官网链接')
  const { title, company: companyName, brand, snippet, cities, url } = job
  const city = cities.slice(0, 3).join(' / ') || null
  const requirement = snippet ?? undefined
  return { url, brand, details: { title, companyName, requirement, city, source, jobId: id } }
}

/** Looks the job and the position up on the server; `assertOwner` is asked after every wait. */
export async function findTarget(
  account: Pick<Account, 'workspaceRead'>,
  input: ApplicationStart,
  source: PositionSource,
  assertOwner: () => void,
): Promise<StartTarget> {
  const positions = await readPositions(account)
  assertOwner()
  if (!positions) throw new Error('求职进度暂时不可用，请重新登录')
  const { jobId, positionId } = input
  const job = jobId === undefined ? givenJob(input) : await readJob(account, jobId, source)
  assertOwner()
  const position = positions.find(({ id }) => id === positionId)
  if (positionId && !position) {
    throw new Error('positionId 只接受求职进度记录 ID；岗位大厅请使用 jobId')
  }
  return { ...job, url: job.url ?? position?.url, positions }
}
