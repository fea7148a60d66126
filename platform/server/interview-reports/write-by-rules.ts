import { toldPoints } from '@/platform/server/profiles/told-points'
import type {
  ReportProjectPrep,
  ReportSubjectiveAnswer,
} from '@/web/model/interviews/interview-report'
import { isFromTarget } from '@/web/model/interviews/report-target'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import type { ReportPiece } from './kinds'
import { indexQuestions, type ReportChanges, type ReportSource } from './report-writer'
import type { WriteUp } from './write-ups/catalogue'

type Text = string | string[] | null | undefined
const listOf = (text: Text): string[] => [text ?? []].flat().filter(Boolean)

interface Experience {
  name: string
  role: string
  told: string
}

/** What the user can tell of, the latest job first. */
function experiencesOf(profile: ProfileRecord): Experience[] {
  const jobs = profile.work_experience?.map(
    ({ company, position, job_description, achievements }) => ({
      name: `${company} · ${position}`,
      role: `在${company}担任${position}`,
      told: toldPoints([...listOf(job_description), ...listOf(achievements)]),
    }),
  )
  const projects = profile.project_experience?.map(({ project_name, project_description }) => ({
    name: project_name,
    role: `在「${project_name}」中`,
    told: toldPoints(project_description),
  }))
  return [...(jobs ?? []), ...(projects ?? [])].filter(({ told }) => told)
}

const skillsOf = ({ skills }: ProfileRecord) => listOf(skills?.computer_skills).slice(0, 4)

const targetOf = ({ report: { companies, positions } }: ReportSource) => ({
  company: companies.join('、'),
  position: positions.join('、'),
})

function tellRounds(writeUps: readonly WriteUp[]): string {
  const told = writeUps.flatMap(({ interviewRounds }) => interviewRounds ?? [])
  const [least, most] = [Math.min(...told), Math.max(...told)]
  if (!told.length) return '没有写到面试轮次'
  return `写到 ${least === most ? most : `${least} 到 ${most}`} 轮面试`
}

/** What the companies' own write-ups say, and what is only known from others. */
function describeInterviews({ report, writeUps }: ReportSource): string {
  const own = writeUps.filter((one) => isFromTarget(report.companies, one))
  const others = writeUps.filter((one) => !own.includes(one))
  const untold = report.companies.filter(
    (company) => !own.some((one) => isFromTarget([company], one)),
  )
  const names = [...new Set(own.map(({ company }) => company))].join('、')
  return [
    own.length && `${names}的 ${own.length} 篇面经${tellRounds(own)}。`,
    untold.length && `没有找到${untold.join('、')}的面经。`,
    others.length && `其他公司的 ${others.length} 篇同类面经${tellRounds(others)}，仅供参考。`,
    report.topDirections.length && `合起来题目最多的方向是${report.topDirections.join('、')}。`,
  ]
    .filter(Boolean)
    .join('')
}

function writeSummary(source: ReportSource): ReportChanges {
  const { report, profile } = source
  const known = profile ? skillsOf(profile) : []
  const experiences = profile ? experiencesOf(profile) : []
  return {
    summary: {
      positionOverview: describeInterviews(source),
      matchAnalysis: profile
        ? `你的简历里有 ${experiences.length} 段可以展开的经历${known.length ? `，并写明会用 ${known.join('、')}` : ''}。面试官大概率从最近的一段问起，请先准备它的背景、做法和结果。`
        : '关联简历后，这里会对照你的经历。',
      careerProspects: '可以在反问环节了解团队的培养方式和晋升节奏。',
      strengths: [
        ...experiences.slice(0, 2).map(({ name }) => `有实际经历：${name}`),
        ...known.slice(0, 2).map((skill) => `熟悉「${skill}」`),
      ],
      weaknesses: [
        {
          weakness: '经历里的数字容易被追问来源',
          solution: '为每个数字准备一句“怎么统计的、和谁相比”。',
        },
        {
          weakness: `${report.topDirections[0] ?? '基础知识'}方面的题最多，临场容易只说结论`,
          solution: '按“结论、原因、例子”各说一句，再等追问。',
        },
      ],
      answerStrategy:
        '先过一遍多篇面经都问到的高频题，再把每段经历讲成两分钟的故事，最后准备反问。',
    },
  }
}

function writeIntroduction(source: ReportSource, profile: ProfileRecord): ReportChanges {
  const { company, position } = targetOf(source)
  const { name } = profile.basic_info ?? {}
  const [school] = profile.education_background ?? []
  const skills = skillsOf(profile)
  const lines = [
    `面试官好，我是${name || '……'}${school ? `，就读于${school.school}${school.major}专业` : ''}，应聘${position}岗位。`,
    ...experiencesOf(profile)
      .slice(0, 2)
      .map(({ role, told }) => `${role}，${told}。`),
    ...(skills.length ? [`平时常用 ${skills.join('、')}。`] : []),
    `我希望在${company}继续把这些经验用到实际业务里，谢谢。`,
  ]
  return { selfIntroduction: lines.join('\n') }
}

function prepareProject({ name, told }: Experience, skills: string[]): ReportProjectPrep {
  return {
    projectName: name,
    answer: `${told}。\n讲述顺序：当时的问题 → 你负责的部分 → 关键的选择 → 结果和数字。`,
    potentialQuestions: [
      {
        question: '你在其中具体负责哪一部分？',
        answer: '只说自己做的，并点明和其他人的分工。',
      },
      {
        question: '如果重新做一次，你会改变什么？',
        answer: '选一个当时受时间限制的决定，说明现在会怎样做、预计有什么不同。',
      },
      {
        question: '结果是怎样衡量的？',
        answer: '说清指标、统计时间和对比对象；没有数字时说谁在使用、反馈如何。',
      },
    ],
    keywords: skills,
  }
}

function answerQuestions(source: ReportSource, profile: ProfileRecord): ReportChanges {
  const { company, position } = targetOf(source)
  const [best, second = best] = experiencesOf(profile)
  const rows: Omit<ReportSubjectiveAnswer, 'questionId'>[] = [
    {
      question: '介绍一段你最有成就感的经历',
      keypoints: ['背景', '自己的部分', '结果'],
      answer: best
        ? `我想讲${best.name}。${best.told}。最有成就感的是结果能被别人用上。`
        : '选一件你主动推动、并且有结果的事，按背景、做法、结果来讲。',
    },
    {
      question: '遇到过最大的困难是什么？你是怎么解决的？',
      keypoints: ['困难具体在哪里', '试过的办法', '学到什么'],
      answer: second
        ? `在${second.name}中，最难的是在有限的时间里分清先后。我先列出必须完成的部分，和相关的人确认，再逐项推进。`
        : '选一个真实的困难，重点讲你做了哪些尝试。',
    },
    {
      question: `为什么想应聘${position}岗位？`,
      keypoints: ['经历', '兴趣', '岗位'],
      answer: `${best ? `${best.name}让我确认自己喜欢这类工作。` : ''}${company}的这个岗位能让我接触真实的业务，也和我想长期积累的方向一致。`,
    },
  ]
  return { subjectiveQAs: rows.map((row, at) => ({ ...row, questionId: at + 1 })) }
}

/** Fills in what is known, where no model writes. */
export function writeByRules(piece: ReportPiece, source: ReportSource): ReportChanges {
  const { profile } = source
  if (piece === 'index') return indexQuestions(source)
  if (piece === 'summary') return writeSummary(source)
  if (!profile || piece === 'start') return {}
  if (piece === 'intro') return writeIntroduction(source, profile)
  if (piece === 'answers') return answerQuestions(source, profile)
  if (piece === 'projects') {
    const skills = skillsOf(profile)
    return { projects: experiencesOf(profile).map((one) => prepareProject(one, skills)) }
  }
  return {
    reverseQuestions: [
      `这个岗位的新人前三个月主要负责什么？`,
      '团队目前最想解决的问题是什么？',
      '您觉得在这里成长快的同事有什么共同点？',
      '后续流程和大致时间是怎样安排的？',
    ],
  }
}
