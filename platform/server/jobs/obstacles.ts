import type { HallJob } from '@/web/model/jobs/hall-job'
import { EducationLevel, educationLabels } from '@/web/model/jobs/job-vocabulary'
import type { Candidate } from './candidate'
import type { PersonFacts } from './person-facts'

const rankOf = (level: EducationLevel) => EducationLevel.options.indexOf(level)

function degree({ educationMin }: HallJob, { education }: PersonFacts) {
  const asked = EducationLevel.safeParse(educationMin).data ?? 'none'
  // Most who don't say it have, or will have, a bachelor's degree.
  const isTooHigh = rankOf(asked) > rankOf(education ?? 'bachelor')
  return isTooHigh ? `要求${educationLabels[asked]}学历` : undefined
}

function cohort({ graduationYears }: HallJob, { graduationYear }: PersonFacts) {
  const isOpen =
    !graduationYears.length || !graduationYear || graduationYears.includes(graduationYear)
  return isOpen ? undefined : `只面向 ${graduationYears.join('、')} 届`
}

function past(job: HallJob, { isStudent, yearsOfWork }: PersonFacts, asksForWork: boolean) {
  const { recruitType, acceptsFreshGrad, yearsMin } = job
  if (recruitType === 'intern' && !isStudent) return '面向在校学生'
  if (recruitType !== 'social') return undefined
  if ((yearsMin ?? 0) > yearsOfWork) return `要求 ${yearsMin} 年以上工作经验`
  // Employers who look for people with a past say so seldom.
  return isStudent && !acceptsFreshGrad && !asksForWork ? '面向已经工作的人' : undefined
}

/** Why somebody can't apply; nothing when they can, as far as known. */
export function obstacleOf(job: HallJob, { facts, wishes }: Candidate): string | undefined {
  const kinds: readonly unknown[] = wishes?.recruitTypes ?? []
  if (kinds.length > 0 && !kinds.includes(job.recruitType)) return '招聘类型与期望不同'
  return degree(job, facts) ?? cohort(job, facts) ?? past(job, facts, kinds.includes('social'))
}

/** Nobody is recommended what they can't apply for. */
export const canApply = (job: HallJob, candidate: Candidate) =>
  obstacleOf(job, candidate) === undefined
