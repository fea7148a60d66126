import { z } from 'zod'
import {
  awardItemSchema,
  certificationItemSchema,
  coverLetterItemSchema,
  educationItemSchema,
  experienceItemSchema,
  interestItemSchema,
  languageItemSchema,
  profileItemSchema,
  projectItemSchema,
  publicationItemSchema,
  referenceItemSchema,
  type ResumeSectionType,
  skillItemSchema,
  summaryItemSchema,
  volunteerItemSchema,
} from './items'

const settings = {
  /** A blank one prints the section's title in the résumé's language. */
  title: z.string(),
  /** Empty for the section's own icon, "none" for no icon. */
  icon: z.string().catch(''),
  columns: z.number().int().min(1).max(6).catch(1),
  hidden: z.boolean(),
  showHeading: z.boolean().catch(true),
  keepTogether: z.boolean().catch(false),
  startOnNewPage: z.boolean().catch(false),
}
const ResumeSectionSettings = z.object(settings)
export type ResumeSectionSettings = z.infer<typeof ResumeSectionSettings>

export const ResumeSummary = ResumeSectionSettings.extend({ content: z.string() })
export type ResumeSummary = z.infer<typeof ResumeSummary>

const section = <Item extends z.ZodType>(item: Item) =>
  ResumeSectionSettings.extend({ items: z.array(item) })

const keywordLayout = z.enum(['inline', 'list']).catch('inline')

const SkillsSection = section(skillItemSchema)
  .extend({ keywordLayout, layout: z.enum(['default', 'inline']).catch('default') })
  .transform((skills) => (skills.layout === 'inline' ? { ...skills, columns: 1 } : skills))

export const ResumeSections = z.object({
  profiles: section(profileItemSchema),
  experience: section(experienceItemSchema),
  education: section(educationItemSchema),
  projects: section(projectItemSchema),
  skills: SkillsSection,
  languages: section(languageItemSchema),
  interests: section(interestItemSchema),
  awards: section(awardItemSchema),
  certifications: section(certificationItemSchema),
  publications: section(publicationItemSchema),
  volunteer: section(volunteerItemSchema),
  references: section(referenceItemSchema),
})
export type ResumeSections = z.infer<typeof ResumeSections>

export type ResumeSectionKey = keyof ResumeSections
export const resumeSectionKeys = Object.keys(ResumeSections.shape) as ResumeSectionKey[]

/** Items of added sections keep the fields that their record doesn't list. */
const customSection = <Type extends ResumeSectionType, Shape extends z.core.$ZodLooseShape>(
  type: Type,
  item: z.ZodObject<Shape>,
) =>
  ResumeSectionSettings.extend({
    id: z.string(),
    type: z.literal(type),
    items: z.array(item.loose() as unknown as z.ZodObject<Shape>),
  })

export const ResumeCustomSection = z.discriminatedUnion('type', [
  customSection('summary', summaryItemSchema),
  customSection('profiles', profileItemSchema),
  customSection('experience', experienceItemSchema),
  customSection('education', educationItemSchema),
  customSection('projects', projectItemSchema),
  customSection('skills', skillItemSchema).extend({ keywordLayout }),
  customSection('languages', languageItemSchema),
  customSection('interests', interestItemSchema),
  customSection('awards', awardItemSchema),
  customSection('certifications', certificationItemSchema),
  customSection('publications', publicationItemSchema),
  customSection('volunteer', volunteerItemSchema),
  customSection('references', referenceItemSchema),
  customSection('cover-letter', coverLetterItemSchema),
])
export type ResumeCustomSection = z.infer<typeof ResumeCustomSection>
