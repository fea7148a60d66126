import type { JobPreferences } from '@/web/model/jobs/job-preferences'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { defaultResumeData } from '@/web/model/resume/blank'
import type { ResumeDocument } from '@/web/model/resume/document'
import { normalizeResume } from '@/web/model/resume/normalize'
import type { ResumeCustomSection, ResumeSectionKey } from '@/web/model/resume/sections'
import { abilitySections } from './ability-sections'
import { chinese, type DraftWords, wordsFor } from './draft-words'
import { experienceSections } from './experience-sections'
import { richText } from './rich-text'

interface DraftedProfile {
  record: ProfileRecord | null
  preferences?: JobPreferences | null
}

/** A résumé of everything in the profile that belongs on one; what it doesn't tell stays unprinted. */
export function draftResume({ record, preferences }: DraftedProfile): ResumeDocument {
  const document = structuredClone(defaultResumeData)
  const words = record ? wordsFor(record) : chinese
  setUp(document, words)
  if (!record) return normalizeResume(document)

  writeBasics(document, record)
  document.basics.headline ||= preferences?.positions[0] ?? ''
  document.summary.content = richText(record.self_evaluation?.content)
  const told = pastedIn(record)
  if (told) Object.assign(document.summary, { title: words.told, content: richText(told) })
  const kinds = new Set(record.work_experience.map(({ experience_type: kind }) => kind))
  if (kinds.size === 1 && kinds.has('internship'))
    document.sections.experience.title = words.internships
  const { research, training, ...experience } = experienceSections(record, words)
  for (const [key, items] of Object.entries({ ...experience, ...abilitySections(record, words) })) {
    document.sections[key as ResumeSectionKey].items = items as never
  }
  addSection(document, { id: 'research', title: words.research, items: research })
  addSection(document, { id: 'training', title: words.training, items: training })
  return normalizeResume(document)
}

/** Experience in its owner's own words, where no single entries stand for it. */
function pastedIn({ supplementary, self_evaluation: self, ...record }: ProfileRecord) {
  const hasEntries = record.work_experience.length + record.project_experience.length > 0
  return hasEntries || self?.content ? undefined : supplementary?.content
}

function setUp({ metadata, sections, summary }: ResumeDocument, words: DraftWords) {
  summary.title = words.summary
  for (const [key, title] of Object.entries(words.titles)) {
    sections[key as ResumeSectionKey].title = title
  }
  metadata.page.locale = words.locale
  metadata.page.marginX = 32
  metadata.page.marginY = 20
  metadata.design.colors.primary = 'rgba(24, 90, 104, 1)'
  const { body, heading } = metadata.typography
  Object.assign(body, { fontFamily: words.font, fontWeights: ['400', '700'] })
  Object.assign(heading, { fontFamily: words.font, fontWeights: ['700'], fontSize: 13 })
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
  const url = person.id_photo ?? ''
  // As photographers cut them: a square would take off the top of the head.
  if (/^(https:|data:image\/)/.test(url)) Object.assign(picture, { url, aspectRatio: 5 / 7 })
}

type Projects = Extract<ResumeCustomSection, { type: 'projects' }>

function addSection(document: ResumeDocument, added: Pick<Projects, 'id' | 'title' | 'items'>) {
  if (added.items.length === 0) return
  const { items: _, ...settings } = document.sections.projects
  document.customSections.push({ ...settings, ...added, type: 'projects' })
  const main = document.metadata.layout.pages[0]!.main
  main.splice(main.indexOf('projects') + 1, 0, added.id)
}
