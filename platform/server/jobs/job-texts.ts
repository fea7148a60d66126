import type { HallJob } from '@/web/model/jobs/hall-job'
import { educationLabels, labelOf } from '@/web/model/jobs/job-vocabulary'

const duties = [
  (job: HallJob) =>
    `负责${job.subcategory}方向的日常工作，与上下游团队一起把目标拆成可以落地的计划。`,
  (job: HallJob) => `独立承担${job.categoryL3}的一个完整模块，从调研、方案到上线复盘都由你跟进。`,
  (job: HallJob) =>
    `用 ${job.skills[0]} 解决${job.industries[0]}业务中的实际问题，并沉淀成团队可复用的方法。`,
  () => '每两周与导师一对一，参与评审和分享，遇到问题及时提出来一起解决。',
  (job: HallJob) => `跟踪${job.industries[0]}行业的新做法，提出改进建议并推动小范围试行。`,
  () => '整理过程文档，让接手的同事不用再从头问起。',
]

const perks = [
  '入职即配导师，试用期薪资不打折。',
  '弹性工作时间，每年两次调薪机会。',
  '提供餐补、住房补贴和年度体检。',
  '表现优秀的实习生可以提前拿到转正录用。',
]

function demands(job: HallJob): string[] {
  const education = job.educationMin && job.educationMin !== 'none'
  return [
    education
      ? `${labelOf(educationLabels, job.educationMin)}及以上学历，${job.majorRequirement ?? '专业不限'}。`
      : '学历不限，看重能力和态度。',
    `熟悉 ${job.skills.slice(0, 2).join('、')}，有相关课程、项目或实习经历优先。`,
    job.experienceRequirement ?? '愿意沟通，对结果负责，能接受一定的变化。',
    ...(job.skills.length > 2 ? [`了解 ${job.skills.slice(2).join('、')}者更佳。`] : []),
  ]
}

/** The whole advertisement. Some sources deliver it as markup. */
export function describeJob(job: HallJob): string {
  const start = job.id % duties.length
  const chosen = [0, 1, 2, 4].map((step) => duties[(start + step) % duties.length]!(job))
  const parts: [string, string[]][] = [
    ['岗位职责', chosen],
    ['任职要求', demands(job)],
    ['我们提供', [perks[job.id % perks.length]!, perks[(job.id + 1) % perks.length]!]],
  ]
  if (job.id % 3 === 0) {
    return parts
      .map(
        ([title, lines]) =>
          `<p>${title}</p><ul>${lines.map((line) => `<li>${line}</li>`).join('')}</ul>`,
      )
      .join('')
  }
  return parts
    .map(([title, lines]) => [title, ...lines.map((line, at) => `${at + 1}. ${line}`)].join('\n'))
    .join('\n\n')
}
