import { z } from 'zod'
import { joinedRules } from '@/web/model/record-rules'
import { CompanyTag, RecruitType, recruitTypeLabels } from './job-vocabulary'

const PositionNames = z.array(z.string().trim().min(1).max(30)).max(5)
const CityNames = z.array(z.string().trim().min(1).max(20)).max(5)
const RecruitTypes = z.array(RecruitType).max(3)
/** A month's pay in thousands of yuan. */
const SalaryK = z.number().int().min(0).max(500).nullable()
const CompanyTags = z.array(CompanyTag).max(CompanyTag.options.length)
const Note = z.string().trim().max(300)

const descriptions = {
  positions: '意向职位，如「Java 后端」「产品经理」，最多 5 个',
  cities: '期望城市，最多 5 个；空 = 不限',
  recruitTypes: 'social=社招 campus=校招 intern=实习；空 = 按简历判断',
  salaryMinK: '期望月薪下限，单位千元（k）',
  salaryMaxK: '期望月薪上限，单位千元（k）',
  companyTags: '偏好的企业类型',
  note: '其他要求，如「不接受外包」「想转产品」',
}

const unique = (names: string[]) => [...new Set(names)]

const PreferenceFields = z.object({
  positions: PositionNames.overwrite(unique).default([]).describe(descriptions.positions),
  cities: CityNames.overwrite(unique).default([]).describe(descriptions.cities),
  recruitTypes: RecruitTypes.default([]).describe(descriptions.recruitTypes),
  salaryMinK: SalaryK.default(null).describe(descriptions.salaryMinK),
  salaryMaxK: SalaryK.default(null).describe(descriptions.salaryMaxK),
  companyTags: CompanyTags.default([]).describe(descriptions.companyTags),
  note: Note.default('').describe(descriptions.note),
})
export type JobPreferences = z.infer<typeof PreferenceFields>

const isReversedSalary = ({ salaryMinK, salaryMaxK }: JobPreferences) =>
  salaryMinK !== null && salaryMaxK !== null && salaryMinK > salaryMaxK

export const JobPreferences = PreferenceFields.superRefine(
  joinedRules((preferences, fail) => {
    if (isReversedSalary(preferences)) fail('salaryMaxK', '薪资下限不能高于上限')
  }),
)

/** What onboarding asks for: where to search at all. */
export const OnboardingPreferences = PreferenceFields.superRefine(
  joinedRules((preferences, fail) => {
    if (isReversedSalary(preferences)) fail('salaryMaxK', '薪资下限不能高于上限')
    if (preferences.positions.length === 0) fail('positions', '请选择至少一个意向职位')
    if (preferences.recruitTypes.length === 0) fail('recruitTypes', '请选择招聘类型')
  }),
)
export type OnboardingPreferences = z.infer<typeof OnboardingPreferences>

export const JobPreferencesPatch = z.object({
  positions: PositionNames.optional().describe(descriptions.positions),
  cities: CityNames.optional().describe(descriptions.cities),
  recruitTypes: RecruitTypes.optional().describe(descriptions.recruitTypes),
  salaryMinK: SalaryK.optional().describe(descriptions.salaryMinK),
  salaryMaxK: SalaryK.optional().describe(descriptions.salaryMaxK),
  companyTags: CompanyTags.optional().describe(descriptions.companyTags),
  note: Note.optional().describe(descriptions.note),
})
export type JobPreferencesPatch = z.infer<typeof JobPreferencesPatch>

const profileNameLength = 20

/** The name proposed for a profile, such as "产品经理 - 校招/实习". */
export function defaultProfileName(
  preferences: Pick<JobPreferences, 'positions' | 'recruitTypes'>,
): string {
  const types = preferences.recruitTypes.map((type) => recruitTypeLabels[type]).join('/')
  const suffix = ` - ${types || '求职'}`
  const head = preferences.positions[0] ?? '我的档案'
  return head.slice(0, Math.max(1, profileNameLength - suffix.length)) + suffix
}
