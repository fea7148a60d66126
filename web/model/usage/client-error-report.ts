import { z } from 'zod'

/** A failure of the web front-end, told to the server once per page. */
export const ClientErrorReport = z.object({
  /** `component`: caught by the error hook of the page's components. */
  kind: z.enum(['error', 'unhandledrejection', 'component', 'network']),
  message: z.string().trim().min(1).max(1000),
  stack: z.string().max(4000).optional(),
  source: z.string().max(500).optional(),
  page: z.string().max(500).optional(),
  uid: z.number().int().optional(),
  /** Build of the workbench. */
  release: z.string().max(100).optional(),
})
export type ClientErrorReport = z.infer<typeof ClientErrorReport>
