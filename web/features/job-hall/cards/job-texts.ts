import type { HallJob } from '@/web/model/jobs/hall-job'

const SHANGHAI = 8 * 3_600_000

/** The day in China of a time; one without an offset is in UTC. Null without a readable time. */
export function shanghaiDate(text: string | null | undefined): string | null {
  if (!text) return null
  const time = new Date(/(Z|[+-]\d\d:\d\d)$/.test(text) ? text : `${text}Z`)
  if (Number.isNaN(time.getTime())) return null
  return new Date(time.getTime() + SHANGHAI).toISOString().slice(0, 10)
}

type Experience = Pick<
  HallJob,
  'experienceRequirement' | 'experienceLevel' | 'yearsMin' | 'yearsMax'
>

export function formatJobExperience(job: Experience): string {
  const { experienceRequirement, experienceLevel, yearsMin, yearsMax } = job
  if (experienceRequirement) return experienceRequirement
  if (experienceLevel === 'unlimited') return '经验不限'
  if (experienceLevel === 'fresh') return '应届／无经验'
  if (yearsMin !== null && yearsMax !== null) {
    return yearsMin === yearsMax ? `${yearsMin} 年` : `${yearsMin}–${yearsMax} 年`
  }
  if (yearsMax !== null) return `${yearsMax} 年以内`
  return yearsMin === null ? '经验未注明' : `${yearsMin} 年及以上`
}

const policies = new Map([
  ['until_filled', '在招 · 招满即止'],
  ['long_term', '在招 · 长期招聘'],
  ['rolling', '在招 · 滚动招聘'],
  ['relative', '在招 · 截止时间见岗位原文'],
])

export function formatRecruitingStatus(
  { status, deadline }: Pick<HallJob, 'status' | 'deadline'>,
  now = new Date(),
): string {
  if (status !== 'open') return '已停止招聘'
  if (deadline?.policy !== 'dated') return policies.get(deadline?.policy ?? '') ?? '在招'
  const day = /^\d{4}-\d\d-\d\d/.exec(deadline.deadline ?? '')?.[0]
  if (!day) return '在招'
  const today = shanghaiDate(now.toISOString()) ?? ''
  return day < today ? `截止日期 ${day} 已过，来源页仍在展示` : `在招 · ${day} 截止`
}

export function formatJobMajors(
  job: Pick<HallJob, 'majorRequirement' | 'majorStatus' | 'major'>,
): string {
  if (job.majorRequirement) return job.majorRequirement
  if (job.majorStatus === 'unrestricted') return '专业不限'
  return job.major.join('、') || '专业未注明'
}

export function formatGraduationYears(
  job: Pick<HallJob, 'graduationYears' | 'graduationRequirement'>,
): string {
  const years = job.graduationYears.map((year) => `${year} 届`).join(' / ')
  return years || job.graduationRequirement || '届别未注明'
}

export function formatLastSeen(job: Pick<HallJob, 'lastSeenAt' | 'status'>): string | null {
  const day = shanghaiDate(job.lastSeenAt)
  return day && job.status === 'open' ? `${day}，来源页仍在发布` : day
}

export function formatPublication({ postedAt, firstSeenAt }: HallJob): string {
  if (postedAt) return `${postedAt.slice(0, 10)} 发布`
  const day = shanghaiDate(firstSeenAt)
  return day ? `${day} 收录 · 发布日期未标注` : '发布日期未标注'
}

/** In place of a logo: the first two characters that tell the employer from others. */
export function abbreviateCompany(name: string): string {
  const short = name.replace(/^(中国|北京|上海|深圳|杭州|广州)/, '')
  return Array.from(short || name)
    .slice(0, 2)
    .join('')
}
