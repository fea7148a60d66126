import type { JobPreferences } from '@/web/model/job-preferences'
import type { ProfileRecord } from '@/web/model/profile-record'
import { defaultResumeData } from '@/web/model/resume/blank'
import type { ResumeDocument } from '@/web/model/resume/document'
import { normalizeResume } from '@/web/model/resume/normalize'
import type { ResumeCustomSection, ResumeSectionKey } from '@/web/model/resume/sections'
import { abilitySections } from './ability-sections'
import { experienceSections } from './experience-sections'
import { richText } from './rich-text'

/** In the order of a graduate's résumé; what the profile doesn't tell stays empty and unprinted. */
const titles: Record<ResumeSectionKey, string> = {
  education: '教育背景',
  experience: '工作经历',
  projects: '项目经历',
  volunteer: '校园经历',
  publications: '论文与专利',
  awards: '荣誉奖项',
  skills: '专业技能',
  languages: '语言能力',
  certifications: '证书与考试',
  interests: '兴趣爱好',
  profiles: '社交主页',
  references: '推荐人',
}

interface DraftedProfile {
  record: ProfileRecord | null
  preferences?: JobPreferences | null
}

/** A Chinese résumé of everything in the profile that belongs on one. */
export function draftResume({ record, preferences }: DraftedProfile): ResumeDocument {
  const document = structuredClone(defaultResumeData)
  setUp(document)
  if (!record) return normalizeResume(document)

  writeBasics(document, record)
  document.basics.headline ||= preferences?.positions[0] ?? ''
  document.summary.content = richText(record.self_evaluation?.content)
  const kinds = new Set(record.work_experience.map(({ experience_type: kind }) => kind))
  if (kinds.size === 1 && kinds.has('internship')) document.sections.experience.title = '实习经历'
  const { research, training, ...experience } = experienceSections(record)
  for (const [key, items] of Object.entries({ ...experience, ...abilitySections(record) })) {
    document.sections[key as ResumeSectionKey].items = items as never
  }
  addSection(document, { id: 'research', title: '科研经历', items: research })
  addSection(document, { id: 'training', title: '培训经历', items: training })
  return normalizeResume(document)
}

function setUp({ metadata, sections, summary }: ResumeDocument) {
  summary.title = '自我评价'
  for (const [key, title] of Object.entries(titles)) {
    sections[key as ResumeSectionKey].title = title
  }
  metadata.page.locale = 'zh-CN'
  metadata.page.marginX = 32
  metadata.page.marginY = 20
  metadata.design.colors.primary = 'rgba(24, 90, 104, 1)'
  const { body, heading } = metadata.typography
  Object.assign(body, { fontFamily: 'Noto Sans SC', fontWeights: ['400', '700'] })
  Object.assign(heading, { fontFamily: 'Noto Sans SC', fontWeights: ['700'], fontSize: 13 })
  metadata.layout.pages = [
    {
      fullWidth: false,
      main: ['education', 'experience', 'projects', 'volunteer', 'publications', 'summary'],
      sidebar: [
        'skills',
        'awards',
        'languages',
        'certifications',
        'interests',
        'profiles',
        'references',
      ],
    },
  ]
}

function writeBasics({ basics, picture }: ResumeDocument, record: ProfileRecord) {
  const { basic_info: person, job_intentions: intentions = [] } = record
  Object.assign(basics, {
    name: person.name,
    headline: intentions[0]?.intended_position ?? person.position ?? '',
    phone: person.phone_number,
    email: person.email ?? '',
    location: person.current_residence ?? '',
    website: { url: person.homepage ?? '', label: '' },
  })
  // The profile may also name a file that only the recruiting sites' forms ask for.
  if (/^(https:|data:image\/)/.test(person.id_photo ?? '')) picture.url = person.id_photo ?? ''
}

type Projects = Extract<ResumeCustomSection, { type: 'projects' }>

function addSection(document: ResumeDocument, added: Pick<Projects, 'id' | 'title' | 'items'>) {
  if (added.items.length === 0) return
  const { items: _, ...settings } = document.sections.projects
  document.customSections.push({ ...settings, ...added, type: 'projects' })
  const main = document.metadata.layout.pages[0]!.main
  main.splice(main.indexOf('projects') + 1, 0, added.id)
}
