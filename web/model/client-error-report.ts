import { z } from 'zod'

export const ClientErrorKind = z.enum([
  'error',
  'unhandledrejection',
  'network',
  /** Caught by the error handler of the view framework. */
  'view',
])
export type ClientErrorKind = z.infer<typeof ClientErrorKind>

export const ClientErrorReport = z.object({
  kind: ClientErrorKind,
  message: z.string().trim().min(1).max(1000),
  stack: z.string().max(4000).optional(),
  source: z.string().max(500).optional(),
  page: z.string().max(500).optional(),
  uid: z.number().int().optional(),
  /** The workbench build. */
  release: z.string().max(100).optional(),
})
export type ClientErrorReport = z.infer<typeof ClientErrorReport>
