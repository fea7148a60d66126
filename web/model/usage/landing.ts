import { z } from 'zod'

/** Which home page the server chose for a visitor. */
export const LandingChoice = z.object({
  variant: z.string(),
  ruleId: z.number().int(),
  armId: z.string(),
  /** Text by slot. */
  copy: z.record(z.string(), z.string()).default({}),
})
export type LandingChoice = z.infer<typeof LandingChoice>
