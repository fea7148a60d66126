import { z } from 'zod'
import { CountInt, DateTime, JsonValue, PositiveInt } from '@/web/model/field-types'

export const ApplicationProfile = z.object({
  id: z.number().optional().describe('档案ID'),
  uid: z.number().describe('UID'),
  name: z.string().describe('档案名称'),
  resumeForm: JsonValue.nullish().describe('简历资料表单'),
  activeResumePinned: z
    .boolean()
    .default(false)
    .describe('是否手动指定预投递简历；false 跟随最新上传'),
  activeResumeId: PositiveInt.nullable().describe(
    '默认投递附件；null 表示未指定，档案仍可用于填表',
  ),
  isDefault: z.boolean().default(false).describe('是否默认档案'),
  completenessScore: z
    .number()
    .int()
    .min(0)
    .max(100)
    .default(0)
    .describe('信息完整度分数（0-100）'),
  materialCount: CountInt.optional().describe('关联的资料数（仅 list 接口返回）'),
  agentTaskCount: CountInt.optional().describe('关联的网申任务数（仅 list 接口返回）'),
  educationStatus: z.string().nullish().describe('学历状态'),
  positionType: z.string().nullish().describe('目标岗位类型'),
  targetCompanies: z.array(z.string()).default([]).describe('目标公司列表'),
  targetCities: z.array(z.string()).default([]).describe('目标城市列表'),
  realName: z.string().nullish().describe('真实姓名'),
  gender: z.string().nullish().describe('性别'),
  birthDate: z.string().nullish().describe('出生日期'),
  ethnicity: z.string().nullish().describe('民族'),
  nativePlace: z.string().nullish().describe('籍贯'),
  politicalStatus: z.string().nullish().describe('政治面貌'),
  idCardType: z.string().nullish().describe('证件类型'),
  idCardNumber: z.string().nullish().describe('证件号码'),
  email: z.string().nullish().describe('电子邮箱'),
  phoneAlt: z.string().nullish().describe('备用手机号'),
  photoUrl: z.string().nullish().describe('照片URL'),
  selfEvaluation: z.string().nullish().describe('自我评价'),
  jobIntention: z.string().nullish().describe('求职意向'),
  languages: z.string().nullish().describe('语言能力'),
  computerSkills: z.string().nullish().describe('计算机技能'),
  otherSkills: z.string().nullish().describe('其他技能'),
  hobbies: z.string().nullish().describe('兴趣爱好'),
  maritalStatus: z.string().nullish().describe('婚姻状况'),
  householdLocation: z.string().nullish().describe('户籍所在地'),
  hometown: z.string().nullish().describe('家乡'),
  currentResidence: z.string().nullish().describe('现居地'),
  emergencyContact: z.string().nullish().describe('紧急联系人'),
  emergencyContactPhone: z.string().nullish().describe('紧急联系人电话'),
  emergencyContactRelation: z.string().nullish().describe('紧急联系人关系'),
  supplementaryContent: z.string().nullish().describe('补充内容'),
  createdAt: DateTime.optional(),
  updatedAt: DateTime.optional(),
})
export type ApplicationProfile = z.infer<typeof ApplicationProfile>

export const ProfileWithData = ApplicationProfile.extend({
  id: PositiveInt.describe('档案ID'),
  hasData: z.boolean().describe('是否包含可用于报告个性化的档案内容'),
})
export type ProfileWithData = z.infer<typeof ProfileWithData>

const ProfileName = z.string().min(1).max(20)

export const ProfileCreateRequest = z.object({
  name: ProfileName.describe('档案名称'),
  copyFromId: PositiveInt.optional().describe('复制自现有档案 ID（可选）'),
})
export type ProfileCreateRequest = z.infer<typeof ProfileCreateRequest>

export const ProfileRenameRequest = z.object({ name: ProfileName.optional() })
export type ProfileRenameRequest = z.infer<typeof ProfileRenameRequest>

export const ProfileSelectRequest = z.object({ profileId: PositiveInt.describe('档案ID') })
export type ProfileSelectRequest = z.infer<typeof ProfileSelectRequest>

export const ResumeImportRequest = z.object({
  materialId: PositiveInt,
  changes: z.array(z.string().min(1).max(200)).max(500).optional(),
})
export type ResumeImportRequest = z.infer<typeof ResumeImportRequest>

export const ProfileSectionKey = z.enum([
  'education',
  'work',
  'projects',
  'research',
  'publications',
  'honors',
  'activities',
  'skills',
  'tests',
  'summary',
  'supplementary',
])
export type ProfileSectionKey = z.infer<typeof ProfileSectionKey>
