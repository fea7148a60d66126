import { z } from 'zod'
import { required, text, texts, yesNo } from '@/web/model/described-fields'

export const EducationEntry = z.object({
  github_url: text('该段教育经历对应的 GitHub 链接'),
  school: required('学校'),
  degree: required('学位'),
  education_level: required('学历'),
  major: required('专业'),
  institute: text('院系'),
  start_time: required('开始日期'),
  end_time: required('结束日期'),
  city: text('学校所在城市'),
  score: text('GPA/总平均分'),
  minor: text('辅修/二学位'),
  major_courses: texts('主修课程'),
  experience_description: text(
    '学校经历内容：明确提供的毕业论文、校园活动或学习经历摘要，不推断缺失事实',
  ),
  major_category: text('专业分类'),
  research_direction: text('该条教育的研究方向'),
  supervisor: text('导师姓名'),
  laboratory: text('实验室'),
  ranking: text('专业或班级排名，保留原口径'),
  class_ranking: text('班级排名'),
  major_ranking: text('专业排名'),
  major_description: text('专业描述'),
  dissertation: text('毕业论文'),
  education_type: text('学习形式（全日制/非全日制等）'),
  student_number: text('学号'),
  recommendation_status: yesNo('是否保送'),
  national_scholarship: yesNo('是否获得国家奖学金'),
  exchange_student: yesNo('是否交换生'),
  gpa_base: text('绩点满分'),
  academic_score: text('学业成绩，区别于 GPA'),
  class_size: text('班级人数'),
  school_country: text('学校所在国家/地区'),
  school_type: text('院校类型'),
  campus_position: text('在校职位'),
  admission_batch: text('录取批次'),
  training_mode: text('培养方式'),
  diploma_number: text('毕业证编号'),
  degree_number: text('学位证编号'),
  counselor_name: text('辅导员姓名'),
  counselor_phone: text('辅导员电话'),
  overseas_education: yesNo('是否海外/港澳台教育'),

  study_duration: text('学制'),
  duration: text('在校时间'),
  scholarship: texts('奖学金'),
  competitions: texts('竞赛项目'),
  honors: texts('荣誉奖项'),
  school_location: text('学校所在地'),
  gpa_total: text('总绩点'),
  is_highest_education: text('是否最高学历'),
  is_highest_degree: text('是否最高学位'),
  is_associate_to_bachelor: text('是否专升本'),
  study_mode: text('教育学习方式'),
  graduation_status: text('毕业形式'),
  bankcomm_while_employed: text('是否在职期间获取'),
  is_highest_full_time_education: text('是否最高全日制'),
})
export type EducationEntry = z.infer<typeof EducationEntry>

/** Internships and employment. */
export const WorkExperienceEntry = z.object({
  company: required('公司'),
  department: text('部门'),
  position: required('职位'),
  start_time: required('开始日期'),
  end_time: required('结束日期'),
  location: text('工作地点'),
  job_description: text('工作内容 (STAR)'),
  achievements: texts('工作成就'),
  experience_type: z
    .enum(['internship', 'employment', 'other'])
    .optional()
    .describe('经历类型：internship 实习，employment 正式工作，未知时留空'),
  industry: text('公司所属行业'),
  witness_name: text('证明人姓名'),
  witness_contact: text('证明人联系方式'),
  witness_position: text('证明人职务'),
  witness_company: text('证明人工作单位'),
  is_current: yesNo('是否仍在职，未知时留空'),

  duration: text('工作时间'),
  employment_type: text('工作性质'),
  salary: text('工作薪资'),
  resignation_reason: text('离职原因'),
  responsibilities_and_achievements: text('职责及业绩'),
  department_and_position: text('部门及职务'),
  contribution: texts('贡献'),
  tech_stack: texts('技术栈'),
  witness_company_and_position: text('单位及职务'),
  position_level: text('行政/专业职级'),
  bankcomm_annual_salary_wan: text('年薪'),
  crhc_employer_and_position: text('所在单位及职务'),
})
export type WorkExperienceEntry = z.infer<typeof WorkExperienceEntry>

export const ProjectExperienceEntry = z.object({
  course: text('课程'),
  project_name: required('项目名称'),
  team_type: text('团队/个人项目，团队人数'),
  role: text('角色'),
  start_time: required('开始日期'),
  end_time: required('结束日期'),
  project_description: text('项目内容 (STAR)'),
  achievements: texts('成就'),
  project_link: text('项目链接'),
  responsibilities: text('本人在项目中的职责，区别于项目整体介绍和角色名称'),

  duration: text('项目时间'),
  tech_stack: texts('技术栈'),
  contributions: texts('个人贡献'),
  responsibilities_and_achievements: text('职责及业绩'),
  witness_name: text('项目证明人姓名'),
  witness_phone: text('项目证明人电话'),
  witness_position: text('项目证明人职务'),
  witness_company: text('项目证明人单位'),
  company: text('所在单位'),
})
export type ProjectExperienceEntry = z.infer<typeof ProjectExperienceEntry>

export const ResearchExperienceEntry = z.object({
  lab_name: required('实验室名称'),
  research_direction: text('研究方向/成果'),
  project_name: required('项目名称'),
  team_type: text('团队/个人，人数'),
  role: text('角色'),
  start_time: required('开始日期'),
  end_time: required('结束日期'),
  description: text('项目简述'),
  achievements: texts('成就'),
})
export type ResearchExperienceEntry = z.infer<typeof ResearchExperienceEntry>

export const ExtracurricularEntry = z.object({
  organization: required('协会/组织，与活动名称分开'),
  start_time: required('开始日期'),
  end_time: required('结束日期'),
  position: text('担任职务'),
  description: text('职位描述及活动介绍'),
  activity_type: z
    .enum(['campus_leadership', 'campus_activity', 'other'])
    .optional()
    .describe('在校职务、校园活动或其他，未知时留空'),
  activity_name: text('活动或项目名称'),
  cadre_level: text('学生干部级别'),
  practice_mode: text('实践方式'),

  duration: text('在校时间'),
  summary: text('社会及校园活动经历'),
})
export type ExtracurricularEntry = z.infer<typeof ExtracurricularEntry>

export const TrainingExperienceEntry = z.object({
  start_time: text('开始日期'),
  end_time: text('结束日期'),
  training_name: required('项目名称'),
  training_org: text('培训机构'),
  training_description: text('培训描述'),
  training_location: text('培训地点'),
  training_course: text('培训课程'),
  training_obtained_certificates: text('培训获得证书'),
})
export type TrainingExperienceEntry = z.infer<typeof TrainingExperienceEntry>

/** For sites that ask for work, internships and projects in one list. */
export const CombinedExperienceEntry = z.object({
  name: text('公司或组织名称'),
  start_time: text('开始时间'),
  end_time: text('结束时间'),
  position: text('职位或职责'),
  detailed_content: text('工作描述'),
  duration: text('持续时间'),
  department: text('部门'),
  portfolio_attachment_ref: text('作品附件引用'),
  other_attachment_ref: text('其他附件引用'),
})
export type CombinedExperienceEntry = z.infer<typeof CombinedExperienceEntry>
