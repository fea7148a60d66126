import { z } from 'zod'
import {
  AiToolApplicationEntry,
  CertificateEntry,
  ComputerSkillEntry,
  EducationAwardsSummary,
  HonorEntry,
  LanguageProficiencyEntry,
  PatentEntry,
  PublicationEntry,
  SkillsSection,
  StandardizedTestEntry,
} from './profile-abilities'
import {
  AddressEntry,
  ApplicationPreferences,
  FamilyMemberEntry,
  JobIntentionEntry,
  SelfEvaluation,
  SupplementarySection,
} from './profile-application'
import { BasicInfo } from './profile-basic-info'
import {
  CombinedExperienceEntry,
  EducationEntry,
  ExtracurricularEntry,
  ProjectExperienceEntry,
  ResearchExperienceEntry,
  TrainingExperienceEntry,
  WorkExperienceEntry,
} from './profile-experience'

/**
 * Everything an application form may ask about a person. Each section lists the usual questions
 * first and, after a blank line, the ones that few employers ask.
 */
export const ProfileRecord = z.object({
  /** Whoever writes a profile sets it. */
  profile_schema_version: z.literal(2).optional(),
  basic_info: BasicInfo,
  education_background: z.array(EducationEntry).default([]),
  work_experience: z.array(WorkExperienceEntry).default([]),
  project_experience: z.array(ProjectExperienceEntry).default([]),
  research_experience: z.array(ResearchExperienceEntry).default([]),
  publications: z.array(PublicationEntry).default([]),
  honors: z.array(HonorEntry).default([]),
  extracurricular: z.array(ExtracurricularEntry).default([]),
  skills: SkillsSection.optional(),
  standardized_tests: z.array(StandardizedTestEntry).default([]),
  self_evaluation: SelfEvaluation.optional(),
  supplementary: SupplementarySection.optional(),
  job_intentions: z.array(JobIntentionEntry).optional(),
  language_proficiency: z.array(LanguageProficiencyEntry).optional(),
  certificates: z.array(CertificateEntry).optional(),
  family_members: z.array(FamilyMemberEntry).optional(),
  patents: z.array(PatentEntry).optional(),
  addresses: z.array(AddressEntry).optional(),
  application_preferences: ApplicationPreferences.optional(),
  training_experience: z.array(TrainingExperienceEntry).optional(),
  computer_skills_detail: z.array(ComputerSkillEntry).optional(),
  ai_tool_applications: z.array(AiToolApplicationEntry).optional(),
  combined_experience: z.array(CombinedExperienceEntry).optional(),
  education_awards_summary: EducationAwardsSummary.optional(),
})
export type ProfileRecord = z.infer<typeof ProfileRecord>
