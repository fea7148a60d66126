import { z } from 'zod'
import { ExperienceLevel, MajorStatus } from '@/web/model/jobs/job-vocabulary'

/** What the text of a job asks of its applicants. */
export const JobRequirementProfile = z.object({
  major: z.array(z.string()).default([]),
  majorClasses: z.array(z.string()).default([]),
  graduationYears: z.array(z.number().int()).default([]),
  graduationRequirement: z.string().nullable().default(null),
  majorRequirement: z.string().nullable().default(null),
  majorStatus: MajorStatus.default('unknown'),
  overseasStudents: z.boolean().nullable().default(null),
  experienceLevel: ExperienceLevel.default('unknown'),
  experienceRequirement: z.string().nullable().default(null),
  acceptsFreshGrad: z.boolean().nullable().default(null),
  industries: z.array(z.string()).default([]),
})
export type JobRequirementProfile = z.infer<typeof JobRequirementProfile>
