import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { hasContent } from './values'

export interface CompletenessDimension {
  key: string
  label: string
  weight: number
  filled: boolean
}

export interface ProfileCompleteness {
  /** 0 to 100 */
  score: number
  dimensions: CompletenessDimension[]
}

type Rule = [key: string, label: string, weight: number, isFilled: (p: ProfileRecord) => boolean]

const isSaid = (text: unknown) => typeof text === 'string' && text !== ''
const hasSkills = (profile: ProfileRecord) =>
  hasContent(profile.skills) ||
  Boolean(profile.language_proficiency?.some(({ language }) => hasContent(language))) ||
  Boolean(profile.certificates?.some((one) => hasContent(one.certificate_name))) ||
  Boolean(profile.computer_skills_detail?.some(({ name }) => hasContent(name))) ||
  Boolean(profile.ai_tool_applications?.some((one) => hasContent(one.tools_and_models)))

/** The weights add up to 100. */
const rules: readonly Rule[] = [
  ['basic_name', '姓名', 15, (profile) => isSaid(profile.basic_info.name)],
  ['basic_phone', '电话', 15, (profile) => isSaid(profile.basic_info.phone_number)],
  ['education', '教育经历', 25, (profile) => profile.education_background.length > 0],
  [
    'work_or_project',
    '工作 / 项目经历',
    25,
    (profile) => profile.work_experience.length + profile.project_experience.length > 0,
  ],
  ['skills', '技能', 5, hasSkills],
  ['self_evaluation', '自我评价', 10, (profile) => isSaid(profile.self_evaluation?.content)],
  ['standardized_tests', '标化考试', 5, (profile) => profile.standardized_tests.length > 0],
]

/** How far a profile has come, and what is missing. Lists show the same score. */
export function profileCompleteness(profile: ProfileRecord | null | undefined) {
  const dimensions = rules.map(([key, label, weight, isFilled]): CompletenessDimension => ({
    key,
    label,
    weight,
    filled: Boolean(profile && isFilled(profile)),
  }))
  const score = dimensions.reduce((sum, { filled, weight }) => sum + (filled ? weight : 0), 0)
  return { score, dimensions } satisfies ProfileCompleteness
}

export const emptyCompletenessDimensions = () => profileCompleteness(null).dimensions
