import { z } from 'zod'
import { ProfileRecord } from '@/web/model/profiles/profile-record'

export type ProfileSectionKey = Exclude<keyof ProfileRecord, 'profile_schema_version'>

interface ProfileSection {
  label: string
  /** By which an entry is known again; the first one counts most. */
  matchKeys?: readonly string[]
  /** Without it an entry says nothing, and is not kept. */
  keyField?: readonly [key: string, label: string]
  /** In texts about an entry that lacks its key field. */
  calledInProblems?: string
}

/** In the order of forms and of changes. */
export const profileSectionTable = {
  basic_info: { label: '基本信息' },
  education_background: {
    label: '教育经历',
    matchKeys: ['school', 'major', 'education_level', 'degree'],
    keyField: ['school', '学校'],
    calledInProblems: '教育背景',
  },
  work_experience: {
    label: '工作经历',
    matchKeys: ['company', 'position'],
    keyField: ['company', '公司'],
    calledInProblems: '工作/实习经历',
  },
  project_experience: {
    label: '项目经历',
    matchKeys: ['project_name'],
    keyField: ['project_name', '项目名称'],
    calledInProblems: '项目经历',
  },
  research_experience: {
    label: '科研经历',
    matchKeys: ['lab_name', 'project_name'],
    keyField: ['lab_name', '实验室名称'],
    calledInProblems: '科研经历',
  },
  publications: {
    label: '论文',
    matchKeys: ['title'],
    keyField: ['title', '文章题目'],
    calledInProblems: '论文/研究报告',
  },
  honors: {
    label: '荣誉奖项',
    matchKeys: ['honor_name'],
    keyField: ['honor_name', '项目名/奖学金名'],
    calledInProblems: '奖励与荣誉',
  },
  extracurricular: {
    label: '课外活动',
    matchKeys: ['organization'],
    keyField: ['organization', '协会/组织'],
    calledInProblems: '课外活动',
  },
  skills: { label: '技能' },
  standardized_tests: {
    label: '标化考试',
    matchKeys: ['test_name'],
    keyField: ['test_name', '考试名称'],
    calledInProblems: '标准化考试',
  },
  self_evaluation: { label: '自我评价' },
  supplementary: { label: '补充信息' },
  job_intentions: { label: '求职意向', matchKeys: ['intended_position', 'expected_city'] },
  language_proficiency: {
    label: '语言能力明细',
    matchKeys: ['language', 'certificate_name'],
    keyField: ['language', '语种'],
  },
  certificates: {
    label: '证书',
    matchKeys: ['certificate_name'],
    keyField: ['certificate_name', '证书名称'],
  },
  family_members: {
    label: '家庭成员',
    matchKeys: ['name', 'relationship'],
    keyField: ['name', '姓名'],
  },
  patents: { label: '专利', matchKeys: ['patent_name'], keyField: ['patent_name', '专利名称'] },
  addresses: {
    label: '地址明细',
    matchKeys: ['address_type'],
    keyField: ['address_type', '地址用途'],
  },
  application_preferences: { label: '申请偏好' },
  training_experience: {
    label: '培训经历',
    matchKeys: ['training_name'],
    keyField: ['training_name', '培训名称'],
  },
  computer_skills_detail: {
    label: '计算机技能明细',
    matchKeys: ['name'],
    keyField: ['name', '技能名称'],
  },
  ai_tool_applications: {
    label: 'AI 工具应用',
    matchKeys: ['tools_and_models'],
    keyField: ['tools_and_models', '工具与模型'],
  },
  combined_experience: { label: '工作/实习/项目综合经历', matchKeys: ['name', 'position'] },
  education_awards_summary: { label: '教育竞赛与荣誉汇总' },
} as const satisfies Record<ProfileSectionKey, ProfileSection>

export const profileSections = Object.entries(profileSectionTable) as [
  ProfileSectionKey,
  ProfileSection,
][]

/** The sections that are lists of entries. */
export const listSections = profileSections.filter(([, { matchKeys }]) => matchKeys)

/** What a default, an absence or a list is wrapped around. */
function unwrapped(schema: z.core.$ZodType): z.core.$ZodType {
  if (schema instanceof z.ZodArray) return unwrapped(schema.element)
  const isWrapper =
    schema instanceof z.ZodOptional ||
    schema instanceof z.ZodDefault ||
    schema instanceof z.ZodNullable
  return isWrapper ? unwrapped(schema.unwrap()) : schema
}

/** The record of a section or of one of its entries; nothing for a section that does not exist. */
export function profileSectionSchema(section: string): z.ZodObject | undefined {
  if (!Object.hasOwn(profileSectionTable, section)) return undefined
  return unwrapped(ProfileRecord.shape[section as ProfileSectionKey]) as z.ZodObject
}

/** The description nearest to the outside. */
function schemaDescription(schema: z.core.$ZodType): string | undefined {
  const own = z.globalRegistry.get(schema)?.description
  if (own) return own
  if (schema instanceof z.ZodUnion) return schema.options.map(schemaDescription).find(Boolean)
  const inner = schema instanceof z.ZodArray ? schema.element : unwrapped(schema)
  return inner === schema ? undefined : schemaDescription(inner)
}

export interface ProfileSectionInfo {
  key: ProfileSectionKey
  label: string
  type: 'scalar' | 'array'
  fields: { key: string; label: string }[]
  matchKeys?: readonly string[]
}

let catalogue: ProfileSectionInfo[] | undefined

/** Every section with its fields. The same list for every caller. */
export function profileSectionCatalogue(): readonly ProfileSectionInfo[] {
  catalogue ??= profileSections.map(([key, { label, matchKeys }]) => ({
    key,
    label,
    type: matchKeys ? 'array' : 'scalar',
    fields: Object.entries(profileSectionSchema(key)?.shape ?? {}).map(([field, schema]) => ({
      key: field,
      label: schemaDescription(schema) ?? field,
    })),
    ...(matchKeys && { matchKeys }),
  }))
  return catalogue
}

let fieldLabels: Map<string, string> | undefined

/** A name that several sections use reads as in the first of them. */
export function profileFieldLabel(field: string): string {
  fieldLabels ??= new Map(
    profileSectionCatalogue()
      .toReversed()
      .flatMap(({ fields }) => fields.toReversed().map(({ key, label }) => [key, label])),
  )
  return fieldLabels.get(field) ?? fieldLabels.get(field.toLowerCase()) ?? field
}
