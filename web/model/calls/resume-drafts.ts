import { z } from 'zod'
import type { CallTable } from './call'

export const resumeDraftCalls = {
  /** A résumé made of the profile. `normalizeResume` reads it: it repairs what it can. */
  draft: {
    method: 'GET',
    path: '/profiles/:id/resume-export/draft',
    result: z.object({ data: z.unknown() }),
  },
} satisfies CallTable
