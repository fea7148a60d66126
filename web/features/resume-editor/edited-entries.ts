import type { ResumeItem, ResumeItemOf, ResumeSectionType } from '@/web/model/resume/items'

const website = () => ({ url: '', label: '', inlineLink: false })
const icon = { icon: '', iconColor: '' }

type NewFields = {
  [Type in ResumeSectionType]: () => Omit<ResumeItemOf<Type>, 'id' | 'hidden' | 'dates'>
}

const described = () => ({ website: website(), description: '' })

const newFields: NewFields = {
  summary: () => ({ content: '' }),
  profiles: () => ({ ...icon, network: '', username: '', website: website() }),
  experience: () => ({
    company: '',
    position: '',
    location: '',
    period: '',
    ...described(),
    roles: [],
  }),
  education: () => ({
    school: '',
    degree: '',
    area: '',
    grade: '',
    location: '',
    period: '',
    ...described(),
  }),
  projects: () => ({ name: '', period: '', ...described() }),
  skills: () => ({ ...icon, name: '', proficiency: '', level: 0, keywords: [] }),
  languages: () => ({ language: '', fluency: '', level: 0 }),
  interests: () => ({ ...icon, name: '', keywords: [] }),
  awards: () => ({ title: '', awarder: '', date: '', ...described() }),
  certifications: () => ({ title: '', issuer: '', date: '', ...described() }),
  publications: () => ({ title: '', publisher: '', date: '', ...described() }),
  volunteer: () => ({ organization: '', location: '', period: '', ...described() }),
  references: () => ({ name: '', position: '', phone: '', ...described() }),
  'cover-letter': () => ({ recipient: '', content: '' }),
}

export const newEntry = (type: ResumeSectionType) =>
  ({ id: crypto.randomUUID(), hidden: false, ...newFields[type]() }) as ResumeItem

const headingFields = [
  'name',
  'title',
  'school',
  'company',
  'organization',
  'language',
  'network',
  'position',
]

export function entryTitle(entry: ResumeItem): string {
  const fields = entry as unknown as Record<string, unknown>
  const named = headingFields.map((field) => fields[field]).find(Boolean)
  return typeof named === 'string' ? named : '自定义内容'
}

export const entryFieldLabels: Readonly<Record<string, string>> = {
  school: '学校',
  degree: '学历',
  area: '专业',
  grade: '成绩',
  company: '公司',
  position: '职位',
  name: '名称',
  title: '名称',
  organization: '组织',
  publisher: '发表机构 / 作者',
  awarder: '颁发机构',
  issuer: '颁发机构',
  period: '起止时间',
  date: '日期',
  location: '地点',
  proficiency: '熟练程度',
  language: '语言',
  fluency: '掌握程度',
  network: '平台',
  username: '用户名',
  phone: '电话',
}

/** Fields that need the whole row. */
export const isWideField = (field: string) =>
  ['name', 'title', 'school', 'company', 'organization'].includes(field)

/** One keyword for each line that isn't empty. */
export const keywordsOf = (text: string) => text.split('\n').filter((line) => line !== '')
