import { z } from 'zod'
import { PositiveInt, UuidText } from '@/web/model/field-types'

const startFraction = z.number().min(0).max(1)
const sizeFraction = z.number().gt(0).max(1)
/** Sums of fractions may miss 1 by a rounding error. */
const ROUNDING = 0.000001

/** Where the verification lies, in fractions of the page's viewport. */
export const VisualCaptchaRegion = z
  .strictObject({
    x: startFraction,
    y: startFraction,
    width: sizeFraction,
    height: sizeFraction,
    viewportWidth: PositiveInt,
    viewportHeight: PositiveInt,
  })
  .refine(({ x, y, width, height }) => x + width <= 1 + ROUNDING && y + height <= 1 + ROUNDING, {
    error: '验证码区域不能超出视口',
    when: ({ issues }) => issues.length === 0,
  })
export type VisualCaptchaRegion = z.infer<typeof VisualCaptchaRegion>

export const VisualCaptcha = z.strictObject({
  /** Group of the visual-verification trial. */
  arm: z.enum(['control', 'dialog']),
  type: z.enum(['slide', 'click', 'rotate', 'text']),
  region: VisualCaptchaRegion,
})
export type VisualCaptcha = z.infer<typeof VisualCaptcha>

export const VisualCaptchaCompletion = z.strictObject({ attentionId: UuidText })
export type VisualCaptchaCompletion = z.infer<typeof VisualCaptchaCompletion>

export const VisualCaptchaOutcome = z.enum(['passed', 'still_required', 'unverified'])
export type VisualCaptchaOutcome = z.infer<typeof VisualCaptchaOutcome>
