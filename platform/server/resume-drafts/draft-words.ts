import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import type { ResumeSectionKey } from '@/web/model/resume/sections'

const chinese = {
  locale: 'zh-CN',
  font: 'Noto Sans SC',
  /** In the order of a graduate's résumé. */
  titles: {
    education: '教育背景',
    experience: '工作经历',
    projects: '项目经历',
    volunteer: '校园经历',
    publications: '论文与专利',
    awards: '荣誉奖项',
    skills: '专业技能',
    languages: '语言能力',
    certifications: '证书与考试',
    interests: '兴趣爱好',
    profiles: '社交主页',
    references: '推荐人',
  } satisfies Record<ResumeSectionKey, string>,
  summary: '自我评价',
  told: '经历',
  internships: '实习经历',
  research: '科研经历',
  training: '培训经历',
  computerSkills: '计算机技能',
  otherSkills: '其他技能',
  aiTools: 'AI 工具',
  courses: '主修课程',
  minor: '辅修',
  field: '研究方向',
  thesis: '毕业论文',
  technologies: '技术栈',
  colon: '：',
  comma: '、',
}

export type DraftWords = typeof chinese

const english: DraftWords = {
  locale: 'en-US',
  font: 'Noto Sans',
  titles: {
    education: 'Education',
    experience: 'Experience',
    projects: 'Projects',
    volunteer: 'Activities',
    publications: 'Publications',
    awards: 'Honors & Awards',
    skills: 'Skills',
    languages: 'Languages',
    certifications: 'Certifications',
    interests: 'Interests',
    profiles: 'Profiles',
    references: 'References',
  },
  summary: 'Summary',
  told: 'Experience',
  internships: 'Internships',
  research: 'Research',
  training: 'Training',
  computerSkills: 'Technical skills',
  otherSkills: 'Other skills',
  aiTools: 'AI tools',
  courses: 'Coursework',
  minor: 'Minor',
  field: 'Field of research',
  thesis: 'Thesis',
  technologies: 'Technologies',
  colon: ': ',
  comma: ', ',
}

/** Answers that profiles give in Chinese, whatever the language of the rest. */
const ENGLISH_ANSWERS: Readonly<Record<string, string>> = {
  博士: 'Ph.D.',
  硕士: 'Master’s degree',
  本科: 'Bachelor’s degree',
  学士: 'Bachelor’s degree',
  大专: 'Associate degree',
  专科: 'Associate degree',
  高中: 'High school',
  一般: 'basic',
  良好: 'good',
  熟练: 'fluent',
  精通: 'excellent',
  中文: 'Chinese',
  汉语: 'Chinese',
  普通话: 'Mandarin',
  粤语: 'Cantonese',
  英语: 'English',
  日语: 'Japanese',
  韩语: 'Korean',
  法语: 'French',
  德语: 'German',
  俄语: 'Russian',
  西班牙语: 'Spanish',
}

/** An answer out of a profile's lists, in the language of the draft: "硕士研究生" is one, too. */
export function answerIn(words: DraftWords, answer: string | null | undefined): string {
  const known = answer?.trim().replace(/研究生$|学历$/, '') ?? ''
  return (words === english && ENGLISH_ANSWERS[known]) || (answer ?? '')
}

/** The language in which most of it was told. */
export function wordsFor(record: ProfileRecord): DraftWords {
  const told = [
    record.self_evaluation?.content,
    ...record.education_background.flatMap((entry) => [entry.school, entry.major]),
    ...record.work_experience.flatMap((entry) => [
      entry.company,
      entry.position,
      entry.job_description,
      entry.responsibilities_and_achievements,
    ]),
    ...record.project_experience.flatMap((entry) => [
      entry.project_name,
      entry.project_description,
    ]),
    ...record.extracurricular.flatMap((entry) => [entry.organization, entry.description]),
  ].join(' ')
  const count = (letters: RegExp) => told.match(letters)?.length ?? 0
  return count(/\p{Script=Latin}+/gu) > 2 * count(/\p{Script=Han}/gu) ? english : chinese
}

export { chinese }
