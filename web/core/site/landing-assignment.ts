import { z } from 'zod'
import { LandingChoice } from '@/web/model/usage/landing'

const LandingAssignment = LandingChoice.extend({
  copy: LandingChoice.shape.copy.catch({}),
  /** The attribution channel it was chosen for; empty for none. */
  channel: z.string(),
  preview: z.literal(true).optional(),
})
/** The version that the server chose for a visitor. */
export type LandingAssignment = z.infer<typeof LandingAssignment>

export function readLandingAssignment(text: string | null): LandingAssignment | null {
  try {
    return LandingAssignment.parse(JSON.parse(text ?? 'null'))
  } catch {
    return null
  }
}

/** For event metadata. */
export const landingRuleRef = (assignment: LandingAssignment | null) =>
  assignment
    ? {
        ruleId: String(assignment.ruleId),
        armId: assignment.armId,
        variant: assignment.variant,
      }
    : undefined
