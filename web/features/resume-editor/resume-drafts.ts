import { z } from 'zod'
import { guardedStorage } from '@/web/core/guarded-storage'
import type { ResumeDocument } from '@/web/model/resume/document'
import { normalizeResume } from '@/web/model/resume/normalize'

const WEEK = 7 * 24 * 60 * 60 * 1000

/** Lasts beyond its tab: a résumé is the work of hours. */
const placeOf = (source: number | null) =>
  guardedStorage(`draft:resume:${source ?? 'blank'}`, z.object({ document: z.unknown() }), {
    area: () => localStorage,
    life: WEEK,
  })

/** Edited résumés, which the server never sees, by the profile that they came from. */
export function resumeDrafts(owner: () => number | null) {
  return {
    find(source: number | null): ResumeDocument | null {
      const kept = placeOf(source).read(owner())
      try {
        return kept && normalizeResume(kept.document)
      } catch {
        return null
      }
    },
    /** False when there is no room for it. */
    keep: (source: number | null, document: ResumeDocument): boolean =>
      placeOf(source).write({ document }, owner()),
    drop: (source: number | null): void => placeOf(source).clear(),
  }
}
