import type { ResumeSectionType } from '@/web/model/resume/items'

/** What a section of the user's own can hold. */
export const newSectionTypes: readonly { value: ResumeSectionType; label: string }[] = [
  { value: 'summary', label: '自由文本' },
  { value: 'projects', label: '项目 / 科研' },
  { value: 'experience', label: '工作经历' },
  { value: 'skills', label: '技能' },
  { value: 'awards', label: '奖励' },
  { value: 'education', label: '教育背景' },
  { value: 'certifications', label: '证书' },
  { value: 'publications', label: '论文与报告' },
  { value: 'volunteer', label: '活动 / 志愿服务' },
  { value: 'languages', label: '语言能力' },
  { value: 'interests', label: '兴趣爱好' },
  { value: 'profiles', label: '社交主页' },
  { value: 'references', label: '推荐人' },
]
