import { z } from 'zod'
import { ResumeDates } from './dates'

// Colours are "rgba(r, g, b, a)"; rich texts are HTML of the editor. Neither is checked here.

export const ResumeLink = z.object({
  url: z.string(),
  /** Printed in place of the address, unless empty. */
  label: z.string(),
})
export type ResumeLink = z.infer<typeof ResumeLink>

export const ResumeItemLink = ResumeLink.extend({
  /** On the entry's title instead of a line of its own. */
  inlineLink: z.boolean().catch(false),
})
export type ResumeItemLink = z.infer<typeof ResumeItemLink>

const website = ResumeItemLink.catch(() => ({ url: '', label: '', inlineLink: false }))
const dates = ResumeDates.optional()
const colorOrNone = z.string().catch('')
const keywords = z.array(z.string()).catch(() => [])
/** 0 shows no indicator. */
const level = z.number().min(0).max(5).catch(0)

const item = { id: z.string(), hidden: z.boolean() }
/** Rewritten from `dates` whenever a document is normalised. */
const span = { period: z.string(), dates }
const singleDate = { date: z.string(), dates }

export const profileItemSchema = z.object({
  ...item,
  icon: z.string(),
  iconColor: colorOrNone,
  network: z.string(),
  username: z.string(),
  website,
})
export type ProfileItem = z.infer<typeof profileItemSchema>

/** One of several successive positions at the same company. */
export const ResumeRole = z.object({
  id: z.string(),
  position: z.string(),
  ...span,
  description: z.string(),
})
export type ResumeRole = z.infer<typeof ResumeRole>

export const experienceItemSchema = z.object({
  ...item,
  company: z.string(),
  position: z.string(),
  location: z.string(),
  ...span,
  website,
  description: z.string(),
  roles: z.array(ResumeRole).catch(() => []),
})
export type ExperienceItem = z.infer<typeof experienceItemSchema>

export const educationItemSchema = z.object({
  ...item,
  school: z.string(),
  degree: z.string(),
  area: z.string(),
  grade: z.string(),
  location: z.string(),
  ...span,
  website,
  description: z.string(),
})
export type EducationItem = z.infer<typeof educationItemSchema>

export const projectItemSchema = z.object({
  ...item,
  name: z.string(),
  ...span,
  website,
  description: z.string(),
})
export type ProjectItem = z.infer<typeof projectItemSchema>

export const skillItemSchema = z.object({
  ...item,
  icon: z.string(),
  iconColor: colorOrNone,
  name: z.string(),
  proficiency: z.string(),
  level,
  keywords,
})
export type SkillItem = z.infer<typeof skillItemSchema>

export const languageItemSchema = z.object({
  ...item,
  language: z.string(),
  fluency: z.string(),
  level,
})
export type LanguageItem = z.infer<typeof languageItemSchema>

export const interestItemSchema = z.object({
  ...item,
  icon: z.string(),
  iconColor: colorOrNone,
  name: z.string(),
  keywords,
})
export type InterestItem = z.infer<typeof interestItemSchema>

export const awardItemSchema = z.object({
  ...item,
  title: z.string(),
  awarder: z.string(),
  ...singleDate,
  website,
  description: z.string(),
})
export type AwardItem = z.infer<typeof awardItemSchema>

export const certificationItemSchema = z.object({
  ...item,
  title: z.string(),
  issuer: z.string(),
  ...singleDate,
  website,
  description: z.string(),
})
export type CertificationItem = z.infer<typeof certificationItemSchema>

export const publicationItemSchema = z.object({
  ...item,
  title: z.string(),
  publisher: z.string(),
  ...singleDate,
  website,
  description: z.string(),
})
export type PublicationItem = z.infer<typeof publicationItemSchema>

export const volunteerItemSchema = z.object({
  ...item,
  organization: z.string(),
  location: z.string(),
  ...span,
  website,
  description: z.string(),
})
export type VolunteerItem = z.infer<typeof volunteerItemSchema>

export const referenceItemSchema = z.object({
  ...item,
  name: z.string(),
  position: z.string(),
  website,
  phone: z.string(),
  description: z.string(),
})
export type ReferenceItem = z.infer<typeof referenceItemSchema>

export const summaryItemSchema = z.object({ ...item, content: z.string() })
export type SummaryItem = z.infer<typeof summaryItemSchema>

export const coverLetterItemSchema = z.object({
  ...item,
  recipient: z.string(),
  content: z.string(),
})
export type CoverLetterItem = z.infer<typeof coverLetterItemSchema>

export const resumeItemSchemas = {
  summary: summaryItemSchema,
  profiles: profileItemSchema,
  experience: experienceItemSchema,
  education: educationItemSchema,
  projects: projectItemSchema,
  skills: skillItemSchema,
  languages: languageItemSchema,
  interests: interestItemSchema,
  awards: awardItemSchema,
  certifications: certificationItemSchema,
  publications: publicationItemSchema,
  volunteer: volunteerItemSchema,
  references: referenceItemSchema,
  'cover-letter': coverLetterItemSchema,
}

export type ResumeSectionType = keyof typeof resumeItemSchemas
export const ResumeSectionType = z.enum(
  Object.keys(resumeItemSchemas) as [ResumeSectionType, ...ResumeSectionType[]],
)
export type ResumeItemOf<Type extends ResumeSectionType> = z.infer<(typeof resumeItemSchemas)[Type]>
export type ResumeItem = ResumeItemOf<ResumeSectionType>
