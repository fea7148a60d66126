import { z } from 'zod'
import { ResumeLink } from './items'
import { ResumeMetadata } from './metadata'
import { ResumeCustomSection, ResumeSections, ResumeSummary } from './sections'

export const ResumePicture = z.object({
  hidden: z.boolean(),
  /** "cover" crops what overflows the frame, "contain" shows the whole image in it. */
  fit: z.enum(['cover', 'contain']).catch('cover'),
  url: z.string(),
  size: z.number().min(32).max(512),
  /** Degrees. */
  rotation: z.number().min(0).max(360),
  /** Width by height. */
  aspectRatio: z.number().min(0.5).max(2.5),
  borderRadius: z.number().min(0).max(100),
  borderColor: z.string(),
  borderWidth: z.number().min(0),
  shadowColor: z.string(),
  shadowWidth: z.number().min(0),
})
export type ResumePicture = z.infer<typeof ResumePicture>

export const ResumeCustomField = z.object({
  id: z.string(),
  icon: z.string(),
  text: z.string(),
  link: z.string().catch(''),
})
export type ResumeCustomField = z.infer<typeof ResumeCustomField>

export const ResumeBasics = z.object({
  name: z.string(),
  headline: z.string(),
  email: z.string(),
  phone: z.string(),
  location: z.string(),
  website: ResumeLink,
  customFields: z.array(ResumeCustomField),
})
export type ResumeBasics = z.infer<typeof ResumeBasics>

const fields = z.object({
  picture: ResumePicture,
  basics: ResumeBasics,
  summary: ResumeSummary,
  sections: ResumeSections,
  customSections: z.array(ResumeCustomSection),
  metadata: ResumeMetadata,
})
export type ResumeDocument = z.infer<typeof fields>
/** Keeps fields of its own that it doesn't list, as the server's. */
export const ResumeDocument: z.ZodType<ResumeDocument> = fields.loose()
