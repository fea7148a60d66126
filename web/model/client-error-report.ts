import { z } from 'zod'

/** A failure of the web front-end, told to the server once per page. */
export const ClientErrorReport = z.object({
  /** `component`: caught by the error hook of the page's components. */
  kind: z.enum(['error', 'unhandledrejection', 'component', 'network']),
  message: z.string().max(1000),
  stack: z.string().max(4000).optional(),
  source: z.string().max(500).optional(),
  page: z.string().max(500),
  uid: z.number().int().optional(),
})
export type ClientErrorReport = z.infer<typeof ClientErrorReport>
