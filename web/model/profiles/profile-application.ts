import { z } from 'zod'
import { required, text, texts, yesNo } from '@/web/model/described-fields'

export const JobIntentionEntry = z.object({
  intended_position: text('期望职位'),
  industry: text('期望行业'),
  expected_city: texts('该条求职意向的城市'),
  current_salary: text('当前薪资，保留币种、周期和口径'),
  expected_salary: text('期望薪资，保留币种、周期和口径'),
  current_monthly_salary: text('当前月薪（保留币种及税前/税后口径）'),
  current_annual_salary: text('当前年薪（保留币种及税前/税后口径）'),
  expected_monthly_salary: text('期望月薪（保留币种及税前/税后口径）'),
  expected_annual_salary: text('期望年薪（保留币种及税前/税后口径）'),
  expected_start_date: text('到岗时间，保留明确日期或时间条件'),
  accept_transfer: yesNo('该条意向是否接受调剂，未知留空'),

  accept_overtime: text('是否接受加班'),
  accept_business_trip: text('是否接受出差'),
  employment_type: text('工作性质'),
  obey_assignment: text('是否服从调配'),
  adjustable: text('是否接受调剂'),
  recruitment_channel: text('招聘渠道'),
  leaving_reason: text('离职原因'),
  school_location: text('当前学校地区'),
  current_annual_salary_wan: text('目前年薪(税前)'),
  expected_annual_salary_wan: text('期望年薪(税前)'),
})
export type JobIntentionEntry = z.infer<typeof JobIntentionEntry>

export const ApplicationPreferences = z.object({
  early_internship: yesNo('是否可提前实习，按本次申请的明确事实填写'),
  earliest_internship_date: text('最早可实习入职时间，与正式工作到岗日期分开'),
  internship_days_per_week: text('每周可实习天数，保留原文，如「4天」'),
  internship_duration_months: text('可实习月数，保留原文，如「3个月」'),
  available_start_date: text('最早可到岗日期，保留明确日期或时间条件'),
  referral_status: yesNo('是否内推，按明确用户事实填写'),
  referral_code: text('内推码'),
  accept_transfer: yesNo('全局调剂偏好，岗位特定答案另行确认'),
  recruitment_channel: text('了解招聘信息的渠道，不能将某岗位来源当作全局事实'),
})
export type ApplicationPreferences = z.infer<typeof ApplicationPreferences>

export const AddressType = z.enum([
  '家庭地址',
  '现居地址',
  '学校地址',
  '户籍地址',
  '籍贯地址',
  '未分类地址',
])
export type AddressType = z.infer<typeof AddressType>

export const AddressEntry = z.object({
  address_type: AddressType.describe('地址用途，未分类仅保留原文，不代替具体地址'),
  country: text('国家或地区'),
  province: text('省或州'),
  city: text('城市'),
  district: text('区县'),
  detail: text('详细地址'),
  postal_code: text('邮编'),
})
export type AddressEntry = z.infer<typeof AddressEntry>

export const FamilyMemberEntry = z.object({
  name: required('家庭成员姓名'),
  relationship: text('与本人关系'),
  company: text('工作单位'),
  phone: text('联系电话'),
  position: text('职务'),
  date_of_birth: text('出生日期'),
  location: text('家庭成员所在地'),
  political_affiliation: text('政治面貌'),

  gender: text('性别'),
  age: text('年龄'),
  employer_and_position: text('单位及职务'),
  crhc_employer_and_position: text('工作单位及职务'),
})
export type FamilyMemberEntry = z.infer<typeof FamilyMemberEntry>

export const SelfEvaluation = z.object({
  content: text('自我评价'),

  adjustable: text('是否接受调剂'),
  hobbies: texts('兴趣爱好'),
  specialty: text('个人特长'),
})
export type SelfEvaluation = z.infer<typeof SelfEvaluation>

export const SupplementarySection = z.object({
  content: text('补充信息'),
  resume_attachment_ref: text('简历附件'),

  certificates: text('所获专业技术资格证书'),
  projects: text('项目经验'),
  research: text('研究成果'),
  awards: text('奖惩情况'),
})
export type SupplementarySection = z.infer<typeof SupplementarySection>
