import { safeHttpUrl } from '@/web/model/safe-http-url'

const MALFORMED = '岗位选择无效，请返回岗位页重新选择（最多 5 个）'
const UNUSABLE = '岗位选择无效，请返回岗位页重新选择'
const LARGEST_ID = 2_147_483_647

/** Up to five job ids from an address; throws a text for the user. */
export function parseSeoJobIds(text: unknown): number[] {
  if (text === undefined || text === null) return []
  if (typeof text !== 'string' || !/^\d+(,\d+){0,4}$/.test(text)) throw new Error(MALFORMED)
  const ids = text.split(',').map(Number)
  const usable = ids.every((id) => id >= 1 && id <= LARGEST_ID) && new Set(ids).size === ids.length
  if (!usable) throw new Error(UNUSABLE)
  return ids
}

export interface SelectableJob {
  id: number
  status?: string | null
  url?: string | null
}

/** Loads the chosen jobs and refuses those that cannot be applied to on an employer's site. */
export async function validateSelectedJobs<Job extends SelectableJob>(
  ids: number[],
  loadJob: (id: number) => Promise<Job>,
): Promise<Job[]> {
  const jobs = await Promise.all(ids.map(loadJob))
  const entrances = jobs.map((job, i) => {
    const entrance = job.id === ids[i] && job.status === 'open' ? readEntrance(job.url) : null
    if (entrance) return entrance
    throw new Error(`岗位 ${ids[i]} 已停止招聘或没有有效官网入口，请返回岗位页重新选择`)
  })
  if (new Set(entrances).size < entrances.length) {
    throw new Error('所选岗位包含重复官网入口，请返回岗位页分别核对')
  }
  return jobs
}

/** The browser's own form of the address, so that two spellings of one site are equal. */
function readEntrance(url: string | null | undefined): string | null {
  return /^https?:\/\/[^\\\s\p{Cc}]+$/iu.test(url ?? '') ? safeHttpUrl(url) : null
}
