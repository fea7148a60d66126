import type { z } from 'zod'

type Fail<T> = (field: keyof T & string, message: string) => void

/**
 * Rules that join several fields of a record, for its `superRefine`. They run only when every
 * field has passed by itself (zod alone would also run them after a failed length or range).
 */
export function joinedRules<T>(rules: (record: T, fail: Fail<T>) => void) {
  return (record: T, check: z.core.$RefinementCtx<T>): void => {
    if (check.issues.length > 0) return
    rules(record, (field, message) => {
      check.addIssue({ code: 'custom', path: [field], message })
    })
  }
}
