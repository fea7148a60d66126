import { z } from 'zod'
import { guardedStorage } from '@/web/core/guarded-storage'

/** What the form asks for. */
export const ReportOrder = z.object({ company: z.string(), position: z.string(), jd: z.string() })
export type ReportOrder = z.infer<typeof ReportOrder>

/** An order that a login has to come before. */
export const pendingOrder = guardedStorage('pending_report_data', ReportOrder, {
  area: () => localStorage,
})
