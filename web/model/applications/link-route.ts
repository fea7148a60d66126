import { z } from 'zod'
import { HttpUrlText } from '@/web/model/field-types'

/** By which way an announcement asks to apply. `failed`: none was found. */
export const LinkRouteMethod = z.enum(['web', 'email', 'failed'])
export type LinkRouteMethod = z.infer<typeof LinkRouteMethod>

export const RecognitionId = z.string().regex(/^[0-9a-f]{32}$/, '识别任务 ID 不正确')

/** What the server has found out about one pasted link. */
export const LinkRoute = z.object({
  /** As it was pasted. */
  url: z.string(),
  state: z.enum(['resolving', 'resolved']),
  /** By which to ask for progress. */
  taskId: RecognitionId.nullable(),
  /** Null while resolving. */
  method: LinkRouteMethod.nullable(),
  /** Where the agent begins. */
  applyUrl: z.string().nullable(),
  emails: z.array(z.string()),
  /** The subject that the employer asks for. */
  emailSubject: z.string(),
  title: z.string(),
  employer: z.string(),
  jobTitles: z.array(z.string()),
  /** YYYY-MM-DD */
  deadline: z.string().nullable(),
  /** Why nothing was found, or why the link itself is applied to. */
  reason: z.string(),
})
export type LinkRoute = z.infer<typeof LinkRoute>

export const LinkRouteRequest = z.strictObject({
  items: z
    .array(z.strictObject({ url: HttpUrlText.max(2048), taskId: RecognitionId.optional() }))
    .min(1)
    .max(20),
})
export type LinkRouteRequest = z.infer<typeof LinkRouteRequest>
