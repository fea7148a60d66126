import { z } from 'zod'
import { required, requiredTexts, text, texts } from '@/web/model/described-fields'

export const SkillsSection = z.object({
  languages: texts('语言能力'),
  computer_skills: texts('计算机技能'),
  other_skills: texts('其他技能与证书'),
  hobbies: texts('爱好'),
})
export type SkillsSection = z.infer<typeof SkillsSection>

/** What forms offer for a language, weakest first; the record takes any words. */
export const proficiencyLevels = ['一般', '良好', '熟练', '精通'] as const

export const LanguageProficiencyEntry = z.object({
  language: required('语种'),
  certificate_name: text('语言证书名称'),
  obtained_date: text('证书获取时间'),
  level: text('语言水平或考试级别'),
  proficiency: text('掌握程度'),
  listening_speaking: text('听说能力'),
  reading_writing: text('读写能力'),
  score: text('成绩'),

  cet4: text('大学英语四级考试成绩'),
  cet6: text('大学英语六级考试成绩'),
  other_english: text('其他英语等级考试成绩'),
  other_languages: text('小语种掌握情况及水平'),
  is_major_language: text('是否主修语种'),
})
export type LanguageProficiencyEntry = z.infer<typeof LanguageProficiencyEntry>

export const ComputerSkillEntry = z.object({
  name: required('计算机技能或证书名称'),
  proficiency: text('掌握程度'),
  obtained_date: text('获得时间'),
  score: text('成绩'),

  level: text('证书级别'),
})
export type ComputerSkillEntry = z.infer<typeof ComputerSkillEntry>

export const AiToolApplicationEntry = z.object({
  tools_and_models: requiredTexts('AI 工具与模型'),
  proficiency: text('掌握程度'),
  collaboration_projects: text('AI 协作项目与实践'),
  project_links: texts('项目链接'),
})
export type AiToolApplicationEntry = z.infer<typeof AiToolApplicationEntry>

export const StandardizedTestEntry = z.object({
  test_name: required('考试名称'),
  test_date: text('考试时间'),
  score: text('成绩'),
})
export type StandardizedTestEntry = z.infer<typeof StandardizedTestEntry>

export const CertificateEntry = z.object({
  certificate_name: required('证书名称'),
  obtained_date: text('获得时间'),
  description: text('证书描述'),
  certificate_number: text('证书编号'),
  issuing_organization: text('授予单位'),

  language_cert: text('CET-4/6'),
  computer_cert: text('计算机二级'),
  professional_cert: text('专业认证'),
  driver_license: text('驾驶证'),
  level: text('证书等级'),
  summary: text('技能及证书'),
  cec_certificate_category: text('类别'),
  bankcomm_certificate_category: text('类别'),
  certificate_type: text('证书类型'),
  score: text('考试分数'),
})
export type CertificateEntry = z.infer<typeof CertificateEntry>

export const PublicationEntry = z.object({
  title: required('文章题目'),
  journal: text('发表刊物'),
  publication_date: required('发表时间'),
  authors: texts('作者'),
  summary: text('简单介绍'),
  skills_involved: texts('涉及的专业知识和技能'),
  journal_level: text('刊物层级'),
  impact_factor: text('期刊影响因子，保留原值'),
  publication_link: text('论文链接'),
  authorship_role: text('作者顺位：第一作者、共同第一作者等，不是作者姓名'),

  publish_year: text('发表年份'),
})
export type PublicationEntry = z.infer<typeof PublicationEntry>

export const PatentEntry = z.object({
  publication_date: text('发表时间'),
  patent_name: required('专利名称'),
  patent_number: text('专利编号'),
  patent_type: text('专利类型'),
  patent_description: text('专利成果'),

  year: text('申请年份'),
})
export type PatentEntry = z.infer<typeof PatentEntry>

export const HonorEntry = z.object({
  honor_type: text('类型：竞赛/奖学金/其他'),
  honor_name: required('项目名/奖学金名'),
  award: text('所获奖项'),
  description: text('项目描述'),
  honor_date: required('日期'),
  awarding_body: text('授奖单位'),
  participant_count: text('参赛人数'),
  scope_level: text('奖励层次：国际级、国家级、省级、市级、县区级、校级、院级，或用户自定义标签'),
  award_grade: text('奖项等级：一等奖、二等奖等，区别于奖项级别'),

  award_category: text('奖项类别'),
  award_reason: text('获奖原因'),
  bankcomm_award_phase: text('获奖阶段'),
})
export type HonorEntry = z.infer<typeof HonorEntry>

export const EducationAwardsSummary = z.object({
  competition_experience: text('大赛经历'),
  rewards_and_honors: text('奖励与荣誉'),
})
export type EducationAwardsSummary = z.infer<typeof EducationAwardsSummary>
