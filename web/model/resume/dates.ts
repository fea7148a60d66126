import { z } from 'zod'

/** "2022" or "2022-03" */
const DateValue = z.string().regex(/^\d{4}(-(0[1-9]|1[0-2]))?$/)

export const ResumeDates = z.object({
  /** Also holds the date of an entry that has only one. */
  start: DateValue.nullable().catch(null),
  end: DateValue.nullable().catch(null),
  present: z.boolean().catch(false),
  /** As typed, when that can't be read exactly; printed in place of the dates. */
  raw: z.string().optional(),
})
export type ResumeDates = z.infer<typeof ResumeDates>

export const ResumeDateFormat = z.enum(['short', 'long', 'numeric', 'iso'])
export type ResumeDateFormat = z.infer<typeof ResumeDateFormat>
