import { z } from 'zod'
import { phonePattern } from '@/web/model/accounts/phone'

/** The least that an application needs to know about a person. */
export const QuickProfile = z.strictObject({
  name: z.string().trim().min(1, '请输入姓名').max(50),
  phone: z.string().trim().regex(phonePattern, '请输入有效手机号'),
  school: z.string().trim().min(1, '请输入学校').max(100),
  major: z.string().trim().min(1, '请输入专业').max(100),
  /** As `educationLabels` name it. */
  education: z.string().trim().max(20).default(''),
  experience: z.string().trim().max(2000).default(''),
})
export type QuickProfile = z.infer<typeof QuickProfile>
