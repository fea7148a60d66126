import {
  formatGraduationYears,
  formatJobExperience,
  formatJobMajors,
  formatLastSeen,
  formatRecruitingStatus,
} from '@/web/features/job-hall/cards/job-texts'
import { extractJobSourceFields } from '@/web/features/job-hall/job-source-fields'
import type { HallJob, HallJobDetail } from '@/web/model/jobs/hall-job'
import {
  applyTypeLabels,
  educationLabels,
  labelOf,
  normalizeHongKongCity,
  recruitTypeLabels,
} from '@/web/model/jobs/job-vocabulary'

const DAY = 86_400_000

const saying = (value: boolean | null, yes: string, no: string) => {
  if (value === null) return null
  return value ? yes : no
}
const inThousands = (bounds: (number | null)[]) =>
  bounds
    .filter((bound) => bound !== null)
    .map((bound) => `${Math.round(bound / 1000)}k`)
    .join(' - ')

function postingDay(postedAt: string | null, now: number): string | null {
  // Sources announce days that have not come yet.
  return postedAt && !(Date.parse(postedAt) > now + DAY) ? postedAt.slice(0, 10) : null
}

function graduationFacts(job: HallJob) {
  const { graduationYears, graduationRequirement, recruitType } = job
  const isForGraduates = recruitType === 'campus' || recruitType === 'intern'
  if (!isForGraduates && graduationYears.length === 0 && !graduationRequirement) return []
  return [
    { label: '毕业届别', value: formatGraduationYears(job) },
    { label: '毕业时间要求', value: graduationYears.length > 0 ? graduationRequirement : null },
  ]
}

/** All that is known of a job, with where it comes from. Facts without a value are not shown. */
export function listJobFacts(job: HallJob, detail: HallJobDetail | null, now = Date.now()) {
  const source = detail && extractJobSourceFields(detail)
  const categories = [job.category, job.subcategory, job.categoryL3]
  return [
    { label: '原链接招聘单位', value: source?.employer },
    { label: '原链接学历', value: source?.education },
    { label: '原链接地点', value: source?.cities.map(normalizeHongKongCity).join(' / ') },
    { label: '招聘组织', value: source?.orgPath.join(' → ') },
    {
      label: '招聘类型',
      value: job.recruitType && labelOf(recruitTypeLabels, job.recruitType),
    },
    { label: '职类', value: job.category && categories.filter(Boolean).join(' / ') },
    { label: '学历要求', value: job.educationMin && labelOf(educationLabels, job.educationMin) },
    { label: '工作年限', value: formatJobExperience(job) },
    ...graduationFacts(job),
    { label: '专业要求', value: formatJobMajors(job) },
    { label: '海外毕业生', value: saying(job.overseasStudents, '明确接受', '明确不接受') },
    { label: '应届毕业生', value: saying(job.acceptsFreshGrad, '接受', '不接受') },
    { label: '所属行业', value: job.industries.join(' / ') },
    { label: '薪资', value: inThousands([job.salaryMin, job.salaryMax]) },
    {
      label: '投递方式',
      value: job.applyTypes.map((type) => labelOf(applyTypeLabels, type)).join(' / '),
    },
    { label: '招聘邮箱', value: job.applyEmails.join(' / ') },
    { label: '邮件主题要求', value: detail?.emailSubjectRule },
    { label: '投递要求', value: detail?.applyNote },
    { label: '招聘状态', value: formatRecruitingStatus(job, new Date(now)) },
    { label: '最近核验', value: formatLastSeen(job) },
    { label: '发布时间', value: postingDay(job.postedAt, now) },
    { label: '来源', value: job.sourceId },
  ]
}
