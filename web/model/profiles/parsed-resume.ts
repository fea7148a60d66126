import { z } from 'zod'
import { required, text, textOrNumber } from '@/web/model/described-fields'
import { EmailText } from '@/web/model/field-types'
import { AiToolApplicationEntry, SkillsSection, StandardizedTestEntry } from './profile-abilities'
import { ApplicationPreferences } from './profile-application'
import { ExtracurricularEntry, ResearchExperienceEntry } from './profile-experience'

export const ParsedBasicInfo = z.object({
  name: required('姓名'),
  english_name: text('英文名'),
  gender: required('性别'),
  date_of_birth: required('出生日期 (YYYY-MM-DD)'),
  ethnicity: text('民族'),
  phone_number: required('手机号'),
  email: EmailText.describe('邮箱'),
  wechat_id: text('微信号'),
  qq: text('QQ号'),
  type_of_ID_number: text('证件类型'),
  ID_number: text('证件号码'),
  political_affiliation: text('政治面貌'),
  party_date: text('入党/团日期'),
  marital_status: text('婚姻状况'),
  household_registration_location: text('户籍所在地'),
  household_registration_location_type: text('户籍类型'),
  hometown: text('籍贯'),
  exam_registration_address: text('生源地'),
  current_residence: text('现居住城市'),
  postal_code: text('邮政编码'),
  personnel_file_location: text('人事档案所在单位'),
  height: textOrNumber('身高 (cm)'),
  weight: textOrNumber('体重 (kg)'),
  blood_type: text('血型'),
  health_condition: text('健康状况'),
  special_skills: text('特长'),
  hobbies: text('兴趣爱好'),
  ncee_date: text('高考时间'),
  ncee_score: textOrNumber('高考分数'),
  ncee_subjects: text('高考科目'),
  years_of_work_experience: textOrNumber('工作年限'),
  professional_title: text('专业技术职称'),
  emergency_contact: text('紧急联系人姓名'),
  emergency_contact_number: text('紧急联系人电话'),
  emergency_contact_relationship: text('与紧急联系人关系'),
})
export type ParsedBasicInfo = z.infer<typeof ParsedBasicInfo>

export const ParsedJobIntention = z.object({
  intended_position: required('意向职位'),
  expected_start_date: text('预计入职时间'),
  current_salary: textOrNumber('当前薪资'),
  expected_city: required('期望工作城市'),
  expected_salary: textOrNumber('期望薪资'),
  interview_location: text('面试城市'),
})
export type ParsedJobIntention = z.infer<typeof ParsedJobIntention>

export const ParsedEducation = z.object({
  start_time: required('开始日期'),
  end_time: required('结束日期'),
  school: required('学校'),
  major: required('专业'),
  student_number: text('学号'),
  length_of_schooling: text('学制'),
  city: text('城市'),
  degree: required('学位'),
  education_level: required('学历'),
  form_of_study: text('学习形式'),
  tier: text('学校类别'),
  ncee_admission_category: text('高考录取类别'),
  institute: text('学院（院系）'),
  cultivation_mode: text('培养方式'),
  major_description: text('专业描述'),
  major_courses: text('专业课程'),
  research: text('研究方向'),
  dissertation: text('毕业论文'),
  score: text('成绩'),
  class_rank: text('班级排名'),
  major_rank: text('专业排名'),
  educational_certificate_number: text('学历证书编号'),
  degree_certificate_number: text('学位证书编号'),
  department_contact: text('辅导员姓名'),
  department_contact_number: text('辅导员联系方式'),
  overseas_education_experience: text('是否为海外教育经历'),
})
export type ParsedEducation = z.infer<typeof ParsedEducation>

/** One internship or job. */
export const ParsedWorkEntry = z.object({
  start_time: required('开始日期'),
  end_time: required('结束日期'),
  company: required('公司/单位'),
  department: text('部门'),
  industry: text('行业'),
  location: text('地点'),
  salary: textOrNumber('工资'),
  position: required('职位'),
  job_description: text('工作内容'),
  work_achievements: text('工作成果'),
  witness_name: text('证明人姓名'),
  witness_position: text('证明人职位'),
  witness_contact: text('证明人联系方式'),
  reason_for_leaving: text('离职原因'),
})
export type ParsedWorkEntry = z.infer<typeof ParsedWorkEntry>

export const ParsedProject = z.object({
  start_time: required('开始日期'),
  end_time: required('结束日期'),
  position: required('职位'),
  department: text('部门'),
  project_name: required('项目名称'),
  participate_number: textOrNumber('参与人数'),
  project_description: text('项目内容'),
  practical_approach: text('实践方式'),
  my_duties: required('本人职责'),
  project_results: text('项目成果'),
  project_link: text('项目链接'),
  witness_name: text('证明人姓名'),
  witness_position: text('证明人职位'),
  witness_contact: text('证明人联系方式'),
})
export type ParsedProject = z.infer<typeof ParsedProject>

/** A post as student cadre or in an organisation. */
export const ParsedCadreEntry = z.object({
  start_time: required('开始日期'),
  end_time: required('结束日期'),
  organization_name: required('组织名称'),
  position: required('职位'),
  job_description: text('工作内容'),
  my_duties: text('本人职责'),
})
export type ParsedCadreEntry = z.infer<typeof ParsedCadreEntry>

export const ParsedHonor = z.object({
  honor_time: required('获得时间'),
  honor_name: required('荣誉名称'),
  honor_org: required('颁发单位'),
  honor_level: text('荣誉等级'),
  honor_description: text('荣誉描述'),
  honor_witness: text('证明人'),
})
export type ParsedHonor = z.infer<typeof ParsedHonor>

export const ParsedLanguage = z.object({
  time_received: text('获得时间'),
  language_type: required('语言种类'),
  certification_name: text('证书名称（技能名称）'),
  score: textOrNumber('成绩'),
  level_of_mastery: text('掌握程度'),
  listening_and_speaking_skills: text('听说能力'),
  reading_and_writing_skills: text('读写能力'),
})
export type ParsedLanguage = z.infer<typeof ParsedLanguage>

export const ParsedComputerSkill = z.object({
  time_received: text('获得时间'),
  certification_name: required('证书名称（技能名称）'),
  score: text('成绩'),
  level_of_mastery: text('掌握程度'),
})
export type ParsedComputerSkill = z.infer<typeof ParsedComputerSkill>

export const ParsedCertificate = z.object({
  certification_date: required('证书获得时间'),
  certification_name: required('证书名称（技能名称）'),
  certification_number: text('证书编号'),
  certification_auth_department: text('授予单位'),
  certification_description: text('证书说明'),
})
export type ParsedCertificate = z.infer<typeof ParsedCertificate>

export const ParsedFamilyMember = z.object({
  name: required('姓名'),
  relationship: required('关系'),
  date_of_birth: text('出生日期'),
  phone_number: text('电话'),
  company: text('公司'),
  position: text('职位'),
  political_affiliation: text('政治面貌'),
  family_member_location: text('联系地址'),
})
export type ParsedFamilyMember = z.infer<typeof ParsedFamilyMember>

export const ParsedTraining = z.object({
  start_time: required('开始日期'),
  end_time: required('结束日期'),
  training_name: required('项目名称'),
  training_org: required('培训机构'),
  training_location: text('培训地点'),
  training_course: text('培训课程'),
  training_obtain_certificates: text('获得证书'),
  training_description: text('培训描述'),
})
export type ParsedTraining = z.infer<typeof ParsedTraining>

export const ParsedPaper = z.object({
  publication_date: required('发表时间'),
  journal_name: required('刊物名称'),
  journal_level: text('刊物层级'),
  paper_name: required('论文名称'),
  paper_description: text('论文描述'),
})
export type ParsedPaper = z.infer<typeof ParsedPaper>

export const ParsedPatent = z.object({
  publication_date: required('发表时间'),
  patent_name: required('专利名称'),
  patent_number: required('专利编号'),
  patent_type: text('专利类型'),
  patent_description: text('专利成果'),
})
export type ParsedPatent = z.infer<typeof ParsedPatent>

export const ParsedSelfEvaluation = z.object({
  self_evaluation: required('自我评价'),
  skill_introduction: text('技能介绍'),
})
export type ParsedSelfEvaluation = z.infer<typeof ParsedSelfEvaluation>

/**
 * What the résumé parser found, in its own older layout. The sections it shares with the profile
 * may be incomplete here.
 */
export const ParsedResume = z.object({
  basic_info: ParsedBasicInfo,
  job_intention: z.array(ParsedJobIntention).default([]),
  education_background: z.array(ParsedEducation).default([]),
  internship_experience: z.array(ParsedWorkEntry).default([]),
  work_experience: z.array(ParsedWorkEntry).default([]),
  project_experience: z.array(ParsedProject).default([]),
  cadre_experience: z.array(ParsedCadreEntry).default([]),
  honors: z.array(ParsedHonor).default([]),
  language_proficiency: z.array(ParsedLanguage).default([]),
  computer_skills: z.array(ParsedComputerSkill).default([]),
  certificates: z.array(ParsedCertificate).default([]),
  family_situation: z.array(ParsedFamilyMember).default([]),
  training_experience: z.array(ParsedTraining).default([]),
  papers_and_works: z.array(ParsedPaper).default([]),
  patent: z.array(ParsedPatent).default([]),
  self_evaluation: z.array(ParsedSelfEvaluation).default([]),
  additional_info: z.object({ additional_content: text('额外补充信息') }).optional(),
  research_experience: z.array(ResearchExperienceEntry.partial()).optional(),
  extracurricular: z.array(ExtracurricularEntry.partial()).optional(),
  standardized_tests: z.array(StandardizedTestEntry.partial()).optional(),
  application_preferences: ApplicationPreferences.partial().optional(),
  skills: SkillsSection.partial().optional(),
  ai_tool_applications: z.array(AiToolApplicationEntry.partial()).optional(),
})
export type ParsedResume = z.infer<typeof ParsedResume>
