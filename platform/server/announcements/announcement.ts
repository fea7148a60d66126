import { z } from 'zod'

/** What an announcement says to those who want to apply. Texts are empty where it says nothing. */
export const Announcement = z.object({
  employer: z.string(),
  jobTitles: z.array(z.string()),
  /** Where applications are sent to. */
  emails: z.array(z.string()),
  /** The subject that the employer asks for, such as 姓名-学校-岗位. */
  emailSubject: z.string(),
  /** YYYY-MM-DD */
  deadline: z.string().nullable(),
})
export type Announcement = z.infer<typeof Announcement>
