import type { HallJob } from '@/web/model/jobs/hall-job'
import type { Candidate } from './candidate'
import { isSought } from './fit'
import { canApply } from './obstacles'

/** With what is close to it. In the person's own words while they name one position: not an employer, several or a sentence. */
function wishOf({ wishes, isWished }: Candidate): string {
  const [first = '', ...more] = wishes?.positions ?? []
  return isWished &&
    first &&
    more.length === 0 &&
    first.length <= 10 &&
    !/[，,。；;、/想找或和\s]/.test(first)
    ? `「${first}」及相近`
    : '合适的'
}

/**
 * Wishes rank, so what nobody offers is followed by the next best: that is said, when fewer than
 * `enough` jobs are what somebody looks for.
 */
export function noticeOf(
  jobs: readonly HallJob[],
  candidate: Candidate,
  enough = 5,
): string | undefined {
  if (jobs.length === 0) return undefined
  const open = jobs.filter((job) => job.status === 'open' && canApply(job, candidate))
  const [first] = open
  if (!first) return '暂时没有你能申请的岗位：学历、届别或招聘类型不符合'
  const right = open.filter((job) => isSought(job, candidate).direction)
  const here = right.filter((job) => isSought(job, candidate).place)
  if (here.length >= enough) return undefined
  const wish = wishOf(candidate)
  if (right.length === 0) return `暂时没有${wish}岗位，先看看其他能申请的`
  const wishedCities = [...candidate.places.cities]
  const cities = wishedCities.slice(0, 2).join('、') + (wishedCities.length > 2 ? '等地' : '')
  if (here.length === right.length) {
    return `${wish}岗位暂时只有 ${here.length} 个，后面是其他方向的`
  }
  return here.length === 0
    ? `${cities}暂无${wish}岗位，看看${right[0]!.cities[0]}等地的`
    : `${cities}只有 ${here.length} 个${wish}岗位，后面是其他城市的`
}

/** The same of further jobs, when the best have been seen. */
export function noticeOfMore(jobs: readonly HallJob[], candidate: Candidate): string | undefined {
  const sought = jobs.map((job) => isSought(job, candidate))
  if (sought.some(({ direction, place }) => direction && place) || jobs.length === 0)
    return undefined
  const isElsewhere = sought.some(({ direction }) => direction)
  return isElsewhere
    ? `期望城市没有更多${wishOf(candidate)}岗位了，看看其他城市的`
    : `没有更多${wishOf(candidate)}岗位了，看看其他方向的`
}
