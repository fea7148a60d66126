import { defaultResumeData } from '@/web/model/resume/blank'
import type { ResumeDocument } from '@/web/model/resume/document'
import type { ResumeItemOf } from '@/web/model/resume/items'
import { normalizeResume } from '@/web/model/resume/normalize'
import type { ResumeSectionKey } from '@/web/model/resume/sections'

type ItemFields<Type extends ResumeSectionKey> = Partial<ResumeItemOf<Type>>

const blankItem = {
  hidden: false,
  icon: '',
  network: '',
  username: '',
  company: '',
  position: '',
  location: '',
  period: '',
  date: '',
  description: '',
  school: '',
  degree: '',
  area: '',
  grade: '',
  name: '',
  proficiency: '',
  language: '',
  fluency: '',
  title: '',
  awarder: '',
  issuer: '',
  publisher: '',
  organization: '',
  phone: '',
  content: '',
  recipient: '',
}

interface ResumeFields {
  basics?: Partial<ResumeDocument['basics']>
  summary?: string
  /** Items by section; each gets the id "section-1", "section-2" … */
  sections?: { [Type in ResumeSectionKey]?: ItemFields<Type>[] }
  /** The first page's lists; without them the sections stand as the blank document has them. */
  main?: string[]
  sidebar?: string[]
  customSections?: unknown[]
  change?: (document: ResumeDocument) => void
}

/** A normalised document with the given content. */
export function resumeOf(fields: ResumeFields): ResumeDocument {
  const document = structuredClone(defaultResumeData)
  Object.assign(document.basics, fields.basics)
  document.summary.content = fields.summary ?? ''
  for (const [key, items] of Object.entries(fields.sections ?? {})) {
    document.sections[key as ResumeSectionKey].items = items.map((item, index) => ({
      ...blankItem,
      id: `${key}-${index + 1}`,
      ...item,
    })) as never
  }
  const [page] = document.metadata.layout.pages
  if (page && fields.main) page.main = fields.main
  if (page && fields.sidebar) page.sidebar = fields.sidebar
  const added = (fields.customSections ?? []) as ResumeDocument['customSections']
  document.customSections = added
  fields.change?.(document)
  return normalizeResume(document)
}
