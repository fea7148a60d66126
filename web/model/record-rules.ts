import type { z } from 'zod'

/** The field, or the path to one within it. */
type Place<T> = (keyof T & string) | [keyof T & string, ...(string | number)[]]
type Fail<T> = (place: Place<T>, message: string) => void

/**
 * Rules that join several fields of a record, for its `superRefine`. They run only when every
 * field has passed by itself (zod alone would also run them after a failed length or range).
 */
export function joinedRules<T>(rules: (record: T, fail: Fail<T>) => void) {
  return (record: T, check: z.core.$RefinementCtx<T>): void => {
    if (check.issues.length > 0) return
    rules(record, (place, message) => {
      check.addIssue({ code: 'custom', path: [place].flat(), message })
    })
  }
}
